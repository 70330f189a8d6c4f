import { noteSettings } from '../../config/settings.ts'
import {
  getLastAccuracy,
  getLastTimestamp,
  hasDriver,
  setLastAccuracy,
  setLastBearing,
  setLastLAT,
  setLastLON,
  setLastTimestamp,
  setSpeedThere,
} from '../../config/signIn.ts'
import { getDistFromZip } from '../../core/geometry.ts'
import { record } from '../../core/record.ts'
import { DAY_UNIX, MINUTE, SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { NEAR_CITY } from '../../places/cityCache.ts'
import { getCityStateFromService } from '../../places/locationText.ts'
import { getContinent } from '../../places/outlines.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { noteSpeed, type SeenFix } from '../motionSpeed.ts'

/** The phone's own last position, believed or not. */
export const handedIn = record<{ lastTabletPosition?: SeenFix }>(() => ({}))

/** The engine device tells none; by this its positions are known. */
export const DEVICE_ACCURACY = -1

/** More than a year ahead: the clock of the position service is wrong. */
export const isFromTheFuture = ({ at }: Fix) => at >= Date.now() + 365 * DAY_UNIX

/** However inexact: it is better than the place where the phone was hours ago. */
export const isUsable = (fix: Fix) => !isFromTheFuture(fix) && getContinent(fix.lat, fix.lon) !== 'None'

/** Where the phone is now, and in which town. False for a position that can't be right or is known. */
export function keepAsLast(fix: Fix): boolean {
  const { at, lat, lon, accuracyMeters } = fix
  const isKnown =
    Math.floor(at / SECOND) * SECOND === getLastTimestamp() && getLastAccuracy() !== DEVICE_ACCURACY
  if (isKnown || !isUsable(fix)) return false

  setLastLAT(lat)
  setLastLON(lon)
  setLastTimestamp(at)
  setLastAccuracy(accuracyMeters)
  if (accuracyMeters !== DEVICE_ACCURACY) noteSpeed(fix)
  setLastBearing(fix.headingDegrees)
  setSpeedThere(fix.speedMetersPerSecond)
  if (timeSince(kept.at) >= MINUTE) keepForNextRun(fix)
  void nameTown(lat, lon)
  return true
}

const kept = record(() => ({ at: 0 }))

/** A place that is a minute old is good enough to begin with. */
function keepForNextRun({ lat, lon }: Fix): void {
  kept.at = Date.now()
  // Together: a latitude of one place with the longitude of another is a third place.
  noteSettings({ LAST_LAT: lat, LAST_LON: lon, LAST_TIMESTAMP: getLastTimestamp() })
}

const town = record(() => ({ lat: 0, lon: 0, isAsked: false }))

/** The driver finds his town named when he stops: it is looked up on the way, every few miles. */
async function nameTown(lat: number, lon: number): Promise<void> {
  if (!hasDriver() || town.isAsked || getDistFromZip(lat, lon, town.lat, town.lon) < NEAR_CITY) return
  town.isAsked = true
  try {
    await getCityStateFromService(lat, lon)
    Object.assign(town, { lat, lon })
  } finally {
    town.isAsked = false
  }
}
