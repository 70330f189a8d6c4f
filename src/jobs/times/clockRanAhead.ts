import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'

/**
 * Corrects the visits after the phone's clock had run ahead. At 7:30 it said 8:30, and the driver arrived: that visit lies in the
 * future now, and moves back by the hour. A visit that lies in the past by now can't be told from a true one, and stays.
 */
export async function moveStopTimesBack(aheadBy: number): Promise<void> {
  const now = Date.now()
  const back = (name: string, value: unknown) =>
    name !== 'routeDay' && typeof value === 'number' && value > now ? value - aheadBy : value
  setVisits(JSON.parse(JSON.stringify(knownVisits()), back))
  await storeJobState('forced')
}
