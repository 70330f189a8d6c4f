/*
 * Turns single fields of the carrier's answer into changes of settings, records and signals.
 * `takeSwitches` goes through two tables: the entries of one run with each answer, so that a
 * missing field can reset a value, while those of the other run only for fields that were sent. It
 * hands each entry its own field and the whole reply, for those that need other fields too. Slow
 * work is started and not awaited, so it may still be going on when `takeSwitches` returns.
 */
import { getRoutingMode } from '../../../config/facts/appFacts.ts'
import { diagnostics } from '../../../config/facts/diagnostics.ts'
import {
  configNumber,
  configText,
  setConfigID,
  setConfigSettingsStr,
  storeSettings,
} from '../../../config/settings.ts'
import { build } from '../../../core/build.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { record } from '../../../core/record.ts'
import { HOUR, MINUTE } from '../../../core/text/units.ts'
import { setToMidnightTz } from '../../../core/time/clock.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { APP_EVENT, saveEldEdits, saveEldEvent } from '../../../elog/events/eldEvents.ts'
import { queueAgain } from '../../../elog/wholeDays.ts'
import { wifiControl } from '../../../link_wifi_ble/wifi/wifiControl.ts'
import { getCalcSpeed } from '../../../location/motionSpeed.ts'
import { keepTown } from '../../../location/track/lastTown.ts'
import { clearCities } from '../../../places/cityCache.ts'
import { carrier } from '../../../records/carrier/carrier.ts'
import { carrierKeys } from '../../../records/carrier/carrierKeys.ts'
import { officeMessages } from '../../../records/carrier/officeMessages.ts'
import { uploads } from '../../../records/carrier/uploads.ts'
import { engineTuning } from '../../../records/engine/engineTuning.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { malfunctions } from '../../../records/engine/malfunctions.ts'
import { pairingReport } from '../../../records/engine/pairingReport.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { isOn, listOf, numberOf, textOf, wholeOf } from '../../../server/fields.ts'
import { loadMobileSettings } from '../../../server/mobileSettings.ts'
import { instant } from '../../../server/reader.ts'
import type { Reply } from '../../../server/request.ts'
import { logoutWished, partnerTextChanged } from '../wishes.ts'
import { announceUpdate } from './appUpdate.ts'
import { takeBanners } from './banners.ts'
import { takeFirmwareTargets } from './firmwareTargets.ts'

type Switch = (value: unknown, reply: Reply) => void

/** Fields that change something only when the carrier sends them. */
const WHEN_SENT: Record<string, Switch> = {
  // 0 is no order. Any other number is passed on as the kind of log-out.
  ForceLogout: (kind) => wholeOf(kind) !== 0 && requestLogout(wholeOf(kind)),
  CURRENT_FIRMWARE(version) {
    // An empty text counts as 0 too. A version that is already known is not overwritten.
    if (Number(firmware.ioSixFwVersion) === 0) firmware.ioSixFwVersion = textOf(version)
  },
  MinutesBetweenFWTries(minutes) {
    // Ten minutes or less are ignored, and the former interval stays.
    if (wholeOf(minutes) > 10) firmware.timeBetweenTries = wholeOf(minutes) * MINUTE
  },
  CLEAR_CITY_LOCATION_CACHE: (wanted) => isOn(wanted) && void clearCities(),
  // This threshold decides for its whole group: if it is 0 or missing, the other accelerometer
  // fields are not stored either.
  zMotionThreshold: (threshold, reply) => numberOf(threshold) !== 0 && void storeAccelerometer(reply),
  engineSpeedThreshold: (mph) =>
    numberOf(mph) !== 0 && void setConfigSettingsStr('ENGINE_SPEED_THRESHOLD', numberOf(mph)),
  MEF: (days) => void sendDaysAgain(listOf(days)),
  DOTNum(number) {
    if (textOf(number)) carrier.DOTNum = textOf(number)
  },
  // Unlike with the thresholds above, a 0 is taken here.
  HistoryRecordCount(count) {
    engineTuning.HistoryRecordCount = wholeOf(count)
  },
  PELLOW_DRIVER(drivers) {
    const driver = textOf(drivers)
    // The same text may come with many answers. Comparing it with the stored one makes the signal
    // go out only when it has changed.
    if (!build.pellow || driver === configText('PELLOW_DRIVER_MAP')) return
    void setConfigSettingsStr('PELLOW_DRIVER_MAP', driver)
    partnerTextChanged.emit(driver)
  },
  RESETGPS: (wanted) => isOn(wanted) && resetPositions(),
  // This can only switch the mode on: any number but 1 leaves it as it is.
  APPMODE(mode) {
    if (wholeOf(mode) === 1 && !getRoutingMode()) setConfigID('APP_MODE', 1)
  },
  // City and state are kept one by one, each laid over the last position. An empty text changes
  // nothing.
  city: (city) => textOf(city) && keepTown({ ...lastPosition, city: textOf(city) }),
  state: (state) => textOf(state) && keepTown({ ...lastPosition, state: textOf(state) }),
}

