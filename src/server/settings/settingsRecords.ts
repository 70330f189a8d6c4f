// Settings of the server that aren't stored as settings, but count for this run in the shared records.
import { build, tuning } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { MINUTE } from '../../core/text/units.ts'
import { instantFromText } from '../../core/time/dateTexts.ts'
import { limitMinimum, wholeNumber } from '../../core/values.ts'
import { appState } from '../../records/app/appState.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { display } from '../../records/app/display.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import type { Lte } from '../../records/carrier/lte.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { motion } from '../../records/engine/motion.ts'
import { certification } from '../../records/log/certification.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import type { Reply } from '../request.ts'
import { decimal, type Occasion, unlessZero } from './settingsReply.ts'

/**
 * Changes `target` in place, since the records are shared. An undefined value means that the
 * server didn't say, so the old one stays; `Object.assign` would wipe it. 0, false and an empty
 * text are values and are copied.
 */
export function assignGiven<T extends object>(target: T, news: Partial<T>): void {
  for (const [key, value] of Object.entries(news)) {
    if (value !== undefined) target[key as keyof T] = value as T[keyof T]
  }
}

/**
 * Passes undefined on instead of giving it a meaning, so that a missing field can't turn into
 * false or 0 and overwrite a record.
 */
const readAs = <Value>(sent: unknown, meaning: (number: number) => Value): Value | undefined => {
  const number = wholeNumber(sent)
  return number === undefined ? undefined : meaning(number)
}
/**
 * 0 is false and any other number is true, so -1 counts as true as well.
 */
const flag = (sent: unknown) => readAs(sent, (number) => number !== 0)
const minutes = (sent: unknown) => readAs(sent, (number) => number * MINUTE)
/**
 * An empty text counts as not sent, so the server can't clear a field with it.
 */
const text = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined)

export function fillRecords(reply: Reply, occasion: Occasion): void {
  assignGiven(motion, { BlockAppInMotion: flag(reply.BlockAppInMotion) })
  assignGiven(appState, { closeGPSOnExit: flag(reply.closeGPSOnExit) })
  assignGiven(malfunctions, { eldEventReportFrequency: minutes(reply.EldEventReportFrequency) })
  assignGiven(dashboard, { localMileDiffDashBoardOffset: wholeNumber(reply.localMileDiffDashBoardOffset) })
  assignGiven(firmware, { downloadPauseTime: unlessZero(reply.DownloadPauseTime) })
  assignGiven(display, { dimLevel: decimal(reply.DimLevel) })
  assignGiven(certification, {
    requireShippingDocOnCertify: flag(reply.RequireShippingDocOnCertify),
    requireEndODOnCertify: flag(reply.RequireEndODOnCertify),
    requireTractorIDOnCertify: flag(reply.RequireTractorIDOnCertify),
    requireViolationCheckOnCertify: flag(reply.RequireViolationCheckOnCertify),
    ShippingDocMinLen: wholeNumber(reply.ShippingDocMinLen),
  })
  takeEngineTuning(reply)
  takeSpecialExemption(reply.SpecialExemption)
  // These values are left alone by later replies, whereas everything above is taken from each
  // reply that has it.
  if (occasion === 'start') takeStartValues(reply)
}

function takeEngineTuning(reply: Reply): void {
  // "10,20,30" becomes [10, 20, 30]. One part that isn't a number, as in "10,x", discards the
  // whole list and the old one stays. An empty part counts as 0.
  const waits = text(reply.eLDFeatureWait)?.split(',').map(Number)
  // A `localReportPluginNotPowered` of 0 changes nothing because of its `||`, whereas a
  // `maxHistTimeOffest` of 0 is taken over.
  assignGiven(engineTuning, {
    modemReadFrequency: wholeNumber(reply.ModemReadFrequency),
    eLDFeatureWait: waits?.some(Number.isNaN) ? undefined : waits,
    eLDFeatureStreamLength: wholeNumber(reply.eLDFeatureStreamLength),
    getFeatureDataFromPluginFromDriving: flag(reply.getFeatureDataFromPluginFromDriving),
    getFeatureDataFromPluginToDriving: flag(reply.getFeatureDataFromPluginToDriving),
    maxHistTimeOffest: minutes(reply.maxHistTimeOffest),
    getHistoryCnt: wholeNumber(reply.getHistoryCnt),
    pauseBetweenHistoryRequest: wholeNumber(reply.pauseBetweenHistoryRequest),
    localReportPluginNotPowered: minutes(reply.localReportPluginNotPowered) || undefined,
  })
}

/** `sent` is "Hurricane relief|Relief|R": the exemption's text, its button's label, and a shorter label that isn't used. */
function takeSpecialExemption(sent: unknown): void {
  // Without a text the former exemption stays. An empty text does get past this line and clears
  // both fields.
  if (typeof sent !== 'string') return
  const [description = '', button = ''] = sent.split('|')
  Object.assign(specialExemption, {
    specialExemptionDesc: description,
    specialExemptionButton: button,
  })
}

