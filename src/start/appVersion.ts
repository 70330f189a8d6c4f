import { SECOND } from '../core/text/units.ts'
import { wait } from '../core/time/timers.ts'

/** The whole app is 5 MB: until then the network belongs to the driver, who signs in and waits for his log. */
const UNTIL_AT_REST = 10 * SECOND

/** The driver has tapped, and waits. */
const LONGEST_ANSWER = 5 * SECOND

const WORKER = `${import.meta.env.BASE_URL}serviceWorker.js`

/**
 * Keeps the app on the phone, so that it opens without a network, and looks for a new version. That one is fetched as a
 * whole beside the one that runs, and shows at the next start.
 */
export async function keepOnPhone(): Promise<void> {
  await wait(UNTIL_AT_REST)
  const kept = await navigator.serviceWorker.register(WORKER)
  // Without a network there is nothing to look for.
  await kept.update().catch(() => undefined)
}

/**
 * For an app that doesn't start with what the phone has kept of it: the next start fetches it from its host, and keeps it anew.
 * The driver's work lies elsewhere.
 */
export async function dropKeptApp(): Promise<void> {
  // Without a network nothing would take its place.
  const signal = AbortSignal.timeout(LONGEST_ANSWER)
  const host = await fetch(WORKER, { cache: 'no-store', signal }).catch(() => undefined)
  if (!host?.headers.get('Content-Type')?.includes('javascript')) return
  const kept = (await caches.keys()).filter((name) => name.startsWith('app ') || name === 'next start')
  await Promise.all(kept.map((name) => caches.delete(name)))
  await (await navigator.serviceWorker.getRegistration())?.unregister()
}
