// Takes in the records of a PT30. This device sends its stored records by itself, and deletes one when the app acknowledges it.
import { getAssetOVinDVinFromID } from '../../config/lookups/assets.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { deviceSpoke } from '../../records/engine/engineHeard.ts'
import { addToLog, engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DEVICE_POWERED, ENGINE_STARTED, ENGINE_STOPPED, type PowerCycle } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { ENGINE_OFF, ENGINE_ON, IDLING } from '../../records/rows/engine/enginetrans.ts'
import { type DeviceLine, liveRecordCame } from '../deviceLine.ts'
import {
  engineRow,
  periodicNear,
  type Stored,
  storePeriodic,
  storeSample,
  storeTransition,
  truckOfRecord,
} from '../engineRows.ts'
import { whole } from '../fields.ts'
import { isLiveTextDue, keepLiveText, refreshPostExtras } from '../signsOfLife.ts'
import { savePowerCycle } from '../upkeep/powerCycle.ts'
import { storeEngineStateAscii } from '../values/ignition.ts'
import { storeOdometerAscii, storeRpmAscii } from '../values/readings.ts'
import { storeSpeedAscii } from '../values/speed.ts'
import { routeSaveWished } from '../wishes.ts'
import { liveText, type PT30Record, parsePT30, periodicText } from './pt30Record.ts'

const { after, cancel } = ownTimers()

const HISTORY_ROW = 20
const LIVE_ROW = 21
const SLOWEST_RUNNING_RPM = 20

/** The device's events. `type` goes into the table `enginetrans`, `status` into the log. */
const TRANSITIONS = new Map<string | undefined, { type: number; status: PowerCycle }>([
  ['EN0', { type: ENGINE_OFF, status: ENGINE_STOPPED }],
  ['EN1', { type: ENGINE_ON, status: ENGINE_STARTED }],
  ['PW1', { type: IDLING, status: DEVICE_POWERED }],
])

/** The commands that ask for live records, and for the device's versions. Each waits for so many ms. */
const SET_UP = { '$RSV&X=PE&Y=1\r': 0, '$RSV&X=PN&Y=1\r': 500, '$RIF\r': 1500 }

const link = record(() => ({ setupPTBroadcast: false, lastPTLiveSaved: 0, doubted: new Set<string>() }))

export function beginPT30(): void {
  for (const command of Object.keys(SET_UP)) cancel(command)
  link.setupPTBroadcast = false
}

export function hearRecord(line: DeviceLine, text: string): void {
  deviceSpoke()
  engineLink.broadcastMsgCnt++
  addToLog(text)

  const record = parsePT30(text)
  if (record.isLive) hearLive(record, line)
  // The device sends it again. If it comes back the same, the device holds it like that.
  else if (record.isWhole || link.doubted.has(text)) void hearHistory(record, line)
  else link.doubted.add(text)
  setUpBroadcast(line)
}

function takeVin(record: PT30Record): void {
  const vin = record.vin ?? (obdData.lastVIN || getAssetOVinDVinFromID(routeData.routeTractorID))
  if (vin === obdData.lastVIN) return
  obdData.lastVIN = vin
  routeSaveWished.emit()
}

function setUpBroadcast(line: DeviceLine): void {
  if (link.setupPTBroadcast || engineLink.broadcastMsgCnt < 5) return
  link.setupPTBroadcast = true
  for (const [command, wait] of Object.entries(SET_UP)) after(command, wait, () => void line.write(command))
}

/** Stores a record of the past. It tells nothing of the engine now: the device may have been in another truck then. */
async function hearHistory(record: PT30Record, line: DeviceLine): Promise<void> {
  obdData.pt30MainVersion = record.device.pt30MainVersion ?? obdData.pt30MainVersion
  const truck = truckOfRecord(record.vin, record.odometerKm)
  const outcome = truck && (await (record.event === 'PER' ? storeReading : storeEvent)(record, truck))
  if (outcome === 'failed' || record.number === undefined) return
  // These two writes together are one acknowledgement.
  void line.write(`$SEV&S=0&N=${record.number}&`)
  void line.write(`D=${record.date}\r`)
}

function hearLive(record: PT30Record, line: DeviceLine): void {
  takeVin(record)
  const { isEngineRecord, rpm } = record
  takeValues(record)
  const { ignitionOn, lastVIN: vin, pt30MainVersion: version } = obdData
  if (isLiveTextDue()) keepLiveText(liveText(record, { ignitionOn, vin, version }))

  sample(record)
  // In place of one that isn't whole, the next second brings another.
  const isReading = record.event === 'PER' && record.isWhole && rpm
  if (isReading && ignitionOn && timeSince(link.lastPTLiveSaved) >= MINUTE) {
    link.lastPTLiveSaved = Date.now()
    void storeReading(record)
  }
  void storeEvent(record)
  refreshPostExtras()
  if (isEngineRecord && rpm !== undefined) storeEngineStateAscii(rpm < SLOWEST_RUNNING_RPM ? 0 : 1)
  liveRecordCame.emit(line)
}

function takeValues({ isEngineRecord, odometerKm, kmh, rpm, engineHours, device }: PT30Record): void {
  // 1 km means that the engine hasn't told the device its odometer yet.
  if (odometerKm !== undefined && odometerKm > 1) storeOdometerAscii(odometerKm)
  if (kmh !== undefined) storeSpeedAscii(kmh)
  if (rpm !== undefined || isEngineRecord) storeRpmAscii(rpm ?? 0)
  const known = Object.entries({ ...device, currEngineHours: engineHours }).filter(
    ([, value]) => value !== undefined,
  )
  Object.assign(obdData, Object.fromEntries(known))
}

function sample({ at, gps: { lat, lon, heading }, kmh, rpm = -1 }: PT30Record): void {
  if (!getPeopleID() || at === undefined || !lat || kmh === undefined) return
  const whose = { peopleid: getPeopleID(), assetid: routeData.routeTractorID }
  storeSample({ ...whose, ecutime: at, lat, lon, kph: kmh, rpm, bearing: whole(heading) || 0 })
}

async function storeReading(record: PT30Record, truck?: number): Promise<Stored | 'bad'> {
  if (record.at === undefined) return 'bad'
  const row = {
    ...engineRow(record.at, truck),
    iosixstr: periodicText(record),
    firmware: obdData.pt30MainVersion,
    pluginmfg: record.isLive ? LIVE_ROW : HISTORY_ROW,
  }
  return storePeriodic(row, periodicNear(row, 0))
}

async function storeEvent({ event, at }: PT30Record, truck?: number): Promise<Stored | 'bad'> {
  const transition = TRANSITIONS.get(event)
  if (!transition || at === undefined) return 'bad'
  const row = { ...engineRow(at, truck), type: transition.type }
  const stored = await storeTransition(row, {
    sql: 'SELECT 1 FROM enginetrans WHERE assetid = ? AND transtime = ? AND type = ? LIMIT 1',
    values: [row.assetid, at, row.type],
  })
  if (stored === 'stored') void savePowerCycle(transition.status, at, row.assetid)
  return stored
}
