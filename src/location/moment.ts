// What the driver photographs, signs, buys, inspects or repairs keeps the moment in which he did it. Whoever stores, sends or carries it on
// takes this stamp, and doesn't ask the phone where it is by then.
import { watch } from 'vue'
import { MINUTE } from '../core/text/units.ts'
import { timeSince } from '../core/time/timeSince.ts'
import { nameLocation } from '../places/locationText.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../records/route/routeData.ts'
import { getBackgroundPoint } from './tracker.ts'

export type Moment = {
  at: number
  lat: number
  lon: number
  city: string
  state: string
  /** The route's truck; 0 for none. */
  truck: number
  /** The truck's, in miles; 0 if unknown. */
  odometer: number
}

const placeNow = () => {
  const { lat, lon, city, state } = lastPosition
  return { lat, lon, city, state }
}

export const momentNow = (): Moment => ({
  at: Date.now(),
  ...placeNow(),
  truck: routeData.routeTractorID,
  odometer: getCurrentOdometer() ?? 0,
})

/**
 * For a record that the driver writes for a while. Before he goes to work, the phone's last position is that of yesterday, and on the way it knows
 * only the last town: the right ones follow. If it finds no position yet, the first one counts.
 */
export async function findPlace(moment: Moment): Promise<void> {
  await getBackgroundPoint()
  // He may go on with what he has begun elsewhere.
  if (timeSince(moment.at) < MINUTE) Object.assign(moment, placeNow())
  if (isSomewhere(moment)) {
    const { city, state } = await nameLocation(moment.lat, moment.lon)
    Object.assign(moment, { city: city.trim(), state: state.trim() })
  } else
    watch(
      () => isSomewhere(lastPosition),
      () => void findPlace(moment),
      { once: true },
    )
}

const isSomewhere = ({ lat, lon }: Pick<Moment, 'lat' | 'lon'>) => lat !== 0 || lon !== 0
