import { deviceLog } from './deviceLog.ts'
import { MINUTE } from './text/units.ts'

/** Settles when all that its owner holds is stored; with `false` when it gave up. */
type Store = () => Promise<unknown>

/** Outlasts a download that changes wait behind. A store that is gone for good must not keep the app from ending. */
const LONGEST_WAIT = MINUTE

const holders = new Set<Store>()

/** Whoever keeps something in memory until it can be stored says so, once, in his folder's `listen`. */
export function holdsInMemory(store: Store): void {
  holders.add(store)
}

/** Before an exit, a reload or a sign-out. False when something is still in memory only. */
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
