// Takes the position that the device tells. It counts before the phone's own.
import { markRaw } from 'vue'
import { configNumber } from '../../../config/settings.ts'
import { record } from '../../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../../core/text/units.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { saveReceiversFix } from '../../../location/intake.ts'
import { DEVICE_ACCURACY, handedIn, keepPlace } from '../../../location/track/keepPosition.ts'
import { locationFailed } from '../../../location/tracker.ts'
import type { Fix } from '../../../platform/senses/position.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { positionLoss } from '../../../records/route/positionLoss.ts'
import { linkNews } from '../../deviceLine.ts'
import { type Place, troubleOf, type Whereabouts } from './devicePosition.ts'
import type { LiveLine } from './liveLine.ts'

const reported = record(() => ({ lastioSixPositionReport: 0 }))

export const whereabouts = (): Whereabouts => ({
  now: Date.now(),
  last: { at: lastPosition.at, lat: lastPosition.lat, lon: lastPosition.lon, bearing: lastPosition.bearing },
  lastTabletPosition: handedIn.lastTabletPosition,
})

export function acceptPosition({ at, lat, lon, course, isBorrowed }: Place, kmh: number): void {
  // A borrowed position is the app's own last one. Taken as new each second, it would keep a moving truck at one place for ever.
  if (isBorrowed && kmh > 0) {
    obdData.ioSixPosition = undefined
    return
  }
  const speedMetersPerSecond = kmh / 3.6
  const fix = { at, lat, lon, accuracyMeters: DEVICE_ACCURACY, speedMetersPerSecond, headingDegrees: course }
  obdData.ioSixPosition = markRaw({ ...fix, receivedAt: Date.now(), isBorrowed })
  // A borrowed position is no news: it doesn't end a loss of position.
  if (!isBorrowed && positionLoss.locationError) locationFailed.emit(false)
  if (kmh > 0) addToSilentTrack(fix)

  keepPlace(fix)
}

/** While the phone finds no position itself, the device's go into the track, one every two minutes. */
function addToSilentTrack(fix: Fix): void {
  const isSilent = isDue(handedIn.lastTabletPosition?.receivedAt ?? 0, 115 * SECOND)
  if (!isSilent || !isDue(reported.lastioSixPositionReport, 2 * MINUTE)) return
  reported.lastioSixPositionReport = Date.now()
  saveReceiversFix(fix)
}

export function noteTrouble(live: LiveLine): void {
  const trouble = troubleOf(live, Date.now(), engineLink.lastUnplugReset)
  engineLink.troubleAllIsWell = trouble === 'well'
  engineLink.findsNoSatellites = trouble === 'no satellite'
  engineLink.isTimeStuck = trouble === 'stuck'
  if (trouble !== 'stuck' || configNumber('USE_LAST_IOSIX_BLE_RESET') <= 0) return
  if (isDue(engineLink.lastIosixBLEReset, 2 * HOUR)) linkNews.emit('stuck')
}
