import { build } from '../../core/build.ts'
import { isTrue } from '../../core/values.ts'
import { NOT_CHOSEN, timeZoneOf } from '../../records/app/timezoneList.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { afterDriving, untold } from '../../records/log/hisWord.ts'
import { IOSIX_BLE, IOSIX_WIFI } from '../facts/engineDevice.ts'
import { hoursOnDuty } from '../facts/ruleChoices.ts'
import { configNumber, type Settings } from '../settings.ts'
import { DRIVERS_KEYS, firstValue, type SettingKey } from './settingKeys.ts'

/** What a start makes of the settings that the last run left. */
export function settleSettings(found: Settings, now: number): Settings {
  return {
    ...found,
    ...ofThisEdition(),
    ...signedOutWithoutZone(found),
    USE_NEW_ANDROID_PATH: 0,
    ENABLE_ENGINE_CONNECTION: engineAtStart(found),
    MAX_HOURS_CLOCKEDIN: found.MAX_HOURS_CLOCKEDIN ?? hoursOnDuty((key) => isTrue(found[key]) === 1),
    ...dutyAfterAbsence(found, now),
    ...(wasDriving(found) ? { DRIVE_LEFT_AT: found.LAST_TIME_IN_APP } : {}),
    LAST_TIME_IN_APP: found.USER_KEY ? now : found.LAST_TIME_IN_APP,
  }
}

const wasDriving = ({ CURRENT_DUTY, LAST_MOTION_STATE }: Settings) =>
  CURRENT_DUTY === DRIVING && LAST_MOTION_STATE !== 0

const OF_HIS_DUTY = [
  'CURRENT_DUTY',
  'CURRENT_DUTY_SINCE',
  'CHOSEN_DUTY',
  'CHOSEN_DUTY_AT',
  'SPECIAL_MOVE_TYPE',
] as const

/** The driver is back: the app slept, or he was signed out. */
export function dutyAfterPause(lastTimeInApp = configNumber('LAST_TIME_IN_APP')): Settings {
  const left = Object.fromEntries(OF_HIS_DUTY.map((key) => [key, configNumber(key)]))
  return dutyAfterAbsence({ ...left, LAST_TIME_IN_APP: lastTimeInApp }, Date.now())
}

function dutyAfterAbsence(found: Settings, now: number): Settings {
  const endtime = Number(found.LAST_TIME_IN_APP)
  const { status: duty } = untold({ status: dutyLeft(found), endtime }, now)
  const keepsMove = fitsMove(found, found.CURRENT_DUTY) && fitsMove(found, duty)
  return { CURRENT_DUTY: duty, SPECIAL_MOVE_TYPE: keepsMove ? found.SPECIAL_MOVE_TYPE : 0 }
}

/** How a duty has gone on after so long. */
export const dutyUntold = (status: number, absence: number) => untold({ status, endtime: 0 }, absence).status

function dutyLeft(found: Settings): number {
  const duty = Number(found.CURRENT_DUTY)
  const word = { chosenDuty: Number(found.CHOSEN_DUTY) as Duty, chosenAt: Number(found.CHOSEN_DUTY_AT) }
  const drive = { since: Number(found.CURRENT_DUTY_SINCE), until: Number(found.LAST_TIME_IN_APP) }
  return duty === DRIVING ? afterDriving(word, drive).duty : duty
}

/** What a driver finds on a phone that another had before him. */
export const driversFirstSettings = (): Settings => ({
  ...Object.fromEntries(DRIVERS_KEYS.map((key) => [key, firstValue(key) ?? 0])),
  ...driversFirstRules(),
  USERID: '',
  USER_KEY: '',
  MAX_HOURS_CLOCKEDIN: hoursOnDuty(() => false),
})

/** The driver chooses them, unless his carrier does. */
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

/** Until his carrier's come. The cycle that the app names is the one that it judges by. */
export const driversFirstRules = (): Settings => ({
  ...Object.fromEntries(RULES.map((key) => [key, firstValue(key) ?? 0])),
  ...(build.canadaSpecific
    ? { CYCLE: firstValue('CANADA_CYCLE_SELECTION') }
    : { US_CYCLE_SELECTION: firstValue('CYCLE') }),
  ...ofThisEdition(),
})

function fitsMove({ SPECIAL_MOVE_TYPE }: Settings, duty: Settings['CURRENT_DUTY']): boolean {
  if (SPECIAL_MOVE_TYPE === IN_YARD_MOVE) return duty === ON_DUTY
  return SPECIAL_MOVE_TYPE !== IN_PERSONAL_CONVEYANCE || duty === OFF_DUTY
}

/** Every run begins with the Wi-Fi device and moves on when it finds one on Bluetooth LE. */
const engineAtStart = ({ ENABLE_ENGINE_CONNECTION }: Settings) =>
  Number(ENABLE_ENGINE_CONNECTION) === IOSIX_BLE ? IOSIX_WIFI : ENABLE_ENGINE_CONNECTION

/** Without a home terminal there is no log day: the driver signs in again and chooses one. */
function signedOutWithoutZone({ HOME_TIMEZONE }: Settings): Settings {
  if (timeZoneOf(Number(HOME_TIMEZONE))) return {}
  return { HOME_TIMEZONE: NOT_CHOSEN, AZ_TIME_ZONE: 0, USERID: '', USER_KEY: '' }
}

function ofThisEdition(): Settings {
  const noExemptions = { PASSENGER_CARRYING: 0, SHORT_HAUL_150_AG_EXCEPTION: 0, SCRA_EXEMPTION: 0 }
  const { ogm, shortHaulDriver, construction, waste, passenger, agriculture } = build
  return {
    ...(ogm || shortHaulDriver || construction || waste ? noExemptions : {}),
    ...(passenger ? { ...noExemptions, PASSENGER_CARRYING: 1, OIL_WAITING_TIME_EXCEPTION: 0 } : {}),
    ...(agriculture ? { SHORT_HAUL_150_AG_EXCEPTION: 1 } : {}),
  }
}
