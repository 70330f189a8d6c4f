// Both the driver and the carrier can change settings and profile. This file decides whose value counts.
import { getConfigID, isSameValue } from '../../config/settings.ts'
import { SETTINGS, type SettingKey, type SettingValue } from '../../config/store/settingKeys.ts'
import { driversFirstRules, RULES } from '../../config/store/settleSettings.ts'
import { isTrue } from '../../core/values.ts'
import { lte } from '../../records/carrier/lte.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { profileOf } from './settingsRecords.ts'

/** The values of all settings and of the driver's profile at one moment. */
export type Known = Record<string, SettingValue | undefined>

export const knownNow = (): Known => ({
  ...Object.fromEntries(Object.keys(SETTINGS).map((key) => [key, getConfigID(key as SettingKey)])),
  ...lte,
  isProfileKnown: mobileSettings.isProfileKnown,
})

type Owner = 'carrier' | 'driver' | 'driver until the carrier sets it'

const ownedBy = (owner: Owner, fields: readonly string[]) => fields.map((field) => [field, owner] as const)

/** Who decides on a field. The carrier decides on all that aren't listed. */
const OWNERS = new Map<string, Owner>([
  ...ownedBy('driver until the carrier sets it', RULES),
  ...ownedBy('driver', Object.keys(profileOf({}))),
  // These settings are sent with the profile.
  ...ownedBy('driver', ['KEEP_DISPLAY_ON', 'MOVE_FROM_OFF_DUTY_TO_DRIVING', 'DAYS_CERT_REQ', 'HIDE_M']),
  ...ownedBy('driver', ['DOT_INSPECT_UNLOCK_CODE']),
])

/**
 * Whether the phone's profile is newer than the carrier's: the driver is in the set-up, was there when the carrier was asked, or his
 * changes haven't arrived.
 */
export const isProfileAhead = (now: Known, whenAsked: Known): boolean =>
  now.quickSetupInProcess === 1 || now.changes === 1 || whenAsked.quickSetupInProcess === 1

/** The fields of a reply that count. A field that has changed on the phone since `whenAsked` is newer than the reply, and stays. */
export function settle<Reply extends object>(reply: Reply, now: Known, whenAsked: Known): Partial<Reply> {
  const { RULES_COMPANY_SET = 0 } = reply as Known
  const isChoiceFree = whenAsked.AWAITS_OWN_SETTINGS === 1 && isTrue(RULES_COMPANY_SET) === 0
  const firstRules: Known = driversFirstRules()
  // A text that is empty on the phone, or a number before the profile has come, isn't the driver's choice.
  const isGap = (value: unknown) => (typeof value === 'string' ? value === '' : !now.isProfileKnown)

  const isDrivers = {
    carrier: () => false,
    driver: (field) => isProfileAhead(now, whenAsked) && !isGap(now[field]),
    // Before the carrier's first reply, a rule that differs from the app's own first value is the driver's choice.
    'driver until the carrier sets it': (field) => isChoiceFree && !isSame(now[field], firstRules[field]),
  } satisfies Record<Owner, (field: string) => boolean>
  const counts = ([field]: [string, unknown]) =>
    isSame(now[field], whenAsked[field]) && !isDrivers[OWNERS.get(field) ?? 'carrier'](field)
  return Object.fromEntries(Object.entries(reply).filter(counts)) as Partial<Reply>
}

const isSame = (now: SettingValue | undefined, before: SettingValue | undefined) =>
  now === before || (before !== undefined && isSameValue(now, before))
