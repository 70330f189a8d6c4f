// Which setting each field of the server's reply sets. `settingsReply.ts` reads them.
import type { SettingKey } from '../../config/store/settingKeys.ts'

/**
 * The left side is the field's name in the reply, the right side the setting's name. With
 * `satisfies`, a misspelt setting doesn't compile, while each table keeps its exact keys for
 * whoever reads it. The left side can be any text, so a misspelt field goes unnoticed: it is
 * simply never found in a reply, and its setting never changes.
 */
type Fields = Record<string, SettingKey>

/**
 * The names on the left must stay exactly as the server spells them, even where they differ from
 * the setting, as `MaxCandadianPCKm` does from `MAX_CANADIAN_PC_KM`. Close names are separate
 * settings: `MoveOffDutyToDrive` and `DetectDrivingWhileOffDuty` don't set the same one. Some
 * entries do more than get stored. In `applySettings.ts`, `ECU_DATA_UPLOAD_FREQ` makes the news
 * say `engineSamples`, `KEEP_DISPLAY_ON` and `RUN_BACKGROUND_MODE` take effect at once, with any
 * number but 0 as on, and `BACKGROUND_SILENT_TRUE` is dropped on platforms other than Android.
 */
export const WHOLE_NUMBERS = {
  AppMode: 'APP_MODE',
  Metric: 'METRIC',
  IoSixStayConnectedLimit: 'IOSIX_STAY_CONNECTED_SPEED',
  j1708MessageID: 'J1708_MESSAGE_ID',
  EnableDashCam: 'ENABLE_DASH_CAM',
  IncludeLDSWithin: 'INCLUDE_LDS_WITHIN',
  DaysBackCertifyRequired: 'DAYS_CERT_REQ',
  ELDUpdateFrequency: 'ELD_UPDATE_FREQ',
  PendingEngineConnection: 'ENABLE_ENGINE_CONNECTION',
  HomeCountry: 'HOME_COUNTRY',
  AdjustEngineOdometer: 'ADJUST_ENGINE_ODOMETER',
  ConfirmTruckChange: 'CONFIRM_TRUCK_CHANGE',
  MoveOffDutyToDrive: 'MOVE_OFF_DUTY_TO_DRIVE',
  HideOdometerOnTrailerDVIR: 'HIDE_ODOMETER_ON_TRAILER_DVIR',
  UseCityCache: 'USE_CITY_CACHE',
  AllowSafeMode: 'ALLOW_SAFE_MODE',
  PendingCloudDistance: 'PENDING_CLOUD_DISTANCE',
  DisableBadLocationCheck: 'DISABLE_BAD_LOCATION_CHECK',
  PromptWhenDrivingBeginsWaitTime: 'PROMPT_WHEN_DRIVING_BEGINS_WAIT_TIME',
  ForceDrivingSpeed: 'FORCE_DRIVING_SPEED',
  WaitTimeForceDriving: 'WAIT_TIME_FORCE_DRIVING',
  WaitTimeForceDriving2: 'WAIT_TIME_FORCE_DRIVING2',
  PeriodicRecBatchSize: 'PERIODIC_REC_BATCH_SIZE',
  ReloadPeriodicFromLocal: 'RELOAD_PERIODIC_FROM_LOCAL',
  GPSLoadRecBatchSize: 'GPS_LOAD_REC_BATCH_SIZE',
  SSLForGetJobs: 'SSL_FOR_GET_JOBS',
  UseGPSForDrive: 'USE_GPS_FOR_DRIVE',
  VexaAobrdDriveSpeed: 'VEXA_AOBRD_DRIVE_SPEED',
  GpsMotionSampleSize: 'GPS_MOTION_SAMPLE_SIZE',
  GpsMotionMinSampleSize: 'GPS_MOTION_MIN_SAMPLE_SIZE',
  GpsMotionSampleAge: 'GPS_MOTION_SAMPLE_AGE',
  GpsMotionIncludeGpsSpeed: 'GPS_MOTION_INCLUDE_GPS_SPEED',
  HideNonCDLMode: 'HIDE_NON_CDL_MODE',
  DetectAccelMotionTimeout: 'DETECT_ACCEL_MOTION_TIMEOUT',
  RegisterBehaviorChanges: 'REGISTER_BEHAVIOR_CHANGES',
  RegisterBehaviorChangesAccel: 'REGISTER_BEHAVIOR_CHANGES_ACCEL',
  RegisterBehaviorChangesV2: 'REGISTER_BEHAVIOR_CHANGES_V2',
  RegisterBehaviorChangesV2Override: 'REGISTER_BEHAVIOR_CHANGES_V2_OVERRIDE',
  DetectDrivingWhileOffDuty: 'MOVE_FROM_OFF_DUTY_TO_DRIVING',
  KeepDisplayOn: 'KEEP_DISPLAY_ON',
  MinutesBetweenGpsCalc: 'MINUTES_BETWEEN_GPS_CALC',
  MinutesBetweenHighSpeedGpsPts: 'MINUTES_BETWEEN_HIGH_SPEED_GPS_PTS',
  HighSpeedGpsThreshold: 'HIGH_SPEED_GPS_THRESHOLD',
  DistanceFromLocationForSkip: 'DISTANCE_FROM_LOCATION_FOR_SKIP',
  MissingPacketMax: 'MISSING_PACKET_MAX',
  EnableWatchDog: 'ENABLE_WATCH_DOG',
  StopOnTerminate: 'STOP_ON_TERMINATE_GPS',
  DisableBLEV2: 'DISABLE_BLE_V2',
  EnableUpdateOdometerFromHistory: 'ENABLE_UPDATE_ODOMETER_FROM_HISTORY',
  CallResetPHP: 'CALL_RESET_PHP',
  CheckForMissingInfo: 'CHECK_FOR_MISSING_INFO',
  UseGoogleForLocation: 'USE_GOOGLE_FOR_LOCATION',
  ForceRequiredFields: 'FORCE_REQUIRED_FIELDS',
  HideNewTrailer: 'HIDE_NEW_TRAILER',
  HideNewTractor: 'HIDE_NEW_TRACTOR',
  AutoAssignFobs: 'AUTO_ASSIGN_FOBS',
  AutoAssignBasedOnVin: 'AUTO_ASSIGN_BASED_ON_VIN',
  UseAggressivePoints: 'USE_AGGRESSIVE_POINTS',
  EcuDataUploadFreq: 'ECU_DATA_UPLOAD_FREQ',
  AndroidBLEUpdate: 'ANDROID_BLE_UPDATE_PAUSE',
  IosBLEUpdate: 'IOS_BLE_UPDATE_PAUSE',
  UseBLEFWUpdate: 'USE_BLE_FW_UPDATE',
  PluginDisplayTimeout: 'PLUGIN_DISPLAY_TIMEOUT',
  RequireDVIRSignature: 'REQUIRE_DVIR_SIGNATURE',
  GetGPSPtsReverseOrder: 'GET_GPSPTS_REVERSE_ORDER',
  EnableEcuRecording: 'ENABLE_ECU_RECORDING',
  UpdateFwAnySpeed: 'UPDATE_FW_ANY_SPEED',
  UpdateFwAnyDuty: 'UPDATE_FW_ANY_DUTY',
  RequireUSCycleReset: 'REQUIRE_US_CYCLE_RESET',
  RequireCACycleReset: 'REQUIRE_CA_CYCLE_RESET',
  MaxCandadianPCKm: 'MAX_CANADIAN_PC_KM',
  MaxYardMoveSpeed: 'MAX_YARD_MOVE_SPEED',
  CanadaFreqPluginSyncTest: 'CANADA_FREQ_PLUGIN_SYNC_TEST',
  CheckForEngineLink: 'CHECK_FOR_ENGINE_LINK',
  ServerStatusCheck: 'SERVER_STATUS_CHECK',
  RestartAppOnExtendedSleep: 'RESTART_APP_ON_EXTENDED_SLEEP',
  UpdateLocationFromPeriodic: 'UPDATE_LOCATION_FROM_PERIODIC',
  EnableInsomniaIos: 'ENABLE_INSOMNIA_IOS',
  EnableBLEAutoConnectIos: 'ENABLE_BLE_AUTO_CONNECT_IOS',
  EnableUseLastIosixBLEReset: 'USE_LAST_IOSIX_BLE_RESET',
  PluginPoweredDetectionOn: 'PLUGIN_POWERED_DETECTION_ON',
  PluginPoweredDetectionOnFreq: 'PLUGIN_POWERED_DETECTION_ON_FREQ',
  UsePulseV1: 'USE_PULSE_V1',
  UNIDENTIFIED_MINUTES_MINIMUM: 'UNIDENTIFIED_MINUTES_MINIMUM',
  RUN_BACKGROUND_MODE: 'RUN_BACKGROUND_MODE',
  AllowDriveUpdate: 'ALLOW_DRIVE_UPDATE',
  DisableMapButton: 'DISABLE_MAP_BUTTON',
  UseWiFiDirect: 'USE_WIFI_DIRECT',
  BackgroundSilentTrue: 'BACKGROUND_SILENT_TRUE',
} satisfies Fields

