import { build } from '../../core/build.ts'
import { buildSettings } from '../../core/buildSettings.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { instantOf } from '../../core/time/clock.ts'
import { wholeNumber } from '../../core/values.ts'
import { firstLanguage } from '../../i18n/language.ts'
import type { SqlValue } from '../../platform/storage/database.ts'
import { NOT_CHOSEN } from '../../records/app/timezoneList.ts'

export type SettingValue = string | number | boolean

type Stored = string | number
type First = Stored | (() => Stored)
type Setting = {
  /** Returns undefined for a stored value that it can't read. */
  read: (stored: Stored) => Stored | undefined
  /** The value while nothing is stored. */
  first?: First
}

type Words = Record<string, number>
/** A carrier may write a switch as a word. */
const SWITCH: Words = { true: 1, false: 0 }
const wordIn = (words: Words, value: Stored) => (Object.hasOwn(words, value) ? words[value] : undefined)

/** The value is used as it is stored, except for the `words`, which stand for a number. */
const stored = (first?: First, words: Words = {}): Setting => ({
  read: (value) => wordIn(words, value) ?? value,
  first,
})
const text = (first?: First): Setting => ({ read: String, first })
const int = (first?: First, unreadable?: number): Setting => ({
  read: (value) => wholeNumber(value) ?? wordIn(SWITCH, value) ?? unreadable,
  first,
})
const decimal = (first?: number): Setting => ({
  read: (value) => [Number.parseFloat(String(value))].find(Number.isFinite),
  first,
})
const inCanada = (canadian: number, other: number) => () => (build.canadaSpecific ? canadian : other)

