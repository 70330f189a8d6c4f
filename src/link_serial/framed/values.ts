// Takes what the framed device tells of the truck into the engine's record, the day's route and the table of samples.

import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { getCompanyID } from '../../config/signIn.ts'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { VIN_LENGTH } from '../../core/text/validation.ts'
import { formatDate, pad } from '../../core/time/dateTexts.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { refreshPostExtras } from '../../engine/signsOfLife.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { tellStartOdometer } from '../../link_wifi_ble/startOdometer.ts'
import { deviceSpoke, hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { queueFramedCommand } from '../connection/commandQueue.ts'
import { takeEngineSpeed } from '../engineSpeed.ts'
import { takeDistance } from '../obd/values.ts'
import { storeSample } from '../storeSample.ts'
import { followClockChange, isClockSet, liveTimeOf } from './deviceTime.ts'
import { type Message, readMessages } from './messages.ts'

/** What the device tells until it knows the truck's VIN. */
const PLACEHOLDER_VIN = '123456789ABCDEFGH'
const UNKNOWN = -1

const truck = record(() => ({
  /** The engine has told its total distance. The trip distance, which some modules count, is ignored from then on. */
  hasToldTotal: false,
  /** The truck of which all this is known, also over the next connection. */
  vin: '',
  /** The driver was told that he must name his truck. */
  isAskedFor: false,
  lastTimingReport: 0,
}))

type Sample = { speed: number; at: number }
type Measured = Extract<Message, { value: number }>

export function takeDataPacket(payload: Uint8Array): void {
  malfunctions.synchronizeError = 0
  engineLink.broadcastMsgCnt++
  followClockChange()
  const sample: Sample = { speed: UNKNOWN, at: Date.now() }
  const { messages, j1939, j1708 } = readMessages(payload, configNumber('J1708_MESSAGE_ID'))
  for (const message of messages) take(message, sample)

  if (isDue(obdData.lastEngineSpeedTime, 30 * SECOND)) motion.motionActivated = 0
  keepForCarrier(sample.speed)
  void storeSample({
    ...{ obdtime: sample.at, speed: sample.speed, rpm: UNKNOWN, uploaded: 0 },
    ...{ j1939: j1939 ? 1 : 0, j1708: j1708 ? 1 : 0 },
  })
  // The device gets this answer to each data packet.
  queueFramedCommand('P', [0x10], 3 * SECOND)
}

function take(message: Message, sample: Sample): void {
  if (message.kind === 'serial number') takeSerialNumber(message.serialNumber)
  else if (message.kind === 'vin') {
    if (message.time) sample.at = liveTimeOf(message.time)
    takeVin(message.vin)
  } else if (!message.isTrip || !truck.hasToldTotal) {
    sample.at = liveTimeOf(message.time)
    deviceSpoke()
    takeValue(message, sample)
    if (message.isTimed) testTiming(sample.at)
  }
}

function takeValue({ kind, value, isTotal = false }: Measured, sample: Sample): void {
  if (kind === 'speed') {
    sample.speed = value
    takeEngineSpeed(value)
  } else if (kind === 'hours') Object.assign(obdData, { engineHours: value, currEngineHours: value })
  else if (kind === 'fuel') {
    refreshPostExtras({
      obdfuellevel: value,
      obdfuelleveltime: sample.at,
      currentduty: duty.currentDuty,
    })
  } else if (obdData.lastVIN || hasHadTime()) takeOdometer(value, sample.at, isTotal)
}

/** The VIN tells whose odometer it is. It comes now and then, and from some trucks never, so it isn't waited for long. */
const hasHadTime = () => engineLink.broadcastMsgCnt > 6

function takeOdometer(miles: number, readAt: number, isTotal: boolean): void {
  truck.hasToldTotal ||= isTotal
  const isFirst = !routeData.routeODStart
  takeDistance(miles, { readAt, isTotal })
  // An odometer that follows the dashboard stays unknown until the driver has named his truck.
  const isUnnamed = !routeData.routeTractorID && !truck.isAskedFor
  if (!isFirst || !(routeData.routeODStart || isUnnamed)) return
  truck.isAskedFor = true
  tellStartOdometer()
}

function takeVin(heard: string): void {
  const { driverEnteredVin } = routeData
  const isKnownByDriver = heard === PLACEHOLDER_VIN && hasHadTime() && driverEnteredVin.length === VIN_LENGTH
  if (isKnownByDriver) queueFramedCommand('K', stringToBytes(driverEnteredVin), 3 * SECOND)
  const vin = isKnownByDriver ? driverEnteredVin : heard
  if (!vin || vin === obdData.lastVIN || vin === PLACEHOLDER_VIN) return
  // Another truck has another odometer, which is unknown so far: -1, as the carrier would reckon miles from a 0.
  // It may tell only the trip distance, which counts again until the total is told.
  Object.assign(obdData, { lastTruckDistance: -1, lastVIN: vin })
  if (vin !== truck.vin) Object.assign(truck, { hasToldTotal: false, isAskedFor: false, vin })
  routeSaveWished.emit()
}

function takeSerialNumber(heard: string): void {
  const isText = /^[\x20-\x7e]+$/.test(heard)
  const serialNumber = isText ? heard : `M0${pad(getCompanyID())}${pad(routeData.routeTractorID)}`
  obdData.lastOBDLinkSN = serialNumber
  void setConfigSettingsStr('MODEM_SN', serialNumber)
}

/** A device whose clock lags dates its records wrongly. */
function testTiming(readAt: number): void {
  if (!isClockSet()) return
  const lag = Date.now() - readAt
  deviceLog(`pgnDate: ${formatDate(readAt, 'YYYY-MM-DD HH:mm:ss')}, Diff = ${lag}`)
  malfunctions.pluginTimingErr = lag > 5 * MINUTE
  if (!malfunctions.pluginTimingErr || duty.currentDuty <= SLEEPER) return
  if (!isDue(truck.lastTimingReport, MINUTE)) return
  truck.lastTimingReport = Date.now()
  const freq = malfunctions.eldEventReportFrequency
  void saveEldEvent('Plugin timing not working correctly', { eventCode: 'T', freq })
}

/** The last values, which go to the carrier with the next request for jobs. */
function keepForCarrier(speed: number): void {
  const { ignitionOn, lastVIN, engineHours } = obdData
  engineLink.lastIoSixMsg = [
    ...[formatDate(hearing.spokeAt, 'YYYY-MM-DD HH:mm:ss'), ignitionOn ? 1 : 0, lastVIN, '', speed],
    ...[getCurrentOdometer() ?? '', '', engineHours.toFixed(2), '', '', 0],
  ].join(',')
}
