/*
 * Answers the phone's request for its settings with one large reply, built in layers in which a
 * later layer wins over an earlier one. Fixed defaults come first, then what follows from the
 * driver, then what his phone has sent and `carrier.profiles` holds, and last the carrier's own
 * `settings`. The same request can also write: rules, profile, unlock code and the time of the
 * agreement are saved before the reply is put together, so the reply already reflects them.
 */
import { GET_MOBILE_SETTINGS } from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { COMPANY, type Driver } from '../company.ts'
import type { Row } from '../holdings.ts'
import { PLACES } from '../places.ts'

/** How the position service and the uploads of the carrier's phones are tuned. Times in ms, distances in m. */
const MOBILE_SETTINGS = {
  disableElasticity: 'false',
  distanceFilter: 10,
  iosdistanceFilter: 10,
  fastestLocationUpdateInterval: 5000,
  locationUpdateInterval: 5000,
  stationaryRadius: 50,
  stopTimeout: 15,
  stopDetectionDelay: 15,
  BackGroundGetLoc: 300000,
  BackgroundUpload_initial: 10000,
  BackgroundUpload: 60000,
  MaxAccuracyConsidered: 2000,
  Minimum_Save_Dist: 10,
  FAIL_OVER_URL: '',
}

/**
 * The top level of the reply starts from these values, so a key that `mobileSettings` spreads in
 * later replaces the one here. The login in `signIn.ts` also sends `AppMode`, `CourierMode`,
 * `ModemReadFrequency`, `BlockAppInMotion` and `API_TIMEOUT`, with the same values: change them in
 * both places, or the phone is told two different things.
 */
const SWITCHES = {
  API_TIMEOUT: 30000,
  AppMode: 3,
  CourierMode: 0,
  ModemReadFrequency: 10000,
  BlockAppInMotion: 1,
  InternetRuntime: 60000,
  IoSixRuntime: 60000,
  InternetRuntimeMotion: 30000,
  IoSixRuntimeMotion: 300000,
  IoSixStayConnectedLimit: 100,
  j1708MessageID: 128,
  EnableDashCam: 0,
  IncludeLDSWithin: 0,
  ResetDataOnBadUserKey: 1,
  ClearTrailer: 0,
  TextToSpeech: 0,
  DaysBackCertifyRequired: 15,
  ELDUpdateFrequency: 1,
  ShowViolationRoadside: 0,
  ShowViolationTablet: 1,
  AdjustEngineOdometer: 0,
  ConfirmTruckChange: 0,
  MoveOffDutyToDrive: 1,
  InvoiceSystem: 0,
  HideM: 0,
  VexaAobrdDriveSpeed: 15,
  GpsMotionSampleSize: 4,
  GpsMotionMinSampleSize: 3,
  GpsMotionSampleAge: 90000,
  GpsMotionIncludeGpsSpeed: 1,
  GpsMotionMinimumDistance: 0.25,
  GpsMotionAccuracyAllowed: 40,
  HideNonCDLMode: 0,
  DetectAccelMotionValue: 0.2,
  DetectAccelMotionTimeout: 0,
  RegisterBehaviorChanges: 1,
  RegisterBehaviorChangesAccel: 0,
  RegisterBehaviorChangesV2: 1,
  StopOnTerminate: 0,
  DisableBLEV2: 0,
  EnableUpdateOdometerFromHistory: 1,
  CallResetPHP: 0,
  UseGoogleForLocation: 0,
  ForceRequiredFields: 1,
  PluginPoweredDetectionOn: 1,
  PluginPoweredDetectionOnFreq: 60,
  ShowDefectCountRoadSide: 0,
  EditDrivingPersonalConveyance: 1,
  HideNewTrailer: 0,
  HideNewTractor: 0,
  AutoAssignFobs: 0,
  AutoAssignBasedOnVin: 0,
  UseAggressivePoints: 1,
  QuickStartOnDuty: 0,
  OdometerTrendCount: -1,
  UNIDENTIFIED_MINUTES_MINIMUM: 3,
  RUN_BACKGROUND_MODE: 1,
  ServerLogUpdateLiteFreq: 1800000,
  EldEventReportFrequency: 60,
  AllowDriveUpdate: 0,
  closeGPSOnExit: 0,
  RequireShippingDocOnCertify: 0,
  RequireEndODOnCertify: 1,
  RequireTractorIDOnCertify: 1,
  RequireViolationCheckOnCertify: 1,
  ShippingDocMinLen: 0,
  DisableMapButton: 0,
  UsePulseV1: 0,
  UseWiFiDirect: 0,
  LogUploadFromDate: '',
  LogUploadFrequency: 6,
  ChunkSize: 128,
}

