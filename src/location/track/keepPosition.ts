import { noteSettings, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { DAY_UNIX, MINUTE, SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { getContinent } from '../../places/outlines.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'
import { noteSpeed, type SeenFix } from '../motionSpeed.ts'
import { followTown } from './lastTown.ts'

/** The phone's own last position, believed or not. */
export const handedIn = record<{ lastTabletPosition?: SeenFix }>(() => ({}))

/** The engine device tells none; by this its positions are known. */
export const DEVICE_ACCURACY = -1

/** More than a year ahead: the clock of the position service is wrong. */
export const isFromTheFuture = ({ at }: Fix) => at >= Date.now() + 365 * DAY_UNIX

/** However inexact: it is better than the place where the phone was hours ago. */
export const isUsable = (fix: Fix) => !isFromTheFuture(fix) && getContinent(fix.lat, fix.lon) !== 'None'

export const isAtLastTime = ({ at }: Fix) => wholeSeconds(at) === lastPosition.at
const wholeSeconds = (time: number) => Math.floor(time / SECOND) * SECOND

/** Where the phone is now, and in which town. False for a position that can't be right or is known. */
export function keepAsLast(fix: Fix): boolean {
  const isKnown = isAtLastTime(fix) && lastPosition.accuracyMeters !== DEVICE_ACCURACY
  if (isKnown || !isUsable(fix)) return false

  keepPlace(fix)
  if (fix.accuracyMeters !== DEVICE_ACCURACY) noteSpeed(fix)
  if (timeSince(kept.at) >= MINUTE) keepForNextRun(fix)
  void followTown()
  return true
}

export const keepPlace = ({ at, lat, lon, accuracyMeters, headingDegrees, speedMetersPerSecond }: Fix) =>
  setLastPosition({
    at: wholeSeconds(at),
    lat,
    lon,
    accuracyMeters,
    bearing: headingDegrees ?? 0,
    speedThere: speedMetersPerSecond ?? 0,
  })

/** The phone has left the place since, and doesn't tell where it is. */
export function forgetPlace(): void {
  setLastPosition({ lat: 0, lon: 0 })
  void storeSettings({ LAST_LAT: 0, LAST_LON: 0 })
}

/** The phone's clock is right, and the position's time was not. */
export const dateBackPosition = () => setLastPosition({ at: Math.min(lastPosition.at, Date.now()) })

const kept = record(() => ({ at: 0 }))

/** A place that is a minute old is good enough to begin with. */
function keepForNextRun({ lat, lon }: Fix): void {
  kept.at = Date.now()
  // Together: a latitude of one place with the longitude of another is a third place.
  noteSettings({ LAST_LAT: lat, LAST_LON: lon, LAST_TIMESTAMP: lastPosition.at })
}
