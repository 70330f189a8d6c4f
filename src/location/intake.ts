import { markRaw } from 'vue'
import { kavrinAdmin } from '../config/facts/diagnostics.ts'
import { endSilencesAt } from '../config/facts/silences.ts'
import { hasDriver } from '../config/signIn.ts'
import { build, isShortHaulFreight } from '../core/build.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { timeSince } from '../core/time/timeSince.ts'
import type { Fix } from '../platform/senses/position.ts'
import { addToLog } from '../records/engine/engineLink.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { gpsList, setGpsPoints } from '../records/route/gpsList.ts'
import { aboardAt, noteWay } from './aboard.ts'
import { noticeParallel } from './northernRules.ts'
import { noteAgriculture } from './radius/agricultureRadius.ts'
import { noteLeftRadius } from './radius/leftRadius.ts'
import { processBorderCrossings } from './stops/borderCrossings.ts'
import { followStops, leaveStops } from './stops/followStops.ts'
import { takeGpsOdometer } from './track/gpsOdometer.ts'
import { DEVICE_ACCURACY, handedIn, isUsable, keepAsLast } from './track/keepPosition.ts'
import { isBelievable, isMisdated, saveGisPt } from './track/savePosition.ts'
import { pointOf } from './track/trackPoints.ts'

/** Takes in a position that the phone has found. The truck's receiver knows better where the truck is, if it has just spoken. */
export function saveGISFromBackground(fix: Fix & { odometerMeters?: number }): void {
  handedIn.lastTabletPosition = markRaw({ ...fix, receivedAt: Date.now() })
  if (!isUsable(fix)) return
  noteWay(fix)
  if (hasDriver()) takeGpsOdometer(fix, aboardAt(fix))
  follow(fix, receiversFix() ?? fix)
}

/** Takes in a position of the truck's receiver, while the phone finds none. */
export function saveReceiversFix(fix: Fix): void {
  if (isUsable(fix)) follow(fix, fix)
}

/**
 * `truckFix`: where the truck is, as far as the phone knows. It becomes the last position before all else, as new rows of the log take their
 * place from that.
 */
function follow(fix: Fix, truckFix: Fix): void {
  keepAsLast(truckFix)
  if (!hasDriver()) return

  const isAboard = aboardAt(fix)
  addToLog(`${formatDate(fix.at, 'HH:mm:ss')}, Lat = ${fix.lat}, Lon = ${fix.lon}`)
  endSilencesAt(fix)
  if (isBelievable(fix)) addPoint(fix)
  if (build.agriculture) noteAgriculture(fix, isAboard)
  void saveGisPt({ ...truckFix, source: truckFix.accuracyMeters === DEVICE_ACCURACY ? 'I' : 'A' })
  if (!isBelievable(truckFix)) return
  // Drivers of short-haul freight don't clock in for the day, and their stops are followed all the same.
  if (duty.dayClockedIn || isShortHaulFreight()) {
    const isAtWork = isAboard && duty.currentDuty > SLEEPER
    if (isAtWork) void noteLeftRadius(truckFix)
    // The receiver's word may be seconds old. The phone's may be its last for minutes: standing, it sends none.
    followStops({ ...truckFix, speedMetersPerSecond: fix.speedMetersPerSecond }, isAtWork)
    noticeParallel(truckFix.lat)
  } else leaveStops(truckFix)
  // Reads the stops' times. Who has parked at the border, and rides on in a taxi, has crossed it at work.
  void processBorderCrossings()
}

/** The position that the truck's own receiver has told in the last 5 seconds. It counts before the phone's. */
function receiversFix(): Fix | undefined {
  const position = obdData.ioSixPosition
  if (!position || position.isBorrowed || kavrinAdmin()) return undefined
  return timeSince(position.receivedAt) < 5 * SECOND && isUsable(position) ? position : undefined
}

const POINTS_APART = 2 * MINUTE

/**
 * Adds a point every two minutes, and always the latest, as it may be the last one before a silence. An empty list stays empty: it is about to be
 * read from the stored track, which has all positions.
 */
function addPoint(fix: Fix): void {
  const points = gpsList.points.filter(({ ts }) => !isMisdated(ts, fix))
  if (points.length === 0) return
  const isSoon = fix.at - (points.at(-2)?.ts ?? 0) <= POINTS_APART
  const { lat, lon, accuracyMeters: accuracy, speedMetersPerSecond: speed, headingDegrees: bearing } = fix
  const point = pointOf({ ts: fix.at, row: { lat, lon, accuracy, speed, bearing, src: 'O' } })
  setGpsPoints([...points.slice(0, isSoon ? -1 : undefined), point])
}
