import type { Browser } from '../../handset/waysOut.ts'
import { pending } from '../../pending.ts'
import { done, refused, type Tried } from '../../tried.ts'

/** Only such addresses are opened. They come from the carrier and from messages, and "javascript:" would run code in this page. */
const WAYS = ['http:', 'https:', 'mailto:', 'tel:', 'sms:', 'geo:']
const LOOK_EVERY = 500
const LONGEST_FETCH = 60_000

export const browserWaysOut = (): Browser => ({
  openOutside: (url) => void openTab(url, 'noopener'),
  openInside,
  call: (number) => void openTab(`tel:${number.replace(/[^\d+*#,;]/g, '')}`),
  navigateTo({ lat, lon, name }) {
    // Android asks its map app; elsewhere a map on the web has to do.
    if (/Android/.test(navigator.userAgent)) openTab(`geo:0,0?q=${lat},${lon}(${encodeURIComponent(name)})`)
    else openTab(`https://www.openstreetmap.org/directions?to=${lat},${lon}`, 'noopener')
  },
  openStorePage: () => Promise.race([fetchNewestVersion(), tooLate()]),
  isOwnPackage: async () => false,
  installPackage: async () => refused('refused', 'A browser installs no packages'),
})

/** The app always starts from the copy that the phone keeps. This renews the copy. */
async function fetchNewestVersion(): Promise<Tried<'fetched', 'failed'>> {
  const kept = await navigator.serviceWorker.getRegistration()
  try {
    await kept?.update()
  } catch (fault) {
    return refused('failed', String(fault))
  }
  const worker = kept?.installing
  if (worker) await new Promise((settled) => worker.addEventListener('statechange', settled, { once: true }))
  return worker?.state === 'redundant' ? refused('failed', 'The host lacks a file') : done('fetched')
}

/** After a minute the driver gets his app back. The new version goes on loading, for the next start. */
const tooLate = () =>
  new Promise<Tried<never, 'failed'>>((settle) =>
    setTimeout(() => settle(refused('failed', 'The network is slow')), LONGEST_FETCH),
  )

function openTab(url: string, features?: string): Window | null {
  const isWay = URL.canParse(url) && WAYS.includes(new URL(url).protocol)
  return isWay ? open(url, '_blank', features) : null
}

/** Opens a tab, and calls `loaded` with each address that it shows. A browser tells that only for pages of our own server. */
function openInside(url: string, loaded: (url: string) => void) {
  const { promise: closed, settle } = pending<void>()
  const tab = openTab(url)
  // Otherwise the page there could send this one to another address, and end the log.
  if (tab) tab.opener = null
  let shown = url
  if (tab) loaded(url)
  const look = setInterval(() => {
    if (!tab || tab.closed) return close()
    const now = addressOf(tab)
    if (now && now !== shown) loaded(now)
    shown = now ?? shown
  }, LOOK_EVERY)
  const close = () => {
    clearInterval(look)
    tab?.close()
    settle()
  }
  return { close, closed }
}

function addressOf(tab: Window): string | undefined {
  try {
    return tab.location.href
  } catch {
    return undefined
  }
}