/** Fields that also change something when they are missing. */
const ALWAYS: Record<string, Switch> = {
  MTC: countDriversOfTruck,
  BANNER: takeBanners,
  waitForLogUpload(isWanted) {
    uploads.waitForLogUpload = isOn(isWanted)
  },
  COMPANY_TABLET_PAIRING(pairs) {
    pairingReport.companyTabletPairing = isOn(pairs)
    // The event is for a phone without a truck at a carrier that pairs its tablets. Both must
    // hold.
    if (!isOn(pairs) || tabletPair.assetID) return
    const event = { eventCode: 'R', freq: 24 * HOUR }
    void saveEldEvent('System is not able to record data - Truck is not paired', event)
  },
  // A missing field stores 0, so the permission lasts only while the answers repeat it.
  allowPCToDrive: (isAllowed) => void setConfigSettingsStr('ALLOW_PC_TO_DRIVE', wholeOf(isAllowed)),
  APP_UPDATE_VER: (version) => announceUpdate(textOf(version)),
  ShowAppDiagnostics(level) {
    diagnostics.showAppDiagnostics = wholeOf(level)
  },
  // The other firmware fields are read from the reply itself, so new targets are taken even if
  // this one is missing.
  DEFAULT_FW: (_, reply) => takeFirmwareTargets(reply),
  COMPANYKEY(key) {
    carrierKeys.CompanyKey = textOf(key)
  },
  UNREADMESSAGECOUNT(count) {
    // -1 means that the carrier told no count, as distinct from 0 unread messages.
    officeMessages.messagesWaiting = count === undefined || count === null ? -1 : wholeOf(count)
  },
}

export function takeSwitches(reply: Reply): void {
  for (const [field, take] of Object.entries(ALWAYS)) take(reply[field], reply)
  for (const [field, take] of Object.entries(WHEN_SENT)) {
    // Only undefined and null count as missing. A 0 or an empty text reaches the entry, which
    // decides for itself.
    if (reply[field] !== undefined && reply[field] !== null) take(reply[field], reply)
  }
}

/** `sent`: "118|2" if two phones claim truck 118. */
function countDriversOfTruck(sent: unknown): void {
  const [truck, count] = textOf(sent).split('|').map(wholeOf)
  // With "118|2", a phone on truck 118 notes 2, and one on truck 120 notes 0. Text without a bar
  // leaves `count` undefined, which fails the comparison and so clears both fields.
  const isOurs = count >= 2 && truck === routeData.routeTractorID
  Object.assign(malfunctions, {
    multipleTruckAssignedCheck: isOurs ? count : 0,
    multipleTruckAssignedCheckID: isOurs ? truck : 0,
  })
}

const SLOW_MPH = 5

/**
 * Below 5 mph the log-out is signalled, with 60 seconds. From 5 mph on, only a note is saved. The
 * order isn't kept for later, so it takes another answer to log the driver out.
 */
function requestLogout(kind: number): void {
  const isSlow = getCalcSpeed() < SLOW_MPH
  const time = formatDate(Date.now(), 'HH:mm:ss')
  const note = `Cannot automatically logout a driver while they are in motion at ${time}`
  if (isSlow) logoutWished.emit({ seconds: 60, kind })
  else void saveEldEdits(note, { type: APP_EVENT })
}

/**
 * The first value needs no fallback, as the caller has made sure that it isn't 0. For the others,
 * 0 or a missing field keeps the stored setting.
 */
const storeAccelerometer = (reply: Reply) =>
  storeSettings({
    Z_MOTION_THRESHHOLD: numberOf(reply.zMotionThreshold),
    X_MOTION_THRESHHOLD: numberOf(reply.xMotionThreshold) || configNumber('X_MOTION_THRESHHOLD'),
    SAMPLE_ACCELEROMETER: wholeOf(reply.sampleAccelerometer) || configNumber('SAMPLE_ACCELEROMETER'),
    MAX_G_FORCE: numberOf(reply.maxGB) || configNumber('MAX_G_FORCE'),
  })

/**
 * Starts at 0, so that the first order of a run is due at once.
 */
const orders = record(() => ({ daysSentAgainAt: 0 }))

/** Sends log days again that the office misses. It asks every minute until they are there: once in four hours is enough. */
async function sendDaysAgain(sent: unknown[]): Promise<void> {
  const days = sent.map(instant).filter((day) => day !== undefined)
  // An order without a usable day ends here, and doesn't start the four hours.
  if (days.length === 0 || !isDue(orders.daysSentAgainAt, 4 * HOUR)) return
  // Noted before the days are queued, so that an answer that comes during that work doesn't queue
  // them twice. The limit is for all days together: one that is first named an hour later has to
  // wait too.
  orders.daysSentAgainAt = Date.now()
  // Each time is set to its midnight, which serves as both the first and the last day to queue.
  for (const day of days.map((time) => setToMidnightTz(time))) {
    const outcome = await queueAgain(day, day)
    deviceLog(`Force UPdate for missing ELD Files: ${formatDate(day, 'MM/DD/YYYY')} ${outcome}`)
  }
}

/** All that the carrier's order `RESETGPS` asks for, in spite of its name: no position is deleted. */
async function resetPositions(): Promise<void> {
  void loadMobileSettings({ force: true })
  await wifiControl.setWifiEnabled(false)
}
