// While the truck stands, or only the phone tells that it moves, the phone is asked for its position every ten seconds: by itself it tells too
// late that the truck goes on, or has halted.
import { configNumber } from '../../config/settings.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { noteWay } from '../../location/aboard.ts'
import { getCalcSpeed } from '../../location/motionSpeed.ts'
import { isAtLastTime, isFromTheFuture } from '../../location/track/keepPosition.ts'
import { getGeolocationCoordinates } from '../../location/tracker.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { addToLog } from '../../records/engine/engineLink.ts'

export async function samplePosition(): Promise<void> {
  if (configNumber('USE_AGGRESSIVE_POINTS') === 0) return
  const fix = await getGeolocationCoordinates()
  if (fix) saveAggressivePoint(fix)
}

function saveAggressivePoint(fix: Fix): void {
  if (isFromTheFuture(fix) || isAtLastTime(fix)) return
  // The phone told its last speed while the truck still rolled. This one replaces it.
  noteWay(fix)
  const parts = [
    formatDate(Date.now(), 'HH:mm:ss'),
    formatDate(fix.at, 'HH:mm:ss'),
    fix.lat.toFixed(5),
    fix.lon.toFixed(5),
    `acc=${fix.accuracyMeters.toFixed(1)}`,
    `spd=${fix.speedMetersPerSecond ?? ''}`,
    `CalcSpd=${getCalcSpeed()}`,
  ]
  addToLog(`StartMotionGPS: ${parts.join(', ')}`)
}
