import { build } from '../../core/build.ts'
import { isTrue } from '../../core/values.ts'
import { NOT_CHOSEN, timeZoneOf } from '../../records/app/timezoneList.ts'
import { fitsMove, type MoveOrigin, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import { afterPause } from '../../records/log/pause.ts'
import { IOSIX_BLE, IOSIX_WIFI } from '../facts/engineDevice.ts'
import type { Settings } from '../settings.ts'
import { DRIVERS_KEYS, firstValue, type SettingKey } from './settingKeys.ts'

/** The settings with which a run starts. `stored`: those that the last run left. */
export function settleSettings(stored: Settings, now: number): Settings {
  const found = { ...stored, ...signedOutWithoutOwnKey(stored) }
  return {
    ...found,
    ...ofThisEdition(),
    ...signedOutWithoutZone(found),
    // An older version chose its storage folder by this setting. Nothing reads it any more.
    USE_NEW_ANDROID_PATH: 0,
    ENABLE_ENGINE_CONNECTION: engineAtStart(found),
    MAX_HOURS_CLOCKEDIN: found.MAX_HOURS_CLOCKEDIN ?? hoursOnDuty(found),
    ...dutyAfterAbsence((key) => Number(found[key]), now),
    LAST_TIME_IN_APP: found.USER_KEY ? now : found.LAST_TIME_IN_APP,
  }
}

/** The duty of a driver who is back: the app didn't run meanwhile, or he was signed out. */
export function dutyAfterAbsence(left: (key: SettingKey) => number, now = Date.now()): Settings {
  // If the last run had a clock that was behind, the first of them is too early.
  const from = Math.max(left('LAST_TIME_IN_APP'), left('NEWEST_LOG_MINUTE'))
  const did = {
    duty: left('CURRENT_DUTY') as Duty,
    since: left('CURRENT_DUTY_SINCE'),
    movedAt: from,
    chosenDuty: left('CHOSEN_DUTY') as Duty,
    chosenAt: left('CHOSEN_DUTY_AT'),
    moveType: left('SPECIAL_MOVE_TYPE') as MoveType,
    moveOrigin: left('SPECIAL_MOVE_ORIGIN') as MoveOrigin,
  }
  const { duty, moveType } = afterPause(did, { from, to: now })
  return { CURRENT_DUTY: duty, SPECIAL_MOVE_TYPE: fitsMove(moveType, duty) ? moveType : NO_MOVE }
}

/** The settings of a driver who signs in on a phone that another driver had before. */
export const driversFirstSettings = (): Settings => ({
  ...Object.fromEntries(DRIVERS_KEYS.map((key) => [key, firstValue(key) ?? 0])),
  ...driversFirstRules(),
  USERID: '',
  USER_KEY: '',
  USER_KEY_OF: '',
  MAX_HOURS_CLOCKEDIN: hoursOnDuty({}),
})

/** How long a working day may last, by the driver's short-haul exemptions. */
function hoursOnDuty({ SHORT_HAUL_100_EXCEPTION, SHORT_HAUL_EXCEPTION }: Settings): number {
  if (isTrue(SHORT_HAUL_100_EXCEPTION) === 1) return 12
  return isTrue(SHORT_HAUL_EXCEPTION) === 1 ? 16 : 14
}

/** The settings that make up the driver's rules. He chooses them, unless his carrier does. */
export const RULES = [
  'CYCLE',
  'RESTART_CYCLE',
  'US_CYCLE_SELECTION',
  'CANADA_CYCLE_SELECTION',
  'US_RESTART_CYCLE_SELECTION',
  'CANADA_RESTART_CYCLE_SELECTION',
  'RULE_COUNTRY',
  'SHORT_HAUL_EXCEPTION',
  'SHORT_HAUL_100_EXCEPTION',
  'SHORT_HAUL_150_AG_EXCEPTION',
  'SCRA_EXEMPTION',
  'READY_MIXED_EXEMPTION',
  'ALLOW_YARD',
  'ALLOW_PERSONAL',
  'CANADIAN_OIL',
  'PASSENGER_CARRYING',
  'OIL_WAITING_TIME_EXCEPTION',
] as const satisfies SettingKey[]

/** The rules of a new driver until his carrier has sent them. `CYCLE`, by which he is judged, must be the one chosen for his country. */
export const driversFirstRules = (): Settings => ({
  ...Object.fromEntries(RULES.map((key) => [key, firstValue(key) ?? 0])),
  ...(build.canadaSpecific
    ? { CYCLE: firstValue('CANADA_CYCLE_SELECTION') }
    : { US_CYCLE_SELECTION: firstValue('CYCLE') }),
  ...ofThisEdition(),
})

/** An IOSiX device is first looked for by Wi-Fi in each run, even if the last one had it by Bluetooth LE. */
const engineAtStart = ({ ENABLE_ENGINE_CONNECTION }: Settings) =>
  Number(ENABLE_ENGINE_CONNECTION) === IOSIX_BLE ? IOSIX_WIFI : ENABLE_ENGINE_CONNECTION

/** Signs the driver out if the key isn't his: it lies in another store than `USERID`, and one of them may have missed a change. */
const signedOutWithoutOwnKey = ({ USERID, USER_KEY_OF }: Settings): Settings =>
  USER_KEY_OF && USER_KEY_OF !== String(USERID) ? { USERID: '', USER_KEY: '' } : {}

/** Without a home terminal there is no log day: the driver signs in again and chooses one. */
function signedOutWithoutZone({ HOME_TIMEZONE }: Settings): Settings {
  if (timeZoneOf(Number(HOME_TIMEZONE))) return {}
  return { HOME_TIMEZONE: NOT_CHOSEN, AZ_TIME_ZONE: 0, USERID: '', USER_KEY: '' }
}

/** The rules that an edition has for all of its drivers. */
export function ofThisEdition(): Settings {
  const noExemptions = { PASSENGER_CARRYING: 0, SHORT_HAUL_150_AG_EXCEPTION: 0, SCRA_EXEMPTION: 0 }
  const { ogm, shortHaulDriver, construction, waste, passenger, agriculture } = build
  return {
    ...(ogm || shortHaulDriver || construction || waste ? noExemptions : {}),
    ...(passenger ? { ...noExemptions, PASSENGER_CARRYING: 1, OIL_WAITING_TIME_EXCEPTION: 0 } : {}),
    ...(agriculture ? { SHORT_HAUL_150_AG_EXCEPTION: 1 } : {}),
  }
}
