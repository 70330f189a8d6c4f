/*
 * Holds the table of settings: how each stored value is read, what counts for someone who has no
 * value yet, and whether the setting is a secret. Small builders such as `int` and `stored` make
 * the entries, so one call gives both the way of reading and the first value. The type
 * `SettingKey` comes from the table's own keys. Readers such as `configNumber` fall back to
 * `firstValue` when memory holds nothing that they can use. A first value that depends on the
 * build or the clock is a function, and runs only when somebody asks for it.
 */
import { build } from '../core/build.ts'
import { instantOf } from '../core/clock.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../core/units.ts'
import { wholeNumber } from '../core/values.ts'
import type { SqlValue } from '../platform/database.ts'

/**
 * Null is no setting value: a setting without one is undefined. In the table `true` becomes the
 * text 'true', since rows are written with `String(value)`.
 */
export type SettingValue = string | number | boolean

/**
 * A function is for what must be looked up at the time of asking, such as the clock. No
 * `SettingValue` is itself a function, so `typeof` is enough to tell the two apart.
 */
type First = SettingValue | (() => SettingValue)
/**
 * `first` doesn't pass through `read`, so it goes out with the type it has here.
 * `ENABLE_ECU_RECORDING` is read as a whole number, yet its first value is a boolean, which
 * `configNumber` turns into 1 or 0.
 */
type Setting = {
  /** Undefined where the stored value says nothing. */
  read: (stored: SqlValue) => SettingValue | undefined
  /** For who has no value yet. */
  first?: First
  /** Lives in the phone's secret store, and in no table, file or log. */
  secret?: true
}

/**
 * Keeps the type that the database gives. Only null becomes undefined; 0 and an empty text are
 * values and stay, which `||` would lose.
 */
const stored = (first?: First): Setting => ({ read: (value) => value ?? undefined, first })
/**
 * Makes a text of whatever is stored. Null needs its own case, because `String(null)` would give
 * the text 'null', which looks like a value.
 */
const text = (first?: First): Setting => ({
  read: (value) => (value === null ? undefined : String(value)),
  first,
})
/**
 * `first` counts where there is no value yet, `unreadable` where `wholeNumber` finds none in what
 * is stored. `CYCLE` is `int(2, 1)`: 2 for a driver without a value, 1 for one whose stored value
 * can't be read. Without `unreadable`, such a value reads as undefined.
 */
const int = (first?: First, unreadable?: number): Setting => ({
  // `??` lets a stored 0 stay 0. With `||`, a 0 in `CYCLE` would turn into 1.
  read: (value) => wholeNumber(value) ?? unreadable,
  first,
})
/**
 * Keeps the fraction. `parseFloat` takes the number at the start and drops what follows, so '0.2'
 * and '0.2 g' both give 0.2. Null becomes the text 'null', then `NaN`, and so undefined.
 */
const decimal = (first?: First): Setting => ({
  read: (value) =>
    Number.isNaN(Number.parseFloat(String(value))) ? undefined : Number.parseFloat(String(value)),
  first,
})
/**
 * Reads as `text` does, so a code such as '0042' keeps its zeros, and adds the mark that
 * `isSecret` looks for. The first value can only be a fixed text here, not a function.
 */
const secret = (first?: string): Setting => ({ ...text(first), secret: true })
/**
 * Returns a function, so the build is looked at when the first value is asked for, not when the
 * table is made. `inCanada(32, 255)` gives 32 in a Canadian build and 255 in another.
 */
const inCanada = (canadian: number, other: number) => () => (build.canadaSpecific ? canadian : other)

/**
 * `satisfies` checks the entries but keeps their exact keys. Annotated as `Record<string,
 * Setting>`, the table would make `SettingKey` accept any text, and a misspelt key would compile.
 * A key is also the `cfgid` of its row, so a renamed setting no longer matches the row that a
 * phone already has. A new first value changes nothing for a driver whose own value can be read.
 */
