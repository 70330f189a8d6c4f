// Stores live lines: each one as a sample, in the edition that keeps samples, and one a minute in the form of the device's stored records.

import { getLoginStatus, getPeopleID } from '../../../config/signIn.ts'
import { record } from '../../../core/record.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { NOBODY } from '../../../location/post/postFields.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { engineRow, storePeriodic, storeSample, truckOfDevice } from '../../engineRows.ts'
import { isOnEarth } from '../../fields.ts'
import { IOSIX_ROW } from '../history/historyRecord.ts'
import { missesLeapDay } from '../programVersion.ts'
import type { Place } from './devicePosition.ts'
import type { LiveLine } from './liveLine.ts'

const sampler = record(() => ({ lastLiveRecStored: 0 }))

const person = () => (getLoginStatus() && getPeopleID()) || NOBODY

export function sampleEngine({ rpm, kmh }: LiveLine, place?: Place): void {
  if (rpm === undefined || kmh === undefined) return
  const { lat, lon } = place && isOnEarth(place.lat, place.lon) ? place : freshPosition()
  storeSample({
    peopleid: person(),
    assetid: truckOfDevice(),
    ecutime: place?.at ?? Date.now(),
    lat: String(lat),
    lon: String(lon),
    kph: kmh,
    rpm,
    bearing: Math.trunc(lastPosition.bearing),
  })
}

const freshPosition = () =>
  Date.now() - lastPosition.at < 10 * SECOND
    ? { lat: lastPosition.lat, lon: lastPosition.lon }
    : { lat: '', lon: '' }

/** Like the device's stored records, a line counts only if the device is known to sit in the route's truck. */
export function sampleHistory(live: LiveLine, place: Place): void {
  if (!engineLink.okToPullHistory || !live.rpm || !isDue(sampler.lastLiveRecStored, MINUTE)) return
  sampler.lastLiveRecStored = Date.now()
  void storePeriodic({
    ...engineRow(place.at),
    peopleid: person(),
    iosixstr: recordText(live, place),
    firmware: live.firmware,
    pluginmfg: IOSIX_ROW,
  })
}

/**
 * The live line in the form of the device's stored records. It has no record number: there stands 0, or -1 if the firmware missed a leap
 * day. The last field, a blank and a 1, says that the time is right: `upkeep/leapDay.ts` reads it. Engine hours go in steps of 0.05.
 */
function recordText(
  { rpm, kmh, odometerKm = 0, engineHours = 0, gps, firmware }: LiveLine,
  place: Place,
): string {
  const engine = [rpm, kmh, odometerKm.toFixed(3), Number((engineHours * 2).toFixed(1)) / 2]
  const position = [place.lat, place.lon, gps.speed, place.course, gps.satellites, gps.altitude, gps.dilution]
  return [...engine, ...position, Math.floor(place.at / SECOND), missesLeapDay(firmware) ? -1 : 0, ' 1'].join(
    ',',
  )
}
