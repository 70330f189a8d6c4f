import { type Component, watch } from 'vue'
import { notBuilt } from '../../notBuilt.ts'
import { record } from '../../record.ts'

/** What a page is opened with: the props of its component. */
export type PageOptions = Record<string, unknown>
export type PageLoader = () => Promise<{ default: Component }>

/** What moves the pages on the screen. */
export type PageMover = {
  push(load: PageLoader, options: PageOptions): Promise<unknown>
  pop(): Promise<unknown>
  setPages(pages: { load: PageLoader; options: PageOptions }[]): Promise<unknown>
}

type OpenPage = { name: string; options: PageOptions }

/** The open pages from the bottom up. Written by this file only. */
export const pageStack = record<{ pages: OpenPage[] }>(() => ({ pages: [] }))

export const topPage = () => pageStack.pages.at(-1)?.name
export const isPageOpen = (name: string) => pageStack.pages.some((page) => page.name === name)

const loaders = new Map<string, PageLoader>()
let mover: PageMover | undefined
let lastMove: Promise<unknown> = Promise.resolve()

/** A page's code is loaded when it is first opened. */
export function registerPages(pages: Record<string, PageLoader>): void {
  for (const [name, load] of Object.entries(pages)) loaders.set(name, load)
}

export const pageNames = () => [...loaders.keys()]
export const hasPage = (name: string) => loaders.has(name)

/** Without a screen, as in a test of a service, the stack is kept all the same. */
export function showPagesWith(newMover: PageMover): void {
  mover = newMover
}

/** Resolves when the page is there. It waits for no frame: out of sight none is drawn. */
export async function pushPage(name: string, options: PageOptions = {}): Promise<void> {
  // A second tap on the button that opened it.
  if (topPage() === name) return
  const load = loaders.get(name)
  if (mover && !load) return notBuilt(`page ${name}`)
  pageStack.pages.push({ name, options })
  if (load) await move((screen) => screen.push(load, options))
}

/** These pages and no others, from the bottom up. One that lies under another is drawn when that is closed. */
export async function resetToPages(...names: string[]): Promise<void> {
  pageStack.pages = names.map((name) => ({ name, options: {} }))
  const pages = names.map((name) => ({ load: loaders.get(name)!, options: {} }))
  await move((screen) => screen.setPages(pages))
}

/** Closes the top page; the lowest one stays. */
export async function popPage(): Promise<void> {
  if (pageStack.pages.length < 2) return
  pageStack.pages.pop()
  await move((screen) => screen.pop())
}

/** Closes a page that is done. What the app has opened over it meanwhile stays: then the page goes after that. */
export async function closePage(name: string): Promise<void> {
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
