import { SECOND } from '../core/text/units.ts'
import { wait } from '../core/time/timers.ts'

/**
 * How long after the start the app's files are fetched. They are 5 MB, and until then the driver needs the network to
 * sign in and for his log.
 */
const UNTIL_AT_REST = 10 * SECOND

/** The driver has tapped a button, and waits for so long at most. */
const LONGEST_ANSWER = 5 * SECOND

const WORKER = `${import.meta.env.BASE_URL}serviceWorker.js`

/**
 * Keeps the app on the phone, so that it opens without a network, and looks for a new version. A new version is fetched
 * as a whole while the old one runs, and shows at the next start.
 */
export async function keepOnPhone(): Promise<void> {
  await wait(UNTIL_AT_REST)
  const kept = await navigator.serviceWorker.register(WORKER)
  // Without a network there is nothing to look for.
  await kept.update().catch(() => undefined)
}

/**
 * Deletes the kept copy of an app that doesn't start. The next start fetches the app from its host and keeps it anew.
 * The driver's log lies elsewhere, and isn't touched.
 */
export async function dropKeptApp(): Promise<void> {
  // Without its host nothing would take the place of the copy, so it stays.
  const signal = AbortSignal.timeout(LONGEST_ANSWER)
  const host = await fetch(WORKER, { cache: 'no-store', signal }).catch(() => undefined)
  if (!host?.headers.get('Content-Type')?.includes('javascript')) return
  const kept = (await caches.keys()).filter((name) => name.startsWith('app ') || name === 'next start')
  await Promise.all(kept.map((name) => caches.delete(name)))
  await (await navigator.serviceWorker.getRegistration())?.unregister()
}
