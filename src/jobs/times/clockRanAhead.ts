import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'

/**
 * The clock had run ahead, and is right again. Visits that still lie ahead were told by it, and were so much earlier; those
 * that have passed meanwhile nobody can tell from true ones.
 */
export async function moveStopTimesBack(aheadBy: number): Promise<void> {
  const now = Date.now()
  const back = (name: string, value: unknown) =>
    name !== 'routeDay' && typeof value === 'number' && value > now ? value - aheadBy : value
  setVisits(JSON.parse(JSON.stringify(knownVisits()), back))
  await storeJobState('forced')
}