function takeStartValues(reply: Reply): void {
  assignGiven(firmware, { chunkSize: unlessZero(reply.ChunkSize) })
  // Unlike most fields here, a missing or unreadable date doesn't keep the old value but sets 0.
  uploads.logUploadFromDate = instantFromText(String(reply.LogUploadFromDate ?? '')) ?? 0
  const frequency = minutes(reply.LogUploadFrequency) ?? 0
  // A missing, zero or negative frequency leaves the former one in force.
  if (frequency > 0) uploads.logUploadFrequency = frequency
}

/** The name and the least value of each setting. A setting that isn't sent gets its least value. */
const TUNING = {
  fastestLocationUpdateInterval: ['fastestLocationInterval', 1000],
  locationUpdateInterval: ['locationInterval', 1000],
  stationaryRadius: ['stationaryRadius', 1],
  stopTimeout: ['stopTimeout', 5],
  stopDetectionDelay: ['stopDetectionDelay', 5],
  BackGroundGetLoc: ['pollingPeriod', 5000],
  BackgroundUpload_initial: ['firstUploadAfter', 10_000],
  MaxAccuracyConsidered: ['worstAccuracy', 25],
} as const
/**
 * A `BackgroundUpload` of 30000 is taken as it is at the start, but a refresh raises it to 60000.
 */
const LEAST_UPLOAD_PERIOD = { start: 15_000, refresh: 60_000 }

/**
 * Compares the number as it is read: `wholeNumber` makes 60 of "60,000" and 1 of 1e21, which are then raised to `least`. Other texts
 * change nothing.
 */
const atLeast = (sent: unknown, least: number) => {
  // A missing or empty value becomes `least`, while an unreadable text gives undefined, which
  // `assignGiven` then skips. For `locationUpdateInterval`, nothing and "500" both end as 1000.
  const number = sent === undefined || sent === null || sent === '' ? least : wholeNumber(sent)
  return number === undefined ? undefined : limitMinimum(number, least)
}

/** Sets how often positions are taken and uploads are made from now on. */
export function takeTuning(sent: Reply, occasion: Occasion, isApple: boolean): void {
  // `applyAll` passes the held `mobileSettings`, not the bare reply, so a field that a reply
  // leaves out still has its last value here. It notes the old tuning before this call, as it
  // compares the two afterwards to tell what must start anew.
  const values = Object.entries(TUNING).map(([field, [name, least]]) => [name, atLeast(sent[field], least)])
  // `disableElasticity` is on only for the text 'true'; a missing field turns it off.
  assignGiven(tuning, {
    ...Object.fromEntries(values),
    disableElasticity: sent.disableElasticity === 'true',
    distanceFilter: atLeast(isApple ? sent.iosdistanceFilter : sent.distanceFilter, 0),
    uploadPeriod: atLeast(sent.BackgroundUpload, LEAST_UPLOAD_PERIOD[occasion]),
  })
}

export const ADDRESSES = [
  ...(['companyAddress', 'companyCity', 'companyState', 'companyZip'] as const),
  ...(['terminalAddress', 'terminalCity', 'terminalState', 'terminalZip'] as const),
]
const PROFILE_TEXTS = [
  ...(['companyName', 'driverName', 'cellNum', 'IFTAEmail', 'dotNumber'] as const),
  ...ADDRESSES,
]

/**
 * Gives undefined for whatever is missing or empty. `takeProfile` settles the result against the
 * driver's own edits and assigns only what is given, so those fields of `lte` keep their values.
 */
export function profileOf(sent: Reply): Partial<Lte> {
  const texts = PROFILE_TEXTS.map((name) => [name, text(sent[name])])
  return {
    ...Object.fromEntries(texts),
    driverLicense: cleanReason(text(sent.driverLicense)),
    requireUnassignedDriveCheckOnCertify: wholeNumber(sent.requireUnassignedDriveCheckOnCertify),
    numDaysPastUnidentifiedUpdate: wholeNumber(sent.numDaysPastUnidentifiedUpdate),
    enterOdometerAOBRD: wholeNumber(sent.enterOdometerAOBRD),
    hideM: wholeNumber(sent.hideM),
  }
}

/** Takes over what the printed log and the officer's file tell of the carrier. */
export function takeCarrier(sent: Reply): void {
  const clean = (name: (typeof PROFILE_TEXTS)[number]) => cleanReason(text(sent[name]))
  // An address that isn't sent stays as it was. `DOTNum` differs: in the builds named below a
  // missing number clears it, and in others it is never touched.
  assignGiven(carrier, {
    CompanyAddress: clean('companyAddress'),
    CompanyCity: clean('companyCity'),
    CompanyState: clean('companyState'),
    CompanyZip: clean('companyZip'),
    TerminalAddress: clean('terminalAddress'),
    TerminalCity: clean('terminalCity'),
    TerminalState: clean('terminalState'),
    TerminalZip: clean('terminalZip'),
    DOTNum: build.liteVer || build.vexaeld === 2 ? String(sent.dotNumber ?? '') : undefined,
  })
}
