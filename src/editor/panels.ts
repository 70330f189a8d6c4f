import { type Component, markRaw } from 'vue'
import { record } from '../core/record.ts'

/** A panel over the log page. It refers to a row by the row's key: its place in the list changes when the log does. */
export type Panel = {
  view: Component
  props?: Record<string, unknown>
  /** Runs whenever the panel closes: by its button, a tap beside it, another panel, another day or the end of the page. */
  close?: () => void | Promise<void>
}

/** The open panel. There is one at most; the log page draws it. */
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