/** The driver's settings. If another driver signs in, they get their first values. */
const OF_THE_DRIVER = {
  // Sign-in and clocks. `CLOCK_IN` and `CLOCK_IN_DAY`: when the clock was started, in ms; 0 while it doesn't run.
  CLOCK_IN: int(),
  CLOCK_IN_DAY: int(),
  USERID: text(),
  USER_KEY: text(),
  USER_KEY_OF: text(), // the `USERID` of the driver who got the key; an older version stored none
  PERSON_ID: int(),
  COMPANY_ID: int(),
  SCHEDULE_ID: int(),
  ROUTEDETAIL_ID: int(),
  JOB_ID: int(),
  AGREED_TO_TERMS: int(), // when he did, in ms; 0 while he hasn't
  PELLOW_DRIVER_MAP: stored(''), // what a partner's app on the phone is to know of the driver
  HAS_UNTOLD_LOGIN: int(0), // 1 while the driver's new password is in memory only, until the carrier has it
  AWAITS_OWN_SETTINGS: int(0), // 1 from the login of a new driver until the carrier has sent his rules

  // Duty status
  CURRENT_DUTY: int(0),
  CURRENT_DUTY_SINCE: int(0), // the minute of the last change; after a sign-in, until the log was read, a code of `dutySince.ts`
  CURRENT_DUTY_COUNTS_AS: int(-1), // 0 itself, 1 waiting time at a well, 2 a rest on duty; -1: the log's last row tells it
  CHOSEN_DUTY: int(0), // the duty that the driver chose last himself
  CHOSEN_DUTY_AT: int(0),
  WAITING_DUTY_CHANGES: text(''), // JSON: the driver's changes while the phone's clock is behind the log
  SENT_ELOG_BACKUP_FILE_TIME: int(0),
  SAVE_ELOGS_TO_DOWNLOADS: int(0), // the day of the last copy
  CHECKS_OF_DAY: text(''), // JSON: the last day with checks among its shipping documents, and these checks
  INSPECTED_VEHICLE: text(''), // JSON: an inspection in the log whose vehicle isn't on the route yet
  WAITING_ROUTE_TIMES: text(''), // JSON: stop times of past routes that the carrier hasn't heard
  CHANGED_BY_CARRIER: text(''), // which of truck, trailer and co-driver, until the driver has opened his manifest
  SILENCES: text(''), // JSON: times in which nobody listened, until the driver has told what he did (`silences.ts`)
  SPECIAL_MOVE_TYPE: int(0), // 1 yard move, 2 personal conveyance
  SPECIAL_MOVE_ORIGIN: int(0), // 0 the driver began it, 1 the app, as he was in a yard, 2 the driver under the carrier's own exemption
  TAKING_BREAK: int(0),
  QUICK_START_ON_DUTY: int(0), // the day's first On Duty opens the start-of-day page
  MOVE_OFF_DUTY_TO_DRIVE: int(1), // the carrier wants Off Duty to become Driving when the truck drives
  MOVE_FROM_OFF_DUTY_TO_DRIVING: int(0), // the driver wants that
  LAST_TIME_ASSET_VERIFIED: stored(0),
  LAST_NAMED_TRUCK: stored(''), // "118 SN42 1767000000000": the truck that the app put on the route itself, by which engine, and when
  REMEMBER_CO_DRIVER_SETTING: int(0),
  CO_DRIVER_DRIVES: int(0), // 1 while the carrier says that the co-driver drives
  DRIVE_IN_BOTH_LOGS: int(0), // when a drive began that the co-driver's log has, too, until this driver has told who drove
  HAS_CO_DRIVER: int(0), // 1 once the driver or his carrier has said that a co-driver drives
  HAS_RIDDEN_IN_BERTH: int(0), // 1 if the truck has moved while the driver lay in its berth, and he hasn't driven since

  // Hours-of-service rules, exemptions, certification and unidentified driving
  CYCLE: int(2, 1), // its number in `cycleList`; 0 is exempt from the rules
  RESTART_CYCLE: int(2, 0), // 0 none, 1 24 h, 2 34 h, 3 36 h, 4 72 h
  US_CYCLE_SELECTION: int(1, 1),
  CANADA_CYCLE_SELECTION: int(3, 3),
  US_RESTART_CYCLE_SELECTION: int(2, 2),
  CANADA_RESTART_CYCLE_SELECTION: int(3, 3),
  EARLIER_RULE_CHOICES: text(''), // JSON: the cycles and exceptions of the last weeks
  RULE_COUNTRY: int(inCanada(1, 0)), // 1 Canada, 0 US: the rules in force
  RULE_COUNTRY_SINCE: int(0), // when the driver chose that country, or crossed its border
  CARRIERS_RULE_COUNTRY: int(inCanada(1, 0)), // the country that the carrier named last; the driver may have crossed a border since
  HOME_COUNTRY: int(0), // 1 Canada, 0 US: where the driver is based
  COUNTRY_RULE_DEFAULT: stored('{"US":"1","Canada":"3"}'), // JSON: the cycle of a driver who has chosen none for the country
  RULES_COMPANY_SET: stored('false'), // the driver doesn't choose his rules
  OPERATING_ZONE: int(inCanada(1, 3)),
  SHORT_HAUL_EXCEPTION: int(0), // 16 hours on duty
  SHORT_HAUL_100_EXCEPTION: stored('false'),
  SHORT_HAUL_150_AG_EXCEPTION: stored(() => (build.agriculture ? 'true' : 'false')),
  OIL_WAITING_TIME_EXCEPTION: stored('false'),
  CANADIAN_OIL: int(0),
  PASSENGER_CARRYING: int(0),
  SCRA_EXEMPTION: stored(0),
  READY_MIXED_EXEMPTION: stored(0),
  AG_EXECEPTION_ALWAYS: int(0), // a day without any exempt farm is exempt as a whole
  OUTSIDE_100_NAUTICAL_TIME: int(0), // when the driver was last found beyond 100 air miles, in ms
  NEW_2020_RULES: int(() => instantOf({ year: 2020, month: 9, day: 29 })), // ms: in force since
  ALLOW_YARD: int(1),
  ALLOW_PERSONAL: int(1),
  MAX_YARD_MOVE_SPEED: int(inCanada(32, 255)), // km/h, for drivers based in Canada
  MAX_CANADIAN_PC_KM: int(75), // a day
  ALLOW_PC_TO_DRIVE: int(0), // an edit may turn personal conveyance into driving
  REQUIRE_CA_CYCLE_RESET: int(0), // the driver needs a reset of his cycle before he may choose another one
  REQUIRE_US_CYCLE_RESET: int(0),
  DAYS_CERT_REQ: int(15), // past days to certify before going on duty
  ALLOW_DRIVE_UPDATE: int(0), // drive time may be edited: an AOBRD, no ELD
  VEXA_AOBRD_DRIVE_SPEED: int(15), // mph above which such a truck moves
  ENTER_ODOMETER_AOBRD: int(0), // the driver enters the day's odometers
  HIDE_M: int(0), // no "M" beside what the driver entered
  HIDE_NON_CDL_MODE: int(0),
  FORCE_REQUIRED_FIELDS: int(1),
  SHOW_VIOLATION_ROADSIDE: stored(0),
  SHOW_VIOLATION_TABLET: stored(0),
  SHOW_DEFECT_COUNT_ROADSIDE: int(0),
  UNIDENTIFIED_MINUTES_MINIMUM: int(3),
  NUM_DAYS_PAST_UNIDENTIFIED_UPDATE: int(0),
  UPDATE_UNIDENTIFIED_FOR_DAY_NO_DRIVING: int(0),
  UPDATE_UNIDENTIFIED_FOR_CERTIFIED: int(0),
  REQUIRE_UNASSIGNED_DRIVE_CHECK_ON_CERTIFY: int(1),

  // The driver's home terminal, view of the app and addresses
  DOT_INSPECT_UNLOCK_CODE: text(''), // unlocks a phone that is locked for an officer
  SHOWN_UNLOCK_CODE: text(''), // the unlock code that the driver read when he last locked his phone
  HOME_TIMEZONE: int(NOT_CHOSEN), // a `tzSetting` of the time-zone list
  REMEMBER_TIME_ZONE_ON_LOGIN: int(0), // the `ID` of the time zone for the driver's next login; 0 asks him
  AZ_TIME_ZONE: int(0), // the home terminal keeps standard time all year
  METRIC: int(1),
  STARTING_PAGE: stored('Home'), // or "Elog"
  APP_MODE: int(3), // 1 routing, 2 map, 3 ELD
  COURIER_MODE: stored('false'),
  AGREE_PHONE_ENTRY: int(0),
  WEB_LINKS_DEFINITION: stored(''), // JSON: a form of the carrier's for the driver
  WEB_LINKS_SETTINGS: stored(''), // JSON: that form as the driver has filled it in, until the carrier has it
  SEND_EMAIL_LIST: stored(''), // joined by ";"
  LAST_ELD_EMAIL: stored(''),

  // The app reads none of these. The carrier's support finds them in the device log.
  EDIT_DRIVING_PERSONAL_CONVEYANCE: int(1),
  MAX_HOURS_CLOCKEDIN: int(), // hours; follows the short-haul exemptions at the first start
  INCLUDE_LDS_WITHIN: int(0),
} satisfies Record<string, Setting>

