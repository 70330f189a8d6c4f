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
import { isBelievable, isMisdated, saveGisPt, trackPosition } from './track/savePosition.ts'
import { pointOf } from './track/trackPoints.ts'

/** Takes in every position that is recorded, by the phone or the engine device. */
export function saveGISFromBackground(sample: Fix & { odometerMeters?: number }): void {
  const isPhones = sample.accuracyMeters !== DEVICE_ACCURACY
  if (isPhones) handedIn.lastTabletPosition = markRaw({ ...sample, receivedAt: Date.now() })
  if (!isUsable(sample)) return
  if (isPhones) noteWay(sample)
  const fix = devicePosition() ?? sample
  keepAsLast(fix)
  if (!hasDriver()) return

  endSilencesAt(sample)
  const isAboard = aboardAt(sample)
  addToLog(`${formatDate(sample.at, 'HH:mm:ss')}, Lat = ${sample.lat}, Lon = ${sample.lon}`)
  if (isExact(sample)) addPoint(sample)
  if (isPhones) takeGpsOdometer(sample, isAboard)
  if (build.agriculture) noteAgriculture(sample, isAboard)
  void saveGisPt(trackPosition(fix, fix.accuracyMeters === DEVICE_ACCURACY ? 'I' : 'A'))
  // Drivers of short-haul freight don't clock in for the day, and their stops are followed all the same.
  const hasBegun = duty.dayClockedIn || isShortHaulFreight()
  if (!isExact(fix)) return
  if (hasBegun) {
    const isAtWork = isAboard && duty.currentDuty > SLEEPER
    if (isAtWork) void noteLeftRadius(fix)
    // The device's word may be seconds old. The phone's may be its last for minutes: standing, it sends none.
    followStops({ ...fix, speedMetersPerSecond: sample.speedMetersPerSecond }, isAtWork)
    noticeParallel(fix.lat)
  } else leaveStops(fix)
  // Who has parked at the border, and rides on in a taxi, has crossed it at work.
  void processBorderCrossings()
}

const isExact = (fix: Fix) => isBelievable(trackPosition(fix))

/** The position that the truck's own receiver has told in the last 5 seconds. It counts before the phone's. */
function devicePosition(): Fix | undefined {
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
  const row = { ...trackPosition(fix), src: 'O' }
  setGpsPoints([...points.slice(0, isSoon ? -1 : undefined), pointOf({ ts: fix.at, row })])
}
