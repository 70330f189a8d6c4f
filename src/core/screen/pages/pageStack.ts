import { type Component, watch } from 'vue'
import { phone } from '../../../platform/phone.ts'
import { record } from '../../record.ts'
import { confirmMessage } from '../prompts/messages.ts'
import type { PageName } from './pageNames.ts'

/** What a page is opened with: the props of its component. */
export type PageOptions = Record<string, unknown>
export type PageLoader = () => Promise<{ default: Component }>
export type PageLoaders = Partial<Record<PageName, PageLoader>>

/** What moves the pages on the screen. */
export type PageMover = {
  push(load: PageLoader, options: PageOptions): Promise<unknown>
  pop(): Promise<unknown>
  setPages(pages: { load: PageLoader; options: PageOptions }[]): Promise<unknown>
}

/** A page whose code didn't come is never drawn. */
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

/** Without a screen, as in a test of a service, the stack is kept all the same. */
export function showPagesWith(newMover: PageMover): void {
  mover = newMover
}

/** Resolves when the page is there. It waits for no frame: out of sight none is drawn. */
export async function pushPage(name: PageName, options: PageOptions = {}): Promise<void> {
  // A second tap on the button that opened it.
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

/** The network ended before the phone had kept the app, or the server holds a newer one. */
async function offerRestart(): Promise<void> {
  const message =
    'The phone has not got this part of the app yet. Start the app again while you have a connection.'
  const answer = await confirmMessage(message, 'This page did not load', ['Start again', 'Close'])
  if (answer === 1) phone.lifeCycle.reload()
}

/** These pages and no others, from the bottom up. One that lies under another is drawn when that is closed. */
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

/** Closes a page that is done. What the app has opened over it meanwhile stays: then the page goes after that. */
export async function closePage(name: PageName): Promise<void> {
  const done = pageStack.pages.findLast((page) => page.name === name)
  if (!done) return
  if (topPage() === name) return popPage()
  const isReached = () => pageStack.pages.at(-1) === done
  watch(isReached, () => void popPage(), { once: true, flush: 'sync' })
}

/** One after the other, so that a page can be closed that is still coming in. */
async function move(step: (screen: PageMover) => Promise<unknown>): Promise<void> {
  // A move that failed was its caller's business.
  lastMove = lastMove.catch(() => undefined).then(() => mover && step(mover))
  await lastMove
}
