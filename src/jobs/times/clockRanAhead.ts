import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'

/**
 * The clock had run ahead, and is right again. Visits that still lie ahead were told by it, and were so much earlier; those
 * that have passed meanwhile nobody can tell from true ones.
 */
export async function moveStopTimesBack(aheadBy: number): Promise<void> {
  const now = Date.now()
  const back = (time: number) => (time > now ? time - aheadBy : time)
  const moved = knownVisits().map(({ came, left, saidLeft, lastSeen, ...visit }) => ({
    ...visit,
    came: back(came),
    left: back(left),
    saidLeft: saidLeft && back(saidLeft),
    lastSeen: lastSeen && back(lastSeen),
  }))
  setVisits(moved)
  await storeJobState('forced')
}
