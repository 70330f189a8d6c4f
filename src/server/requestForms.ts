/*
 * Decides which common fields go with each command and whether its body is compressed. `exchange`
 * asks `formOf` for the form, lets the caller's options override it, has `commonFields` fill in
 * the values and packs the body if the form says so. Most forms are made by leaving names out of
 * the full list, and a few name their fields one by one.
 */
import {
  ADD_NEW_JOB,
  CHECK_FOR_CALL,
  CHECK_PRIMARY,
  DELETE_ROUTE_ITEM,
  DOWNLOAD_ELD_TO_DEVICE,
  GET_ACTIVE_JOBS,
  GET_ALL_MANIFEST,
  GET_API_SERVER,
  GET_ASSET_LIST,
  GET_CITY_STATE,
  GET_DAY_GPS_FROM_SERVER,
  GET_DOT_INSPECTION_UNLOCK_CODE,
  GET_ELD_SUMMARY,
  GET_ELDUSER_SETTINGS,
  GET_ELOG_SNAPSHOT,
  GET_ELOG_SNAPSHOT_LIST,
  GET_JOBS,
  GET_MESSAGES,
  GET_MOBILE_SETTINGS,
  GET_MOBILE_VIDEOS,
  GET_PEOPLE_LIST,
  GET_PERIODIC_DRIVING,
  GET_PREVIOUS_ASSET_INSPECTIONS,
  GET_PRO_LOCATIONS,
  GET_ROUTE_TIMES,
  GET_USER_SETTINGS,
  LOGIN_FINDER_APP,
  REPLY_MESSAGE,
  RESET_PASSWORD,
  RESTORE_GPS_FROM_SERVER,
  SAVE_SUPPORT_TICKET,
  SEND_ECU_DATA,
  SEND_ELD_LOG,
  SEND_ENGINE_DATA,
  SEND_PERIODIC_DATA,
  SET_ARRIVAL,
  SET_ASSET_MILEAGE,
  SET_CALL_STATUS,
  SET_DEPART,
  SET_LOGOUT,
  SET_ROUTE_TIMES,
  SET_TRAVEL,
  SET_UNSCHEDULED_STOP,
  STORE_FOB_ID,
  UPDATE_MESSAGES,
} from '../core/commands.ts'

/**
 * `as const` keeps the names as literal types, from which `CommonField` is made. `commonFields`
 * must have a value for each of them, so a new name doesn't pass the type check until it has one
 * there. It then goes out with all unlisted commands and with each form made by `allBut`.
 */
const COMMON = [
  'USERNAME',
  'USERKEY',
  'VERSION',
  'MOBILE_PLATFORM',
  'PEOPLEID',
  'COMPANYID',
  'LiteVer',
  'DST',
  'DST_NOT_USED',
  'TIMEZONE',
  'CURRENT_TIME',
] as const

/** Fields that most requests carry: the driver, the app's version and the home terminal's clock. */
export type CommonField = (typeof COMMON)[number]

/**
 * A missing `compressed` counts as false.
 */
export type RequestForm = { common: readonly CommonField[]; compressed?: boolean }

/**
 * Keeps the order of `COMMON`. Leaving out `COMPANYID` and `CURRENT_TIME`, for example, gives nine
 * of the eleven names.
 */
const allBut = (...left: CommonField[]) => COMMON.filter((field) => !left.includes(field))

const WITHOUT_TIME: RequestForm = { common: allBut('CURRENT_TIME') }
/**
 * Still carries `CURRENT_TIME`, unlike the form below.
 */
const WITHOUT_COMPANY: RequestForm = { common: allBut('COMPANYID') }
const WITHOUT_COMPANY_AND_TIME: RequestForm = { common: allBut('COMPANYID', 'CURRENT_TIME') }
/**
 * `DST` and `TIMEZONE` stay in; only `DST_NOT_USED` is dropped from the fields about the clock.
 */
const ABOUT_A_PLACE: RequestForm = { common: allBut('COMPANYID', 'DST_NOT_USED', 'CURRENT_TIME') }
/**
 * `LiteVer` still goes along, and so does `COMPANYID`.
 */
const WITHOUT_APP: RequestForm = { common: allBut('VERSION', 'MOBILE_PLATFORM', 'CURRENT_TIME') }
/**
 * The fields of `WITHOUT_APP` without the company.
 */
const NEW_STOP: RequestForm = {
  common: allBut('VERSION', 'MOBILE_PLATFORM', 'COMPANYID', 'CURRENT_TIME'),
}
/** For requests that are made before a driver has signed in. */
const NOBODY: RequestForm = {
  common: ['VERSION', 'MOBILE_PLATFORM', 'LiteVer', 'DST', 'DST_NOT_USED', 'TIMEZONE'],
}
/**
 * Only a base: the two commands that use it each add one more field, `PEOPLEID` or `COMPANYID`, in
 * an array of their own. A name added to `COMMON` doesn't appear here by itself.
 */
