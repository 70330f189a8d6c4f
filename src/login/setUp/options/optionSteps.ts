/*
 * Describes the set-up's option steps in a table and turns its rows into entries for the list of
 * steps. `single` looks its row up by page name, so the list shows the state of the same setting
 * that the row names. The order of `optionSteps` is written out by hand and doesn't follow from
 * the table.
 */
import { isConfigTrue } from '../../../config/settings.ts'
import type { SettingKey } from '../../../config/store/settingKeys.ts'
import { text } from '../../../i18n/text.ts'
import { routeData } from '../../../records/route/routeData.ts'
import type { SetUpStep } from '../setUpStep.ts'

/** Steps with a single switch: its setting, its question and an explanation. */
export const SINGLE_OPTIONS = {
  qs_enterstartendodometer: {
    setting: 'ENTER_ODOMETER_AOBRD',
    label: 'I enter the odometer myself',
    note: 'On AOBRD days you enter the odometer at the start and at the end of the day.',
  },
  qs_option_off_duty_to_drive: {
    setting: 'MOVE_FROM_OFF_DUTY_TO_DRIVING',
    label: 'Detect driving while Off Duty',
    note: 'Select this option if you want your log to detect motion while in the Off Duty status',
  },
  qs_option_alert_when_driving: {
    setting: 'PROMPT_WHEN_DRIVING_BEGINS',
    label: 'Ask me when driving begins',
    note: 'You then have {0} seconds to answer before your log changes to driving.',
  },
  qs_option_alert_when_in_traffic: {
    setting: 'PROMPT_TO_CONTINUE_DRIVING',
    label: 'Ask me when I stop',
    note: 'The app asks whether you are still driving, in traffic for example.',
  },
  qs_option_remember_co_driver_setting: {
    setting: 'REMEMBER_CO_DRIVER_SETTING',
    label: 'Remember Co-Driver',
    note: 'Select this option if you want the app to remember the last Non-Driver/Co-Driver setting when it is started',
  },
} satisfies Record<string, { setting: SettingKey; label: string; note: string }>

/**
 * The union of the table's five page names; `satisfies` checks the rows without widening their
 * keys to `string`.
 */
export type SingleOptionPage = keyof typeof SINGLE_OPTIONS

/**
 * Sets no `isOffered`; a step with a condition spreads this result and adds one, as the odometer
 * step does.
 */
const single = (page: SingleOptionPage, title: string): SetUpStep => ({
  page,
  title,
  // Reads the setting at each call, so a switch changed in the meantime shows its new state.
  shows: () => text(isConfigTrue(SINGLE_OPTIONS[page].setting) ? 'On' : 'Off'),
})

/** Whether any day on the phone may have been kept with an AOBRD, the older kind of recorder. */
const hasBeenAOBRD = (): boolean =>
  isConfigTrue('ALLOW_DRIVE_UPDATE') ||
  Object.values(routeData.manifest).some(({ AllowDriveUpdate }) => AllowDriveUpdate === 1)

/**
 * A new row of `SINGLE_OPTIONS` needs an entry here as well. The last step has no row there, so it
 * is written without `shows`.
 */
export const optionSteps: SetUpStep[] = [
  { ...single('qs_enterstartendodometer', 'AOBRD Odometer Source'), isOffered: hasBeenAOBRD },
  single('qs_option_off_duty_to_drive', 'Detect driving Off Duty'),
  single('qs_option_alert_when_driving', 'Alert driving'),
  single('qs_option_alert_when_in_traffic', 'Prompt continue driving'),
  single('qs_option_remember_co_driver_setting', 'Remember Co-Driver'),
  { page: 'qs_truckhastrailer', title: 'Special Options' },
]
