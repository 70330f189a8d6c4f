import { deviceLog } from './deviceLog.ts'
import { MINUTE } from './text/units.ts'

/** Stores what one file of the app still keeps in memory. Settles when that is done, with `false` if it gave up. */
type Store = () => Promise<unknown>

/** Long enough for a log download, which the driver's changes wait for. But the app must end even if storing never works again. */
const LONGEST_WAIT = MINUTE

const holders = new Set<Store>()

/** For a file that keeps something in memory until it can be stored: its folder's `listen` registers `store`, once. */
export function holdsInMemory(store: Store): void {
  holders.add(store)
}

/** Await this before an exit, a reload or a sign-out. False if something is still in memory only. */
export async function storeAllHeld(): Promise<boolean> {
  let limit: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<false>((tell) => {
    limit = setTimeout(tell, LONGEST_WAIT, false)
  })
  const outcomes = await Promise.all([...holders].map((store) => Promise.race([tryStore(store), tooLate])))
  clearTimeout(limit)
  return !outcomes.includes(false)
}

async function tryStore(store: Store): Promise<unknown> {
  try {
    return await store()
  } catch (fault) {
    deviceLog(`Not stored before the end: ${fault}`, 'always')
    return false
  }
}
