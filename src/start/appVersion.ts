import { SECOND } from '../core/text/units.ts'
import { wait } from '../core/time/timers.ts'

/** The whole app is 5 MB: until then the network belongs to the driver, who signs in and waits for his log. */
const UNTIL_AT_REST = 10 * SECOND

/**
 * Keeps the app on the phone, so that it opens without a network, and looks for a new version. That one is fetched as a
 * whole beside the one that runs, and shows at the next start.
 */
export async function keepOnPhone(): Promise<void> {
  await wait(UNTIL_AT_REST)
  const kept = await navigator.serviceWorker.register(`${import.meta.env.BASE_URL}serviceWorker.js`)
  // Without a network there is nothing to look for.
  await kept.update().catch(() => undefined)
}