/** US drivers: 70 hours in 8 days, 34 hours to start anew. Canadian ones: cycle 1, 36 hours. */
const rulesOf = ({ country }: Driver) => ({
  CompanySetRules: 'false',
  Country: country,
  Cycle: country ? 3 : 2,
  RestartCycle: country ? 3 : 2,
  ShortHaulException: 0,
  ShortHaul100Exception: 0,
  ShortHaul150AgException: 0,
  ScraExemption: 0,
  ReadyMixedExemption: 0,
  AllowYard: 1,
  AllowPersonal: 1,
  CanadianOil: 0,
  PassengerCarrying: 0,
  OilWaitingTimeException: 0,
})

/**
 * The defaults of `lte`: a stored profile is spread over them and replaces only the keys it names.
 * `choicesIn` reads the stored profile and not this row, so another default for `hideM` here would
 * leave the top-level `HideM` at the value in `SWITCHES`.
 */
function profileOf(driver: Driver): Row {
  const home = PLACES[driver.home]
  return {
    companyName: COMPANY.CompanyName,
    driverName: driver.name,
    companyAddress: COMPANY.CompanyAddress,
    companyCity: COMPANY.CompanyCity,
    companyState: COMPANY.CompanyState,
    companyZip: COMPANY.CompanyZip,
    terminalAddress: home.JobAddress,
    terminalCity: home.JobCity,
    terminalState: home.JobState,
    terminalZip: home.JobZipcode,
    dotNumber: COMPANY.DOTNum,
    driverLicense: driver.licence,
    requireUnassignedDriveCheckOnCertify: 1,
    numDaysPastUnidentifiedUpdate: 1,
    enterOdometerAOBRD: 0,
    hideM: 0,
  }
}

/** Two settings that the driver's profile holds, too, partly under another name. */
const choicesIn = (profile: Row = {}): Row =>
  withoutGaps({ DaysBackCertifyRequired: profile.DaysBackCertifyRequired, HideM: profile.hideM })

/**
 * Spreading a row copies its undefined values, too, and these would wipe out what an earlier layer
 * has set. With a stored profile of `{ DaysBackCertifyRequired: 8 }`, `choicesIn` gives just that
 * key: 8 replaces the 15 of `SWITCHES`, while `HideM` stays 0. Null, 0 and empty text are values
 * and pass through.
 */
const withoutGaps = (row: Row): Row =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined))

/** The request may bring the driver's own rules, profile and unlock code: they are stored first, and then sent back. */
function mobileSettings({ fields, carrier, driver, origin }: Call): Row {
  const { DOT_INSPECT_UNLOCK_CODE: unlockCode } = (fields.MOBILE_OPTIONS ?? {}) as Row
  const sent = { rules: fields.RULES, profile: fields.LTE, unlockCode }
  // A part that the request leaves out keeps its stored value. One that it brings replaces the
  // stored part as a whole: new rules aren't merged with the old rules, only with the defaults of
  // `rulesOf` when the reply is built.
  const own = { ...carrier.profiles[driver.id], ...withoutGaps(sent) }
  carrier.profiles[driver.id] = own
  // A request without an agreement time must not reset an earlier acceptance, so 0 is passed over.
  // The driver object itself is changed, and the next login sends the new time as `AGREEMENT`.
  if (numberOf(fields.AGREEMENT)) driver.agreedAt = numberOf(fields.AGREEMENT)
  return {
    ...SWITCHES,
    ...choicesIn(own.profile),
    MOBILE_SETTINGS: { ...MOBILE_SETTINGS, ...carrier.settings },
    HomeCountry: driver.country,
    Metric: driver.country,
    RuleCountry: driver.country,
    Rules: { ...rulesOf(driver), ...own.rules },
    MOBILE_OPTIONS: { DOT_INSPECT_UNLOCK_CODE: own.unlockCode ?? '4471' },
    lte: { ...profileOf(driver), ...own.profile },
    DriversLicense: driver.licence,
    OpenStreetMapPath: `${origin}/tiles/{z}/{x}/{y}.svg`,
    LTEChangesComplete: fields.LTE ? 1 : 0,
    WEB_LINKS_DEFINITION: [],
    DUAL_COMM_DEVICE_LIST: [],
    ...carrier.settings,
  }
}

export const SETTINGS_COMMANDS: Record<number, Handler> = { [GET_MOBILE_SETTINGS]: mobileSettings }
