import { type Component, markRaw } from 'vue'
import { record } from '../core/record.ts'

/** What slides in over the log page. It holds the key of the row that it is about, never its place in a list. */
export type Panel = {
  view: Component
  props?: Record<string, unknown>
  /** However it closes: by its own button, a tap beside it, another panel, another day or the end of the page. */
  close?: () => void | Promise<void>
}

/** One is open at a time. The log page draws it, and greys what lies behind. */
export const openPanel = record<{ panel?: Panel }>(() => ({ panel: undefined }))

export async function showPanel(panel: Panel): Promise<void> {
  await closePanel()
  openPanel.panel = markRaw({ ...panel, view: markRaw(panel.view) })
}

export async function closePanel(): Promise<void> {
  const { panel } = openPanel
  openPanel.panel = undefined
  await panel?.close?.()
}