/**
 * Numbers whose fraction counts. In `WHOLE_NUMBERS` a value such as 2.5 would lose it. Upper and
 * lower case matter in the names: `MinutesBetweenGPSLoad` belongs here, while
 * `MinutesBetweenGpsCalc` is a whole number.
 */
export const DECIMALS = {
  MinutesBetweenGPSLoad: 'MINUTES_BETWEEN_GPS_LOAD',
  GpsMotionMinimumDistance: 'GPS_MOTION_MINIMUM_DISTANCE',
  GpsMotionAccuracyAllowed: 'GPS_MOTION_ACCURACY_ALLOWED',
  DetectAccelMotionValue: 'DETECT_ACCEL_MOTION_VALUE',
} satisfies Fields

/**
 * Settings that are either on or off. Flags that are sent as numbers, such as `KeepDisplayOn`,
 * stay in `WHOLE_NUMBERS`, because `applySettings.ts` compares them with 0. A field that moves
 * from one table to the other is read in another way, so its users have to change with it.
 */
export const SWITCHES = {
  CourierMode: 'COURIER_MODE',
  ClearTrailer: 'CLEAR_TRAILER',
  TextToSpeech: 'TEXT_TO_SPEECH',
  ShowViolationRoadside: 'SHOW_VIOLATION_ROADSIDE',
  ShowViolationTablet: 'SHOW_VIOLATION_TABLET',
  VerifySelectedAsset: 'VERIFY_SELECTED_ASSET',
  AllowConnectToPluginsNotPairedToAsset: 'ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET',
} satisfies Fields

