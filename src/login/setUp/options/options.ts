// Switches that are one setting each. They count at once, not when the set-up ends.
import { computed } from 'vue'
import { configNumber, isConfigTrue, storeSettings } from '../../../config/settings.ts'
import type { SettingKey } from '../../../config/store/settingKeys.ts'
import { type Lte, lte } from '../../../records/carrier/lte.ts'

/** The choices that the carrier keeps in the driver's profile, too. */
export const optionsOfProfile = () =>
  ({
    keepDisplayOn: isConfigTrue('KEEP_DISPLAY_ON'),
    detectDrivingWhileOffDuty: isConfigTrue('MOVE_FROM_OFF_DUTY_TO_DRIVING'),
    hideM: configNumber('HIDE_M'),
    enterOdometerAOBRD: configNumber('ENTER_ODOMETER_AOBRD'),
    operatingZone: configNumber('OPERATING_ZONE'),
    DaysBackCertifyRequired: configNumber('DAYS_CERT_REQ'),
  }) satisfies Partial<Lte>

export function storeOption(setting: SettingKey, value: number): void {
  void storeSettings({ [setting]: value })
  Object.assign(lte, optionsOfProfile())
}

/** Value of a switch that is on. `REMEMBER_TIME_ZONE_ON_LOGIN` holds the number of the time zone instead of 1. */
const valueOfOn = (setting: SettingKey) =>
  setting === 'REMEMBER_TIME_ZONE_ON_LOGIN' ? configNumber('ACTUAL_TIME_ZONE_ON_LOGIN') : 1

export const optionSwitch = (setting: SettingKey) =>
  computed({
    get: () => isConfigTrue(setting),
    set: (isOn) => storeOption(setting, isOn ? valueOfOn(setting) : 0),
  })
