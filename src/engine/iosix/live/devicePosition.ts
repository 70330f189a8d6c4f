// Tells whether the position in a live line can be believed, and whether the device's satellite receiver works.

import { distance } from '../../../core/geometry.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { wholeSeconds } from '../../../core/time/clock.ts'
import { isDue, timeSince } from '../../../core/time/timeSince.ts'
import type { SeenFix } from '../../../location/motionSpeed.ts'
import { decimal, isOnEarth, whole } from '../../fields.ts'
import type { LiveLine } from './liveLine.ts'

export type Whereabouts = {
  now: number
  /** The app's last position, from the phone or the device. */
  last: { at: number; lat: number; lon: number; bearing: number }
  /** The last position that the phone found itself. */
  lastTabletPosition?: SeenFix
}

/** Where and when a live line was made. `isBorrowed`: the device didn't know its position, so the app's last one is taken. */
export type Place = { at: number; lat: number; lon: number; course: number; isBorrowed: boolean }

/** Undefined if the line has no time. Values that can't be read are NaN. */
export function placeOf({ gps, gpsAt }: LiveLine, { now, last }: Whereabouts): Place | undefined {
  const lacks = gpsAt === undefined || gps.lat === '' || gps.lon === ''
  if (lacks && timeSince(last.at, now) < MINUTE) {
    const at = wholeSeconds(now)
    return {
      at,
      lat: last.lat,
      lon: last.lon,
      course: Math.trunc(Math.max(0, last.bearing)),
      isBorrowed: true,
    }
  }
  if (!gpsAt) return undefined
  return {
    at: gpsAt,
    lat: decimal(gps.lat),
    lon: decimal(gps.lon),
    course: whole(gps.course),
    isBorrowed: false,
  }
}

export const isComplete = ({ lat, lon, course }: Place) => isOnEarth(lat, lon) && !Number.isNaN(course)

/** False for a position that is old, or over a mile from the phone's. A frozen receiver goes on telling its last place and time. */
export function isCurrent({ at, lat, lon }: Place, { now, lastTabletPosition: phone }: Whereabouts): boolean {
  if (isDue(at, 5 * MINUTE, now) || lat === 0) return false
  // The phone's position is compared only if it is fresh: without satellites, the phone doesn't find a new one.
  const isPhoneSure = phone !== undefined && timeSince(phone.receivedAt, now) < MINUTE
  return !isPhoneSure || !(distance(lat, lon, phone.lat, phone.lon, 'M') > 1)
}

export function troubleOf({ gps, gpsAt, firmware }: LiveLine, now: number, lastUnplugReset: number) {
  // The clock of version 109 is wrong all the time.
  if (gpsAt && isDue(gpsAt, 15 * MINUTE, now) && Number(firmware) !== 109) return 'stuck'
  const isBlind = gps.lat === '' || gps.lon === ''
  return isBlind && isDue(lastUnplugReset, 2 * MINUTE, now) ? 'no satellite' : 'well'
}