export const SETTINGS = {
  // Sign-in, job clock and last position
  CLOCK_IN: stored(),
  CLOCK_IN_DAY: stored(),
  USERID: stored(),
  USER_KEY: secret(),
  PERSON_ID: stored(),
  COMPANY_ID: stored(),
  LAST_LAT: stored(),
  LAST_LON: stored(),
  LAST_TIMESTAMP: stored(),
  LAST_SYNC: stored(),
  SCHEDULE_ID: stored(),
  ROUTEDETAIL_ID: stored(),
  JOB_ID: stored(),

  // Duty status, start-up and app state.
  CURRENT_DUTY: int(0),
  SPECIAL_MOVE_TYPE: int(0),
  TAKING_BREAK: int(0),
  LAST_TIME_IN_APP: int(0),
  LAST_MOTION_STATE: int(0),
  APP_ABNORMALLY_EXITED: int(0),
  ALLOW_SAFE_MODE: int(0),
  CURRENTLY_IN_INSPECT_MODE: int(0),
  DOT_INSPECT_UNLOCK_CODE: secret(''),
  QUICK_START_ON_DUTY: int(0),
  STARTING_PAGE: stored('Home'),
  CHECK_FOR_MISSING_INFO: int(1),
  APP_MODE: int(3),
  COURIER_MODE: stored('false'),
  AUTOMATIC_ELOG: stored('true'),
  ELD_UPDATE_FREQ: int(1),
  RETURN_TO_CURRENT_DAY_WAIT: int(5),
  MOVE_TO_CURRENT_DAY_AT_MIDNIGHT: int(0),
  RESTART_APP_ON_EXTENDED_SLEEP: int(0),
  SHOW_NEW_TROUBLESHOOTING: int(1),
  HELP_STATUS: stored(''),
  ELD_TOUR_ON_START: stored('true'),
  SYNC_ON_START: stored('true'),
  CONFIRM_PICS: stored('true'),
  CLOCK_NOTIFICATIONS: stored('true'),
  INVOICE_SYSTEM: int(),
  AGREE_PHONE_ENTRY: int(0),
  LOCATION_DECLARATION: int(),
  GET_ECU_DATA: int(1),

  // Hours-of-service rules, exemptions, certification and unidentified driving.
  CYCLE: int(2, 1),
  RESTART_CYCLE: int(2, 0),
  US_CYCLE_SELECTION: int(1, 1),
  CANADA_CYCLE_SELECTION: int(3, 3),
  US_RESTART_CYCLE_SELECTION: int(2, 2),
  CANADA_RESTART_CYCLE_SELECTION: int(3, 3),
  RULE_COUNTRY: int(inCanada(1, 0)),
  HOME_COUNTRY: int(0),
  COUNTRY_RULE_DEFAULT: stored('{"US":"1","Canada":"3"}'),
  RULES_COMPANY_SET: stored('false'),
  OPERATING_ZONE: int(inCanada(1, 3)),
  SHORT_HAUL_EXCEPTION: int(0),
  SHORT_HAUL_100_EXCEPTION: stored('false'),
  SHORT_HAUL_150_AG_EXCEPTION: stored(() => (build.agriculture ? 'true' : 'false')),
  OIL_WAITING_TIME_EXCEPTION: stored('false'),
  CANADIAN_OIL: int(0),
  PASSENGER_CARRYING: int(0),
  SCRA_EXEMPTION: stored(0),
  READY_MIXED_EXEMPTION: stored(0),
  AG_EXECEPTION_ALWAYS: int(0),
  OUTSIDE_100_NAUTICAL_TIME: int(0),
  NEW_2020_RULES: int(() => instantOf({ year: 2020, month: 9, day: 29 })),
  ALLOW_YARD: int(1),
  ALLOW_PERSONAL: int(1),
  MAX_YARD_MOVE_SPEED: int(inCanada(32, 255)),
  MAX_CANADIAN_PC_KM: int(75),
  ALLOW_PC_TO_DRIVE: int(0),
  EDIT_DRIVING_PERSONAL_CONVEYANCE: int(1),
  REQUIRE_CA_CYCLE_RESET: int(0),
  REQUIRE_US_CYCLE_RESET: int(0),
  DAYS_CERT_REQ: int(15),
  ALLOW_DRIVE_UPDATE: int(0),
  VEXA_AOBRD_DRIVE_SPEED: int(15),
  ENTER_ODOMETER_AOBRD: int(0),
  HIDE_M: int(0),
  HIDE_NON_CDL_MODE: int(0),
  FORCE_REQUIRED_FIELDS: int(1),
  SHOW_VIOLATION_ROADSIDE: stored(0),
  SHOW_VIOLATION_TABLET: stored(0),
  SHOW_DEFECT_COUNT_ROADSIDE: int(0),
  MAX_HOURS_CLOCKEDIN: int(),
  UNIDENTIFIED_MINUTES_MINIMUM: int(3),
  NUM_DAYS_PAST_UNIDENTIFIED_UPDATE: int(0),
  UPDATE_UNIDENTIFIED_FOR_DAY_NO_DRIVING: int(0),
  UPDATE_UNIDENTIFIED_FOR_CERTIFIED: int(0),
  REQUIRE_UNASSIGNED_DRIVE_CHECK_ON_CERTIFY: int(1),
  INCLUDE_LDS_WITHIN: int(0),

  // Time zone, language and display.
  HOME_TIMEZONE: int(9999),
  LAST_HOME_TIMEZONE: int(9999),
  AZ_TIME_ZONE: int(0),
  REMEMBER_TIME_ZONE_ON_LOGIN: int(0),
  ACTUAL_TIME_ZONE_ON_LOGIN: int(0),
  CURRENT_LANGUAGE: stored('English'),
  METRIC: int(1),
  NIGHT_START: int(0),
  NIGHT_END: int(0),
  AUTO_NIGHT_DETECT: stored(0),
  KEEP_DISPLAY_ON: int(0),
  ENABLE_INSOMNIA_IOS: int(0),
  TEXT_TO_SPEECH: int(0),
  DISABLE_MAP_BUTTON: int(0),
  OPEN_STREET_MAP_PATH: stored('https://{s}.tile.openstreetmap.org/{z}/{x}/{y}.png'),
  WEB_LINKS_DEFINITION: stored(''),
  WEB_LINKS_SETTINGS: stored(''),
  SHOW_ALL_COMMENTS: int(0, 0),
  HIDE_NEW_TRAILER: int(0),
  HIDE_NEW_TRACTOR: int(0),

  // Engine device and engine link.
  ENABLE_ENGINE_CONNECTION: stored(0),
  MODEM_NAME: stored(),
  MODEM_ADDRESS: stored(),
  MODEM_SN: stored(),
  LAST_MODEM_ADDRESS: stored(''),
  LAST_MODEM_ADDRESS_DRIVING: stored(''),
  LAST_IOS_BLE_CONNECTED: stored(''),
  ENABLE_BLE_AUTO_CONNECT_IOS: int(0),
  OBD_PROTOCOL: stored(''),
  J1708_MESSAGE_ID: int(128),
  IOSIX_STAY_CONNECTED_SPEED: int(100),
  USE_WIFI_DIRECT: int(0),
  DISABLE_BLE_V2: int(0),
  KEEP_V1_CONNECTED: stored(0),
  CALL_RESET_PHP: int(0),
  USE_LAST_IOSIX_BLE_RESET: int(1),
  ENABLE_WATCH_DOG: int(15),
  MISSING_PACKET_MAX: int(180),
  PLUGIN_DISPLAY_TIMEOUT: int(30000),
  PLUGIN_POWERED_DETECTION_ON: int(0),
  PLUGIN_POWERED_DETECTION_ON_FREQ: int(60),
  LAST_PLUGIN_COMMUNICATION: int(0),
  LAST_FW_VER: stored('0'),
  USE_PULSE_V1: int(0),
  USE_BLE_FW_UPDATE: int(0),
  ANDROID_BLE_UPDATE_PAUSE: int(1),
  IOS_BLE_UPDATE_PAUSE: int(10),
  UPDATE_FW_ANY_SPEED: int(1),
  UPDATE_FW_ANY_DUTY: int(1),
  ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: int(0),
  AUTO_ASSIGN_FOBS: int(0, 0),
  AUTO_ASSIGN_BASED_ON_VIN: int(0, 0),
  DUAL_COMM_DEVICE_LIST: stored(''),
  CHECK_FOR_ENGINE_LINK: int(0),
  CANADA_FREQ_PLUGIN_SYNC_TEST: int(inCanada(MINUTE, HOUR)),
  ENABLE_UPDATE_ODOMETER_FROM_HISTORY: int(1),
  UPDATE_LOCATION_FROM_PERIODIC: int(1),
  ADJUST_ENGINE_ODOMETER: int(0),
  LAST_TRUCK_DISTANCE: int(0),
  ODOMETER_TREND_COUNT: int(-1),
  RELOAD_PERIODIC_FROM_LOCAL: int(1),
  PERIODIC_REC_BATCH_SIZE: int(5000),
  ENABLE_ECU_RECORDING: int(() => build.agriculture),
  ECU_DATA_UPLOAD_FREQ: int(60000),

  // Motion detection, driving prompts and hard braking.
  MOVE_OFF_DUTY_TO_DRIVE: int(1),
  MOVE_FROM_OFF_DUTY_TO_DRIVING: int(0),
  FORCE_DRIVING_SPEED: int(30),
  WAIT_TIME_FORCE_DRIVING: int(5000),
  WAIT_TIME_FORCE_DRIVING2: int(20000),
  PROMPT_WHEN_DRIVING_BEGINS: int(0),
  PROMPT_WHEN_DRIVING_BEGINS_WAIT_TIME: int(30),
  PROMPT_TO_CONTINUE_DRIVING: int(0),
  USE_GPS_FOR_DRIVE: int(2),
  GPS_MOTION_SAMPLE_SIZE: int(4),
  GPS_MOTION_MIN_SAMPLE_SIZE: int(3),
  GPS_MOTION_SAMPLE_AGE: int(90000),
  GPS_MOTION_INCLUDE_GPS_SPEED: int(1),
  GPS_MOTION_MINIMUM_DISTANCE: stored(0.25),
  GPS_MOTION_ACCURACY_ALLOWED: stored(40),
  DETECT_ACCEL_MOTION_VALUE: decimal(0.2),
  DETECT_ACCEL_MOTION_TIMEOUT: int(0),
  ENGINE_SPEED_THRESHOLD: int(9),
  REGISTER_BEHAVIOR_CHANGES: int(0),
  REGISTER_BEHAVIOR_CHANGES_ACCEL: int(0),
  REGISTER_BEHAVIOR_CHANGES_V2: int(0),
  REGISTER_BEHAVIOR_CHANGES_V2_OVERRIDE: int(1),
  Z_MOTION_THRESHHOLD: stored(1),
  X_MOTION_THRESHHOLD: stored(1.5),
  MAX_G_FORCE: stored(7),
  SAMPLE_ACCELEROMETER: stored(600),
  USE_AGGRESSIVE_POINTS: int(1),

  // Position service, position track and location text.
  RUN_BACKGROUND_MODE: int(1),
  BACKGROUND_SILENT_TRUE: int(1),
  STOP_ON_TERMINATE_GPS: int(0),
  RAPID_GPS_FREQUENCY: int(DAY_UNIX),
  STOP_RAPID_GPS_WAIT_TIME: int(120000),
  GET_GPSPTS_REVERSE_ORDER: int(0),
  GPS_LOAD_REC_BATCH_SIZE: int(3000),
  MINUTES_BETWEEN_GPS_LOAD: stored(240),
  MINUTES_BETWEEN_GPS_CALC: int(2),
  MINUTES_BETWEEN_HIGH_SPEED_GPS_PTS: int(2),
  HIGH_SPEED_GPS_THRESHOLD: int(85),
  DISTANCE_FROM_LOCATION_FOR_SKIP: int(20),
  USE_CITY_CACHE: int(0),
  USE_GOOGLE_FOR_LOCATION: int(0),
  PENDING_CLOUD_DISTANCE: int(10),
  DISABLE_BAD_LOCATION_CHECK: int(0),
  LAST_GPS_ODOMETER_RESET: int(0),

  // Uploads, server, files and e-mail.
  BACKGROUND_UPLOAD: int(1800000),
  LAST_SERVER_UPLOAD: int(() => Date.now()),
  SERVER_STATUS_CHECK: int(inCanada(DAY_UNIX, 180 * DAY_UNIX)),
  SSL_FOR_GET_JOBS: int(0),
  SENT_ELOG_BACKUP_FILE_TIME: int(0),
  SAVE_ELOGS_TO_DOWNLOADS: int(0),
  USE_NEW_ANDROID_PATH: int(0),
  JITSI_SERVER: stored(''),
  USER_EMAIL: stored(''),
  SEND_EMAIL_LIST: stored(''),
  LAST_ELD_EMAIL: stored(''),
  PELLOW_DRIVER_MAP: stored(''),

  // Vehicle, inspections, route and dash camera.
  TRUCK_HAS_TRAILER: int(1),
  CLEAR_TRAILER: stored(0),
  MY_VIN_LIST: stored(''),
  LAST_TRUCK_LICENSE: stored(''),
  CURR_DISTANCE: int(0),
  CURR_MILEAGE: int(0),
  CONFIRM_TRUCK_CHANGE: int(0),
  VERIFY_SELECTED_ASSET: stored(0),
  LAST_TIME_ASSET_VERIFIED: stored(0),
  HIDE_ODOMETER_ON_TRAILER_DVIR: int(0),
  ASK_DASHBOARD_IN_DVIR: int(1),
  REQUIRE_DVIR_SIGNATURE: int(0),
  AUTOMATIC_TRAILER_MILEAGE: int(0),
  CLEAR_MANIFEST_ON_ENTER_START_DAY: int(0),
  REMEMBER_CO_DRIVER_SETTING: int(0),
  ENABLE_DASH_CAM: stored(0),
  RECORDING_VOLUME: stored(0),
  RECORDING_HOURS_TO_KEEP: stored(20),
} satisfies Record<string, Setting>

/** The last two are neither stored nor given a value by anything yet. */
export type SettingKey = keyof typeof SETTINGS | 'PRODUCT_TYPE' | 'REQUIRED_PICS_FOR_TRACTOR'

/**
 * Works the value out anew at each call: `LAST_SERVER_UPLOAD` gives the present instant every
 * time, so a caller who needs a steady one must keep it. Undefined for an entry made without a
 * first value, such as `USERID`.
 */
export function firstValue(key: SettingKey): SettingValue | undefined {
  // The cast admits the two keys of `SettingKey` that have no entry in the table. For them `?.`
  // gives undefined instead of throwing.
  const first = (SETTINGS as Partial<Record<SettingKey, Setting>>)[key]?.first
  return typeof first === 'function' ? first() : first
}

/**
 * The comparison with `true` turns a missing mark into false, both for ordinary entries and for
 * the two keys without an entry.
 */
export const isSecret = (key: SettingKey) =>
  (SETTINGS as Partial<Record<SettingKey, Setting>>)[key]?.secret === true