/** The settings of the phone, and of the truck that it is in. They stay if another driver signs in. */
const OF_THE_PHONE = {
  // Last position and last contact. Times are in ms.
  LAST_LAT: decimal(),
  LAST_LON: decimal(),
  LAST_TIMESTAMP: int(),
  LAST_ACCURACY: int(10_000), // m

  // The state of the app
  NEWEST_LOG_MINUTE: int(0), // the last minute that the log has reached; an earlier clock was set back
  LAST_TIME_IN_APP: int(0), // stamped twice a minute: the last moment the app ran for a driver
  LAST_MOTION_STATE: int(0), // 1 while the truck moves
  LAST_MOVED_AT: int(0), // when the truck was last seen to move
  APP_ABNORMALLY_EXITED: int(0), // 1 while the app runs, and after a run that didn't end properly
  ALLOW_SAFE_MODE: int(0),
  KEY_REVOKED: int(0), // 1 if the carrier has refused the driver's key, until the next sign-in
  CURRENTLY_IN_INSPECT_MODE: int(0), // not 0: locked for an officer
  OFFICERS_VIEW_ON_TRIAL: int(0), // 1 in the first minute of the officer's view; a run that follows a breakdown doesn't open it
  CARRIED_ON_STOPS: text(''), // ids of the stops that the app itself took over from the day before, joined by ","
  UNSAVED_PAGES: text(''), // what drivers have written on pages and not saved yet, as JSON
  SENT_SIGNATURES: text(''), // the carrier's ids of the last signatures on vehicle records, by the time of the signature, as JSON
  CHECK_FOR_MISSING_INFO: int(1),
  RETURN_TO_CURRENT_DAY_WAIT: int(5), // minutes without a tap; 0 never returns
  MOVE_TO_CURRENT_DAY_AT_MIDNIGHT: int(0),
  RESTART_APP_ON_EXTENDED_SLEEP: int(0),
  SHOW_NEW_TROUBLESHOOTING: int(1),
  SYNC_ON_START: stored('true'),
  CLOCK_NOTIFICATIONS: stored('true'), // the job clock's prompts vibrate and beep
  INVOICE_SYSTEM: int(), // 2 shows its button
  PRODUCT_TYPE: stored(), // "F" is a fleet account

  // Time zone, language and display
  LAST_HOME_TIMEZONE: int(NOT_CHOSEN),
  ACTUAL_TIME_ZONE_ON_LOGIN: int(0),
  CURRENT_LANGUAGE: stored(firstLanguage),
  NIGHT_START: int(0), // ms after midnight
  NIGHT_END: int(0),
  AUTO_NIGHT_DETECT: stored(0, { true: 0 }), // on is stored as 1; the word "true" has always been read as off
  KEEP_DISPLAY_ON: int(0),
  ENABLE_INSOMNIA_IOS: int(0), // an iPhone stays awake
  TEXT_TO_SPEECH: int(0),
  DISABLE_MAP_BUTTON: int(0),
  OPEN_STREET_MAP_PATH: stored('https://{s}.tile.openstreetmap.org/{z}/{x}/{y}.png'),
  SHOW_ALL_COMMENTS: int(0, 0),
  HIDE_NEW_TRAILER: int(0),
  HIDE_NEW_TRACTOR: int(0),

  // Engine device and its link
  // 0 none; over Bluetooth serial 1 an OBD-II adapter and 2 a J1939/J1708 device; 3 Wi-Fi; 4 Bluetooth LE or USB
  ENABLE_ENGINE_CONNECTION: stored(0, SWITCH),
  MODEM_NAME: stored(),
  MODEM_ADDRESS: stored(),
  MODEM_SN: stored(),
  PAIRED_BY_DRIVER: stored(), // "118 SN42": the truck, and the device that the driver has paired with it in the quick set-up
  RODE_ALONG: stored(), // "118 SN42,207 SN77": the last trucks, each with the engine device that the driver rode with there, or with the VIN that the engine told
  TRUCK_STANDS: text(''), // JSON: the odometers of each truck that a driver has had in the last two weeks, by log day
  READ_ODOMETERS: text(''), // JSON: what a driver has read from the dashboard of today's truck, and what the phone had counted then
  VIN_OF_TRUCK: text(''), // "118 1XKYDP9X1KJ253118": the route's truck, and the VIN that its engine has told
  HISTORY_FETCHED: text(''), // JSON: up to which of its records the phone has those of an IOSiX device
  LAST_MODEM_ADDRESS: stored(''), // stays when MODEM_ADDRESS is emptied
  LAST_MODEM_ADDRESS_DRIVING: stored(''),
  LAST_IOS_BLE_CONNECTED: stored(''),
  ENABLE_BLE_AUTO_CONNECT_IOS: int(0),
  OBD_PROTOCOL: stored(''),
  UNFINISHED_FLASH: text(''), // "address/firmware" of a device whose update broke off
  J1708_MESSAGE_ID: int(128), // the part of the truck whose odometer counts; 128 is the engine
  IOSIX_STAY_CONNECTED_SPEED: int(100), // mph
  USE_WIFI_DIRECT: int(0),
  DISABLE_BLE_V2: int(0),
  KEEP_V1_CONNECTED: stored(0),
  CALL_RESET_PHP: int(0), // the device may be reset through its own web page
  USE_LAST_IOSIX_BLE_RESET: int(1),
  ENABLE_WATCH_DOG: int(15), // seconds between two signs of life for the device; 0 sends none; -1 neither, but a lost link resets it
  MISSING_PACKET_MAX: int(180),
  PLUGIN_DISPLAY_TIMEOUT: int(30 * SECOND),
  PLUGIN_POWERED_DETECTION_ON: int(0),
  PLUGIN_POWERED_DETECTION_ON_FREQ: int(60), // minutes
  LAST_PLUGIN_COMMUNICATION: int(0),
  LAST_FW_VER: stored('0'),
  USE_PULSE_V1: int(0), // for devices with firmware 109
  USE_BLE_FW_UPDATE: int(0),
  ANDROID_BLE_UPDATE_PAUSE: int(1), // ms between two pieces of firmware
  IOS_BLE_UPDATE_PAUSE: int(10),
  UPDATE_FW_ANY_SPEED: int(1),
  UPDATE_FW_ANY_DUTY: int(1),
  ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: int(0),
  AUTO_ASSIGN_FOBS: int(0, 0),
  AUTO_ASSIGN_BASED_ON_VIN: int(0, 0),
  DUAL_COMM_DEVICE_LIST: stored(''), // JSON: phone models that can use the device's Wi-Fi and the internet at the same time
  CHECK_FOR_ENGINE_LINK: int(0),
  CANADA_FREQ_PLUGIN_SYNC_TEST: int(inCanada(MINUTE, HOUR)),
  ENABLE_UPDATE_ODOMETER_FROM_HISTORY: int(1),
  UPDATE_LOCATION_FROM_PERIODIC: int(1),
  ADJUST_ENGINE_ODOMETER: int(0),
  LAST_TRUCK_DISTANCE: int(0),
  RELOAD_PERIODIC_FROM_LOCAL: int(1),
  PERIODIC_REC_BATCH_SIZE: int(5000),
  ENABLE_ECU_RECORDING: int(() => build.agriculture),
  ECU_DATA_UPLOAD_FREQ: int(MINUTE), // also the number of rows that go at once

  // Motion, driving and hard braking
  FORCE_DRIVING_SPEED: int(30), // mph
  WAIT_TIME_FORCE_DRIVING: int(5 * SECOND),
  WAIT_TIME_FORCE_DRIVING2: int(20 * SECOND), // the same if 15 minutes of driving are in nobody's log: then the driver isn't asked first
  PROMPT_WHEN_DRIVING_BEGINS: int(0),
  PROMPT_WHEN_DRIVING_BEGINS_WAIT_TIME: int(30), // seconds
  PROMPT_TO_CONTINUE_DRIVING: int(0),
  USE_GPS_FOR_DRIVE: int(2), // without an engine device, the phone's speed counts: 2 always, 1 only to go on driving, 0 never
  GPS_MOTION_SAMPLE_SIZE: int(4),
  GPS_MOTION_MIN_SAMPLE_SIZE: int(3),
  GPS_MOTION_SAMPLE_AGE: int(90 * SECOND),
  GPS_MOTION_INCLUDE_GPS_SPEED: int(1),
  GPS_MOTION_MINIMUM_DISTANCE: stored(0.25), // miles
  GPS_MOTION_ACCURACY_ALLOWED: stored(40), // m
  DETECT_ACCEL_MOTION_VALUE: decimal(0.2),
  DETECT_ACCEL_MOTION_TIMEOUT: int(0), // ms; 0 leaves the accelerometer out
  ENGINE_SPEED_THRESHOLD: int(9), // mph lost in a second
  REGISTER_BEHAVIOR_CHANGES: int(0),
  REGISTER_BEHAVIOR_CHANGES_ACCEL: int(0),
  REGISTER_BEHAVIOR_CHANGES_V2: int(0),
  REGISTER_BEHAVIOR_CHANGES_V2_OVERRIDE: int(1),
  Z_MOTION_THRESHHOLD: stored(1),
  X_MOTION_THRESHHOLD: stored(1.5),
  MAX_G_FORCE: stored(7),
  SAMPLE_ACCELEROMETER: stored(600), // ms
  USE_AGGRESSIVE_POINTS: int(1),

  // Position service, track and location texts
  RUN_BACKGROUND_MODE: int(1),
  BACKGROUND_SILENT_TRUE: int(1),
  STOP_ON_TERMINATE_GPS: int(0),
  RAPID_GPS_FREQUENCY: int(DAY_UNIX), // ms between two pings of a truck at work
  STOP_RAPID_GPS_WAIT_TIME: int(2 * MINUTE),
  GET_GPSPTS_REVERSE_ORDER: int(0),
  GPS_LOAD_REC_BATCH_SIZE: int(3000),
  MINUTES_BETWEEN_GPS_LOAD: stored(240),
  MINUTES_BETWEEN_GPS_CALC: int(2),
  USE_CITY_CACHE: int(0),
  USE_GOOGLE_FOR_LOCATION: int(0),
  PENDING_CLOUD_DISTANCE: int(10), // miles
  DISABLE_BAD_LOCATION_CHECK: int(0),
  LAST_GPS_ODOMETER_RESET: int(0),

  // Server, uploads, files and mail
  LEFT_BY_OTHERS: text(''), // JSON: what earlier drivers have left here for their next sign-in, by person id
  BACKGROUND_UPLOAD: int(30 * MINUTE),
  DRIVERS_WITH_LOG_IN_DOUBT: text(''), // person ids of drivers who may have told more of their log on another phone, joined by ";"
  LOGIN_UNFINISHED: int(0),
  OWN_DEVICE_IDS: text(''), // the phone's ids with which drivers have signed in here; a browser may lose its id and get another
  LAST_SERVER_UPLOAD: int(() => Date.now()),
  SERVER_STATUS_CHECK: int(inCanada(DAY_UNIX, 180 * DAY_UNIX)),
  ROW_DELETIONS_DONE: text(''), // ids of the support's messages, joined by ","
  RECORDS_AGED_UNTIL: int(0), // the time, in ms, by which the age of records and backups is judged; it follows a leaping clock slowly
  LOG_BACKUPS_TODAY: text(''), // the name of the last backup that was written from this database
  USE_NEW_ANDROID_PATH: int(0),
  JITSI_SERVER: stored(''),
  USER_EMAIL: stored(''),

  // Vehicle, inspections, route and dash camera
  TRUCK_HAS_TRAILER: int(1),
  CLEAR_TRAILER: stored(0),
  MY_VIN_LIST: stored(''), // joined by ";"
  LAST_TRUCK_LICENSE: stored(''),
  CURR_DISTANCE: int(0),
  CURR_MILEAGE: int(0),
  CONFIRM_TRUCK_CHANGE: int(0),
  VERIFY_SELECTED_ASSET: stored(0),
  HIDE_ODOMETER_ON_TRAILER_DVIR: int(0),
  ASK_DASHBOARD_IN_DVIR: int(1),
  REQUIRE_DVIR_SIGNATURE: int(0),
  REQUIRED_PICS_FOR_TRACTOR: int(),
  AUTOMATIC_TRAILER_MILEAGE: int(0),
  CLEAR_MANIFEST_ON_ENTER_START_DAY: int(0),
  ENABLE_DASH_CAM: stored(0),
  RECORDING_VOLUME: stored(0),
  RECORDING_HOURS_TO_KEEP: stored(20),

  // Passwords, codes and tokens. A build brings their first values along.
  DEFAULT_UNLOCK_CODE: text(buildSettings.secrets.DEFAULT_UNLOCK_CODE),
  UPLOAD_HEADER_TOKEN: text(buildSettings.secrets.UPLOAD_HEADER_TOKEN),
  IOSIX_WIFI_PASSWORD: text(buildSettings.secrets.IOSIX_WIFI_PASSWORD),
  FIRMWARE_FORM_KEY: text(buildSettings.secrets.FIRMWARE_FORM_KEY),
  RUN_COMMAND_PASSWORD: text(buildSettings.secrets.RUN_COMMAND_PASSWORD),
  DOSER_PASSWORD: text(buildSettings.secrets.DOSER_PASSWORD),
  DOSER_ADMIN_PASSWORD: text(buildSettings.secrets.DOSER_ADMIN_PASSWORD),
  MAP_API_KEY: text(buildSettings.secrets.MAP_API_KEY),

  // The app reads none of these. The carrier's support finds them in the device log.
  LAST_SYNC: int(),
  AUTOMATIC_ELOG: stored('true'),
  ELD_UPDATE_FREQ: int(1),
  ELD_TOUR_ON_START: stored('true'),
  CONFIRM_PICS: stored('true'),
  LOCATION_DECLARATION: int(),
  GET_ECU_DATA: int(1),
  ODOMETER_TREND_COUNT: int(-1),
  SSL_FOR_GET_JOBS: int(0),
  MINUTES_BETWEEN_HIGH_SPEED_GPS_PTS: int(2),
  HIGH_SPEED_GPS_THRESHOLD: int(85),
  DISTANCE_FROM_LOCATION_FOR_SKIP: int(20), // miles
} satisfies Record<string, Setting>

/**
 * Every setting: how its stored value is read, and its first value. A switch is 1 or 0, some are "true" or "false". Secrets, which
 * `isSecret` knows by their names, lie in the phone's secret store, all others in the table `settings`.
 */
export const SETTINGS = { ...OF_THE_DRIVER, ...OF_THE_PHONE }

export type SettingKey = keyof typeof SETTINGS

export const DRIVERS_KEYS = Object.keys(OF_THE_DRIVER) as SettingKey[]

const settingOf = (key: SettingKey): Setting => SETTINGS[key]

export function firstValue(key: SettingKey): Stored | undefined {
  const { first } = settingOf(key)
  return typeof first === 'function' ? first() : first
}

/** Earlier builds wrote a missing value as a word, to the table and to the server. */
const NOTHING: unknown[] = [undefined, null, Number.NaN, 'undefined', 'NaN']

export const isNothing = (value: unknown) => NOTHING.includes(value)

export const readStored = (key: SettingKey, value: SqlValue): Stored | undefined =>
  isNothing(value) ? undefined : settingOf(key).read(value as Stored)
