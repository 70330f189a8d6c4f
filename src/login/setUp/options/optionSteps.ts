import { hasBeenAOBRD } from '../../../config/facts/aobrd.ts'
import type { SettingKey } from '../../../config/store/settingKeys.ts'
import type { SetUpStep } from '../setUpStep.ts'

/** Steps that ask for one thing: the setting, its question and what it means for the driver. */
export const SINGLE_OPTIONS = {
  qs_enterstartendodometer: {
    setting: 'ENTER_ODOMETER_AOBRD',
    label: 'options.ownOdometer',
    note: 'options.ownOdometerWhy',
  },
  qs_option_off_duty_to_drive: {
    setting: 'MOVE_FROM_OFF_DUTY_TO_DRIVING',
    label: 'Detect driving while Off Duty',
    note: 'Select this option if you want your log to detect motion while in the Off Duty status',
  },
  qs_option_alert_when_driving: {
    setting: 'PROMPT_WHEN_DRIVING_BEGINS',
    label: 'options.askWhenDriving',
    note: 'options.askWhenDrivingWhy',
  },
  qs_option_alert_when_in_traffic: {
    setting: 'PROMPT_TO_CONTINUE_DRIVING',
    label: 'options.askWhenStopped',
    note: 'options.askWhenStoppedWhy',
  },
  qs_option_remember_co_driver_setting: {
    setting: 'REMEMBER_CO_DRIVER_SETTING',
    label: 'Remember Co-Driver',
    note: 'Select this option if you want the app to remember the last Non-Driver/Co-Driver setting when it is started',
  },
} satisfies Record<string, { setting: SettingKey; label: string; note: string }>

export type SingleOptionPage = keyof typeof SINGLE_OPTIONS

export const optionSteps: SetUpStep[] = [
  { page: 'qs_enterstartendodometer', title: 'AOBRD Odometer Source', isOffered: hasBeenAOBRD },
  { page: 'qs_option_off_duty_to_drive', title: 'Detect driving Off Duty' },
  { page: 'qs_option_alert_when_driving', title: 'Alert driving' },
  { page: 'qs_option_alert_when_in_traffic', title: 'Prompt continue driving' },
  { page: 'qs_option_remember_co_driver_setting', title: 'Remember Co-Driver' },
  { page: 'qs_truckhastrailer', title: 'Special Options' },
]
