// Takes in the device's live lines. One comes every second, so nothing here reads the database.

import { markRaw } from 'vue'
import { configNumber, configText, setConfigSettingsStr } from '../../../config/settings.ts'
import { record } from '../../../core/record.ts'
import { deviceSpoke } from '../../../records/engine/engineHeard.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { malfunctions } from '../../../records/engine/malfunctions.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { duty } from '../../../records/log/duty.ts'
import { DRIVING } from '../../../records/log/elogRow.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { type DeviceLine, linkNews, liveRecordCame } from '../../deviceLine.ts'
import { isOnEarth } from '../../fields.ts'
import { noteHardStop } from '../../hardStops.ts'
import { isLiveTextDue, keepLiveText } from '../../signsOfLife.ts'
import { storeEngineStateAscii } from '../../values/ignition.ts'
import { storeOdometerAscii, storeRpmAscii, storeVinAscii } from '../../values/readings.ts'
import { storeSpeedAscii } from '../../values/speed.ts'
import { mayPullHistory } from '../history/permission.ts'
import { bodyOf } from '../lineKinds.ts'
import { asVersion } from '../programVersion.ts'
import { type Braking, brakingDetails, nextBraking } from './braking.ts'
import { isComplete, isCurrent, type Place, placeOf } from './devicePosition.ts'
import { type LiveLine, parseLiveLine } from './liveLine.ts'
import { acceptPosition, noteTrouble, whereabouts } from './position.ts'
import { sampleEngine, sampleHistory } from './samples.ts'

const garbled = record(() => ({ malformedCount: 0 }))

/** Ends a link that has brought nothing but broken lines. The app links again later. True if it has ended. */
export function giveUpGarbledLink(): boolean {
  // Thirty broken lines in a row are borne. The count is checked when lines arrive, before they
  // are read, so the link ends with the first lines after the 31st broken one.
  if (garbled.malformedCount <= 30) return false
  // Without this the next link would be ended at once, too.
  garbled.malformedCount = 0
  linkNews.emit('broken')
  return true
}

export function hearLive(text: string, line: DeviceLine): void {
  const live = parseLiveLine(text)
  // A broken line also proves that the device is there, so this comes before the check.
  deviceSpoke()
  if (live === 'malformed') {
    garbled.malformedCount++
    keepLiveText(`${bodyOf(text)} - malformed messge`)
    return
  }
  garbled.malformedCount = 0
  if (isLiveTextDue()) refresh(text, live)
  noteDevice(live)
  // A line without ignition only keeps the link alive. Engine values and position stay as they
  // were, but the listeners below still hear of the line.
  if (live.ignition !== undefined) readEngine(live, live.ignition)
  liveRecordCame.emit(line)
}

function refresh(text: string, { ignition, kmh = 0 }: LiveLine): void {
  keepLiveText(bodyOf(text))
  // An unreadable speed counts as 0 here, so it doesn't pass for driving.
  if (ignition !== undefined && kmh >= 40)
    void setConfigSettingsStr('LAST_MODEM_ADDRESS_DRIVING', configText('LAST_MODEM_ADDRESS'))
}

function noteDevice(live: LiveLine): void {
  firmware.ioSixFwVersion = asVersion(live.firmware)
  void setConfigSettingsStr('LAST_FW_VER', live.firmware)
}

function readEngine(live: LiveLine, ignition: number): void {
  const { kmh, rpm, vin, odometerKm } = live
  malfunctions.synchronizeError = 0
  storeEngineStateAscii(ignition)
  // Undefined means unreadable and leaves the former value in place. The checks are against
  // undefined because 0 is a real reading of speed, rpm and odometer.
  if (kmh !== undefined) storeSpeedAscii(kmh)
  if (rpm !== undefined) storeRpmAscii(rpm)
  storeVinAscii(vin)
  if (odometerKm !== undefined) storeOdometerAscii(odometerKm)

  const place = placeOf(live, whereabouts())
  const isValid = place !== undefined && believe(live, place)
  // A refused position is also taken back from the record, so that nobody goes on using the one of
  // an earlier line.
  if (!isValid) obdData.ioSixPosition = undefined
  engineLink.okToPullHistory = mayPullHistory()
  noteTrouble(live)

  // The engine sample gets the place even if it isn't believed, or undefined without one; the
  // history takes only a believed place.
  sampleEngine(live, place)
  if (isValid) sampleHistory(live, place)
  // Without a believed place the tablet's clock stands in for the time. If the change between the
  // two clocks jumps ahead by more than 1100 ms, nextBraking starts over with a single sample.
  watchBraking(isValid ? place.at : Date.now(), place)
}

/** Takes the engine hours and the position of a line that has all its values. */
function believe({ kmh, engineHours }: LiveLine, place: Place): boolean {
  if (kmh === undefined || engineHours === undefined || !isComplete(place)) return false
  // Stored before the age of the place is judged, so a stuck receiver doesn't hold up the engine
  // hours.
  obdData.currEngineHours = engineHours
  if (!isCurrent(place, whereabouts())) return false
  acceptPosition(place, kmh)
  return true
}

const seen = record<{ braking: Braking }>(() => ({ braking: { engineEvent: [], lastBeginEngineEvent: 0 } }))

function watchBraking(Time: number, place?: Place): void {
  // The samples are kept while this returns early. The gap in time makes nextBraking drop them
  // when driving goes on.
  if (!configNumber('REGISTER_BEHAVIOR_CHANGES_V2') || !duty.dayClockedIn || duty.currentDuty !== DRIVING)
    return
  // Braking is compared by speed alone and the place is only told with it, so a place that isn't
  // believed will do if it lies on Earth.
  const { lat, lon } =
    place && isOnEarth(place.lat, place.lon) ? place : { lat: lastPosition.lat, lon: lastPosition.lon }
  const threshold = configNumber('ENGINE_SPEED_THRESHOLD')
  // nextBraking gives a new object each time, so each one is marked; Vue then doesn't make the
  // samples reactive.
  seen.braking = markRaw(
    nextBraking(seen.braking, { Time, speed: obdData.lastTruckSpeed, lat, lon }, threshold),
  )
  // The details are handed over as a function that reads `seen.braking` when it is called, so a
  // later call also tells the samples that came after the stop began.
  if (seen.braking.lastBeginEngineEvent)
    noteHardStop(() => brakingDetails(seen.braking.engineEvent, threshold))
}
