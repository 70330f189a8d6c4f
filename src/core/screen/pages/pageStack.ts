import { type Component, watch } from 'vue'
import { phone } from '../../../platform/phone.ts'
import { record } from '../../record.ts'
import { confirmMessage } from '../prompts/messages.ts'
import type { PageName } from './pageNames.ts'

/** The props with which a page's component is opened. */
export type PageOptions = Record<string, unknown>
export type PageLoader = () => Promise<{ default: Component }>
export type PageLoaders = Partial<Record<PageName, PageLoader>>

/** Draws what happens to the stack. `PageStack.vue` is the one that does. */
export type PageMover = {
  push(load: PageLoader, options: PageOptions): Promise<unknown>
  pop(): Promise<unknown>
  setPages(pages: { load: PageLoader; options: PageOptions }[]): Promise<unknown>
}

/** `isMissing`: the page's code couldn't be loaded, so it was never drawn. */
type OpenPage = { name: PageName; options: PageOptions; isMissing?: boolean }

/** The open pages from the bottom up. Written by this file only. */
export const pageStack = record<{ pages: OpenPage[] }>(() => ({ pages: [] }))

export const topPage = () => pageStack.pages.at(-1)?.name
export const isPageOpen = (name: PageName) => pageStack.pages.some((page) => page.name === name)

const loaders = new Map<PageName, PageLoader>()
let mover: PageMover | undefined
let lastMove: Promise<unknown> = Promise.resolve()

/** A page's code is loaded when it is first opened. */
export function registerPages(pages: PageLoaders): void {
  for (const [name, load] of Object.entries(pages)) loaders.set(name as PageName, load)
}

/** A test without a screen needs no mover: the stack is kept all the same. */
export function showPagesWith(newMover: PageMover): void {
  mover = newMover
}

/** Opens a page, and resolves when it is there. It doesn't wait for the next frame: a hidden app draws none. */
export async function pushPage(name: PageName, options: PageOptions = {}): Promise<void> {
  // The driver has tapped the button that opens it twice.
  if (topPage() === name) return
  pageStack.pages.push({ name, options })
  const page = pageStack.pages.at(-1)!
  await move((screen) => bringIn(page, screen))
}

async function bringIn(page: OpenPage, screen: PageMover): Promise<void> {
  const load = loaders.get(page.name)!
  try {
    await load()
  } catch {
    page.isMissing = true
    const isWanted = pageStack.pages.includes(page)
    pageStack.pages = pageStack.pages.filter((other) => other !== page)
    if (isWanted) void offerRestart()
    return
  }
  await screen.push(load, page.options)
}

/** A page's code is missing where the network ended before the phone had all of the app, or where the server has a newer version. */
async function offerRestart(): Promise<void> {
  const message =
    'The phone has not got this part of the app yet. Start the app again while you have a connection.'
  const answer = await confirmMessage(message, 'This page did not load', ['Start again', 'Close'])
  if (answer === 1) phone.lifeCycle.reload()
}

/** Closes all pages and opens these, the lowest first. Only the top one is drawn; the others follow when they come to the top. */
export async function resetToPages(...names: PageName[]): Promise<void> {
  pageStack.pages = names.map((name) => ({ name, options: {} }))
  const pages = names.map((name) => ({ load: loaders.get(name)!, options: {} }))
  await move((screen) => screen.setPages(pages))
}

/** Closes the top page; the lowest one stays. */
export async function popPage(): Promise<void> {
  if (pageStack.pages.length < 2) return
  const page = pageStack.pages.pop()!
  await move(async (screen) => page.isMissing || screen.pop())
}

/** Closes a page that is done. If another lies over it by now, the driver keeps that one, and the done page goes when he closes it. */
export async function closePage(name: PageName): Promise<void> {
  const done = pageStack.pages.findLast((page) => page.name === name)
  if (!done) return
  if (topPage() === name) return popPage()
  const isReached = () => pageStack.pages.at(-1) === done
  watch(isReached, () => void popPage(), { once: true, flush: 'sync' })
}

/** Moves follow one after the other, so that a page can be closed while it is still loading. */
async function move(step: (screen: PageMover) => Promise<unknown>): Promise<void> {
  // If the move before failed, its own caller hears of it.
  lastMove = lastMove.catch(() => undefined).then(() => mover && step(mover))
  await lastMove
}