/**
 * Settings whose value stays a text instead of becoming a number or a switch.
 */
export const TEXTS = {
  OpenStreetMapPath: 'OPEN_STREET_MAP_PATH',
  JitsiServer: 'JITSI_SERVER',
} satisfies Fields

/** Whole numbers that are read only from the reply at the start of the app. Those in `ON_REFRESH` are read only from later replies. */
export const AT_START = {
  HideM: 'HIDE_M',
  ShowDefectCountRoadSide: 'SHOW_DEFECT_COUNT_ROADSIDE',
  EditDrivingPersonalConveyance: 'EDIT_DRIVING_PERSONAL_CONVEYANCE',
} satisfies Fields

/**
 * A value in the reply at the start has no effect, so the stored one counts until the first later
 * reply. `applyHeld` also runs as a 'refresh', but it hands over no settings, so these keep their
 * stored values when the server can't be reached.
 */
export const ON_REFRESH = {
  QuickStartOnDuty: 'QUICK_START_ON_DUTY',
  OdometerTrendCount: 'ODOMETER_TREND_COUNT',
} satisfies Fields

/** Whole numbers for which 0 changes nothing. */
export const UNLESS_ZERO = {
  RapidGPSFrequency: 'RAPID_GPS_FREQUENCY',
  StopRapidGPSWaitTime: 'STOP_RAPID_GPS_WAIT_TIME',
} satisfies Fields

/** Fields of the driver's profile, which is a part of the reply. An empty text counts as 0. */
export const IN_PROFILE = {
  numDaysPastUnidentifiedUpdate: 'NUM_DAYS_PAST_UNIDENTIFIED_UPDATE',
  updateUnidentifiedForDayNoDriving: 'UPDATE_UNIDENTIFIED_FOR_DAY_NO_DRIVING',
  updateUnidentifiedForCertified: 'UPDATE_UNIDENTIFIED_FOR_CERTIFIED',
} satisfies Fields

/** The hours-of-service rules. The driver may choose them himself, unless the carrier has set them. */
export const RULE_NUMBERS = {
  Cycle: 'CYCLE',
  RestartCycle: 'RESTART_CYCLE',
  Country: 'RULE_COUNTRY',
} satisfies Fields

/**
 * These belong to the same rules as `RULE_NUMBERS`, but `rulesBehindBorder` in `applySettings.ts`
 * replaces only the country, the cycle and the restart cycle. A switch from the carrier is
 * therefore not held back there for a driver who has crossed the border: if the carrier still
 * names country 0 while he is in 1, its `AllowYard` goes on to be settled like any other setting.
 * `PASSENGER_CARRYING` is also copied into the driver's profile once it is stored.
 */
export const RULE_SWITCHES = {
  ShortHaulException: 'SHORT_HAUL_EXCEPTION',
  ShortHaul100Exception: 'SHORT_HAUL_100_EXCEPTION',
  ShortHaul150AgException: 'SHORT_HAUL_150_AG_EXCEPTION',
  ScraExemption: 'SCRA_EXEMPTION',
  ReadyMixedExemption: 'READY_MIXED_EXEMPTION',
  AllowYard: 'ALLOW_YARD',
  AllowPersonal: 'ALLOW_PERSONAL',
  CanadianOil: 'CANADIAN_OIL',
  PassengerCarrying: 'PASSENGER_CARRYING',
  OilWaitingTimeException: 'OIL_WAITING_TIME_EXCEPTION',
} satisfies Fields
