// Times the start of the installed app, in turn with an empty page: a machine that is busy meanwhile slows both alike.
import { readdirSync } from 'node:fs'
import { type BrowserContext, chromium, type LaunchOptions } from '@playwright/test'
import type { PreviewServer } from 'vite'
import { signIn, startApp } from '../tests/app.ts'
import { addressOf, serve } from './benchBuild.ts'
import { workOf } from './benchHalfYear.ts'

/** In ms since the page was asked for. `held`: by how much, in all, tasks have held the page for longer than 50 ms each. */
type Times = { seen: number; usable: number; held: number }
/** `picture`: what the app shows first at its next start. */
type Phone = { url: string; context: BrowserContext; picture?: string }
type Phones = Record<'login' | 'empty' | 'home' | 'homeLater', Phone>

declare global {
  var startTimes: () => Promise<Times>
}

const STARTS = 5
/** How many times slower than this machine. */
const MACHINES = { 'on this machine': 1, 'on a phone': 4 }

/** Built and kept on the phone like the app, with nothing on it. */
const EMPTY_PAGE = `
  import { createApp, h } from 'vue'
  import { keepOnPhone } from './appVersion.ts'
  createApp(() => h('div', { class: 'pages' }, h('h1', 'Nothing here'))).mount('#app')
  keepOnPhone()`

/**
 * Yields for each machine the usual time to the login page, to an empty page, and to the home page with two weeks and with half a
 * year of work on the phone.
 */
export async function* timeStarts(folder: string, launchOptions: LaunchOptions) {
  const [app, emptyApp] = [await serve(`${folder}/app`), await serve(`${folder}/empty`, EMPTY_PAGE)]
  const install = async (name: string, server: PreviewServer): Promise<Phone> => ({
    url: addressOf(server),
    context: await chromium.launchPersistentContext(`${folder}/${name} phone`, {
      ...launchOptions,
      viewport: { width: 412, height: 915 },
    }),
  })
  const phones: Phones = {
    login: await install('login', app),
    empty: await install('empty', emptyApp),
    home: await install('home', app),
    homeLater: await install('later home', app),
  }
  for (const [phone, days] of [
    [phones.home, 14],
    [phones.homeLater, 183],
  ] as const) {
    await signInOnce(phone)
    await storeWork(phone, `${folder}/app/assets`, days)
  }
  // The first start keeps the app on the phone, and isn't timed.
  await Promise.all(
    Object.entries(phones).map(([name, phone]) => startOnce(phone, 1, name.startsWith('home'))),
  )

  for (const [where, rate] of Object.entries(MACHINES)) yield { where, ...(await usualStarts(phones, rate)) }
  for (const { context } of Object.values(phones)) await context.close()
  await Promise.all([app.close(), emptyApp.close()])
}

/** The built app asks the real carrier's hosts: for this once the simulated one answers. Later starts are offline. */
async function signInOnce({ context, url }: Phone): Promise<void> {
  const page = await context.newPage()
  await page.route(/^https:/, async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: new URL(pathname, url).href }) })
  })
  await startApp(page, url)
  await signIn(page)
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.close()
}

/** Through the app's own database worker. At this address the app itself leaves the database alone. */
async function storeWork({ context, url }: Phone, assets: string, days: number): Promise<void> {
  const page = await context.newPage()
  await page.goto(`${url}?closed`)
  const worker = readdirSync(assets).find((name) => name.startsWith('databaseWorker'))
  await page.evaluate(
    async ([address, messages]) => {
      const worker = new Worker(address, { type: 'module', name: crypto.randomUUID() })
      for (const message of messages) {
        const answer = new Promise<{ ok: boolean; detail?: string }>((done) => {
          worker.onmessage = ({ data }) => data === 'alive' || done(data)
        })
        worker.postMessage(message)
        const { ok, detail } = await answer
        if (!ok) throw new Error(detail)
      }
    },
    [`${url}assets/${worker}`, ['kavrindb', workOf(days)]] as const,
  )
  await page.close()
}

async function usualStarts(phones: Phones, rate: number): Promise<Record<keyof Phones, Times>> {
  const names = Object.keys(phones) as (keyof Phones)[]
  const rounds: Record<keyof Phones, Times>[] = []
  for (let round = 0; round < STARTS; round++) {
    const times: Partial<Record<keyof Phones, Times>> = {}
    for (const name of names) times[name] = await startOnce(phones[name], rate, name.startsWith('home'))
    rounds.push(times as Record<keyof Phones, Times>)
  }
  const median = (name: keyof Phones, what: keyof Times) =>
    rounds.map((times) => times[name][what]).sort((one, other) => one - other)[STARTS >> 1]
  return Object.fromEntries(
    names.map((name) => [
      name,
      { seen: median(name, 'seen'), usable: median(name, 'usable'), held: median(name, 'held') },
    ]),
  ) as Record<keyof Phones, Times>
}

async function startOnce(phone: Phone, rate: number, isSignedIn: boolean): Promise<Times> {
  const { context, url, picture } = phone
  const page = await context.newPage()
  const control = await context.newCDPSession(page)
  await control.send('Emulation.setCPUThrottlingRate', { rate })
  await page.addInitScript((picture) => picture && localStorage.setItem('glance', picture), picture)
  await page.addInitScript((isSignedIn) => {
    /** In ms. A driver doesn't notice that his tap waits for so short a task. */
    const SHORT_TASK = 50
    const whenTrue = (test: () => boolean) =>
      new Promise<number>((done) => {
        const look = () => (test() ? done(performance.now()) : requestAnimationFrame(look))
        requestAnimationFrame(look)
      })
    const isSeen = () => {
      const headings = [...document.querySelectorAll('h1')]
      const sight = document.querySelector('#first-sight') ?? document
      const hours = sight.querySelector('.hours dd')
      const areHoursShown = !isSignedIn || /\d/.test(hours?.textContent ?? '')
      const isShown = headings.some((heading) => heading.checkVisibility({ visibilityProperty: true }))
      return isShown && areHoursShown && !document.querySelector('.busy')
    }
    const seenAt = whenTrue(isSeen)
    /** The picture of the home page that a start shows first, or a page that has just come, takes no taps. */
    const doesTapCount = () => {
      const heading = document.querySelector('.pages h1')?.getBoundingClientRect()
      const hit = heading && document.elementFromPoint(heading.x + 1, heading.y + 1)
      return !!hit?.closest('.pages:not([inert])')
    }
    const usableAt = whenTrue(() => isSeen() && doesTapCount())
    const tasks: PerformanceEntry[] = []
    const observer = new PerformanceObserver((news) => tasks.push(...news.getEntries()))
    observer.observe({ type: 'longtask', buffered: true })
    globalThis.startTimes = async () => {
      const [seen, usable] = [await seenAt, await usableAt]
      const later = tasks.filter(({ startTime }) => startTime > seen)
      return { seen, usable, held: later.reduce((sum, { duration }) => sum + duration - SHORT_TASK, 0) }
    }
  }, isSignedIn)
  // The browser is still busy with the new tab, and with the page before it.
  await page.waitForTimeout(300)
  await page.goto(url)
  const ms = await page.evaluate(() => globalThis.startTimes())
  await page.evaluate(() => navigator.serviceWorker.ready)
  // No driver closes his app before it has left the picture that the next start shows first. Here the first one serves all
  // starts, as it takes the app some seconds.
  if (isSignedIn && !picture) {
    const left = await page.waitForFunction(() => localStorage.getItem('glance'))
    phone.picture = (await left.jsonValue()) ?? undefined
  }
  await page.close()
  return ms
}
