import { noteSettings, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { getContinent } from '../../places/outlines.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'
import type { SeenFix } from '../motionSpeed.ts'
import { followTown } from './lastTown.ts'

/** The phone's own last position, even if it can't be right. */
export const handedIn = record<{ lastTabletPosition?: SeenFix }>(() => ({}))

/** Marks positions of the engine device, which tells no accuracy. */
export const DEVICE_ACCURACY = -1

/** Whether the position is dated more than a year ahead: then the clock of the position service is wrong. */
export const isFromTheFuture = ({ at }: Fix) => at >= Date.now() + 365 * DAY_UNIX

/** An inexact position is usable, too: it is better than the place where the phone was hours ago. */
export const isUsable = (fix: Fix) => !isFromTheFuture(fix) && getContinent(fix.lat, fix.lon) !== 'None'

export const isAtLastTime = ({ at }: Fix) => wholeSeconds(at) === lastPosition.at

/** Makes this the phone's last position, and looks up its town. False if the position can't be right, or is known already. */
export function keepAsLast(fix: Fix): boolean {
  const isKnown = isAtLastTime(fix) && lastPosition.accuracyMeters !== DEVICE_ACCURACY
  if (isKnown || !isUsable(fix)) return false

  keepPlace(fix)
  const { lat, lon, at, accuracyMeters } = lastPosition
  noteSettings({ LAST_LAT: lat, LAST_LON: lon, LAST_TIMESTAMP: at, LAST_ACCURACY: accuracyMeters })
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

/** Call it when the phone has left its last position, and doesn't tell where it is now. */
export function forgetPlace(): void {
  setLastPosition({ lat: 0, lon: 0 })
  void storeSettings({ LAST_LAT: 0, LAST_LON: 0 })
}

/** Call it when the driver says that the phone's clock is right: a last position of a later time gets the present one. */
export const dateBackPosition = () => setLastPosition({ at: Math.min(lastPosition.at, Date.now()) })