const IN_A_CALL: CommonField[] = ['USERNAME', 'USERKEY', 'VERSION', 'MOBILE_PLATFORM', 'TIMEZONE', 'DST']

/**
 * Returns a copy, because the shared forms serve both kinds of command. `WITHOUT_TIME` goes plain
 * with `SET_ARRIVAL` and compressed with `SEND_PERIODIC_DATA`; setting the flag on the shared
 * object would compress both.
 */
const compressed = (form: RequestForm): RequestForm => ({ ...form, compressed: true })

/**
 * Which common fields each command carries, and whether it is compressed. A command that isn't listed carries all of them, uncompressed.
 */
const FORMS: Partial<Record<number, RequestForm>> = {
  [GET_USER_SETTINGS]: { common: allBut('PEOPLEID', 'COMPANYID', 'CURRENT_TIME') },
  [GET_JOBS]: compressed(WITHOUT_COMPANY),
  [GET_MOBILE_SETTINGS]: compressed(WITHOUT_COMPANY_AND_TIME),
  [GET_PRO_LOCATIONS]: WITHOUT_TIME,
  [GET_MESSAGES]: ABOUT_A_PLACE,
  [UPDATE_MESSAGES]: WITHOUT_COMPANY_AND_TIME,
  [REPLY_MESSAGE]: WITHOUT_TIME,
  [SET_ARRIVAL]: WITHOUT_TIME,
  [SET_TRAVEL]: WITHOUT_TIME,
  [GET_ROUTE_TIMES]: WITHOUT_TIME,
  [GET_ACTIVE_JOBS]: compressed(WITHOUT_APP),
  [SET_UNSCHEDULED_STOP]: NEW_STOP,
  [GET_ASSET_LIST]: compressed(WITHOUT_APP),
  [CHECK_PRIMARY]: { common: ['PEOPLEID'] },
  [SET_DEPART]: WITHOUT_TIME,
  [SEND_ELD_LOG]: compressed({ common: COMMON }),
  [DOWNLOAD_ELD_TO_DEVICE]: compressed({ common: allBut('VERSION', 'MOBILE_PLATFORM') }),
  [GET_ELDUSER_SETTINGS]: NOBODY,
  [SET_ASSET_MILEAGE]: WITHOUT_TIME,
  [DELETE_ROUTE_ITEM]: WITHOUT_TIME,
  [GET_CITY_STATE]: ABOUT_A_PLACE,
  [GET_API_SERVER]: NOBODY,
  [GET_ELOG_SNAPSHOT_LIST]: WITHOUT_APP,
  [GET_ELOG_SNAPSHOT]: WITHOUT_APP,
  [GET_DOT_INSPECTION_UNLOCK_CODE]: ABOUT_A_PLACE,
  [RESET_PASSWORD]: NOBODY,
  [GET_ELD_SUMMARY]: compressed(WITHOUT_COMPANY),
  [GET_MOBILE_VIDEOS]: WITHOUT_COMPANY_AND_TIME,
  [GET_PREVIOUS_ASSET_INSPECTIONS]: WITHOUT_TIME,
  [SEND_ENGINE_DATA]: WITHOUT_TIME,
  [SEND_PERIODIC_DATA]: compressed(WITHOUT_TIME),
  [SAVE_SUPPORT_TICKET]: WITHOUT_TIME,
  [SET_LOGOUT]: WITHOUT_TIME,
  [ADD_NEW_JOB]: NEW_STOP,
  [SET_ROUTE_TIMES]: compressed(WITHOUT_TIME),
  [GET_ALL_MANIFEST]: compressed(WITHOUT_COMPANY),
  [STORE_FOB_ID]: {
    common: ['USERNAME', 'USERKEY', 'PEOPLEID', 'COMPANYID', 'LiteVer', 'DST', 'TIMEZONE'],
  },
  [LOGIN_FINDER_APP]: { common: ['LiteVer', 'DST', 'TIMEZONE'] },
  [RESTORE_GPS_FROM_SERVER]: WITHOUT_COMPANY,
  [GET_DAY_GPS_FROM_SERVER]: WITHOUT_COMPANY,
  [GET_PERIODIC_DRIVING]: WITHOUT_COMPANY,
  [SEND_ECU_DATA]: { common: [] },
  [SET_CALL_STATUS]: WITHOUT_TIME,
  [CHECK_FOR_CALL]: { common: [...IN_A_CALL, 'PEOPLEID'] },
  [GET_PEOPLE_LIST]: { common: [...IN_A_CALL, 'COMPANYID'] },
}

/**
 * The number is all that is looked up, so two commands with the same number get the same form, and
 * a caller that needs another must pass it in the options. The default applies only to commands
 * without an entry: `SEND_ECU_DATA` has one with an empty list and so carries no common fields at
 * all.
 */
export const formOf = (command: number): RequestForm => FORMS[command] ?? { common: COMMON }
