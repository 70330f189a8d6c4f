// What a driver has set up, until his carrier has heard it. He may leave the phone before, and come back after others.
import { areDetailsOwn } from '../../config/facts/appFacts.ts'
import { rulesOfProfile } from '../../config/facts/ruleChoices.ts'
import { configText, getConfigID, type Settings, setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import type { SettingKey } from '../../config/store/settingKeys.ts'
import { RULES } from '../../config/store/settleSettings.ts'
import { fromJson, isTrue } from '../../core/values.ts'
import { type Lte, lte } from '../../records/carrier/lte.ts'
import { objectOf } from '../fields.ts'

/** The driver's choices that the carrier hears of with his profile. */
export const TOLD_IN_PROFILE = [
  'KEEP_DISPLAY_ON',
  'MOVE_FROM_OFF_DUTY_TO_DRIVING',
  'DAYS_CERT_REQ',
  'HIDE_M',
] as const satisfies SettingKey[]

const OPTIONS: SettingKey[] = [...TOLD_IN_PROFILE, 'OPERATING_ZONE', 'DOT_INSPECT_UNLOCK_CODE']

/** Of the profile; a password is never stored. */
const NOT_HIS: string[] = [
  'password',
  'changes',
  'quickSetupInProcess',
  'requireUnassignedDriveCheckOnCertify',
  'numDaysPastUnidentifiedUpdate',
  'updateUnidentifiedForCertified',
  'updateUnidentifiedForDayNoDriving',
] satisfies (keyof Lte)[]

type SetUp = { rules: Settings; options: Settings; profile: Partial<Lte> }

const setUps = () => objectOf(fromJson(configText('SECRET_SET_UPS'))) as Record<number, SetUp | undefined>

const storeSetUp = (driver: number, setUp?: SetUp) =>
  setConfigSettingsStr('SECRET_SET_UPS', JSON.stringify({ ...setUps(), [driver]: setUp }))

/** Before it goes to the carrier. */
export const keepSetUp = () =>
  storeSetUp(getPeopleID(), { rules: valuesOf(RULES), options: valuesOf(OPTIONS), profile: ownProfile() })

/** The carrier has it, or a newer one. */
export async function forgetSetUp(driver = getPeopleID()): Promise<void> {
  if (setUps()[driver]) await storeSetUp(driver)
}

const valuesOf = (keys: readonly SettingKey[]): Settings =>
  Object.fromEntries(keys.map((key) => [key, getConfigID(key)]))

/** Names and addresses that an office keeps may be newer there. */
function ownProfile(): Partial<Lte> {
  const isHis = ([name, value]: [string, unknown]) =>
    !NOT_HIS.includes(name) && (typeof value !== 'string' || (areDetailsOwn() && value !== ''))
  return Object.fromEntries(Object.entries(lte).filter(isHis))
}

/** What he left untold goes over the carrier's settings, but for rules that the carrier has set itself. */
export function withSetUp(settings: Settings): Settings {
  const left = setUps()[getPeopleID()]
  const isCompanySet = isTrue(settings.RULES_COMPANY_SET ?? 0) === 1
  return { ...settings, ...(isCompanySet ? {} : left?.rules), ...left?.options }
}

/** Once its settings are there. The next request tells the carrier. */
export function takeUpSetUp(): void {
  const left = setUps()[getPeopleID()]
  if (left) Object.assign(lte, left.profile, rulesOfProfile(), { changes: 1 })
}
