// Hints that are shown to the driver only once.
import { configText, setConfigSettingsStr } from '../../../config/settings.ts'
import { modalShowMessage } from '../../../core/screen/prompts/prompt.ts'

const helpText = {
  helpEnterViolationNotes: {
    title: 'Enter Violation Notes',
    msg: 'Tap on the violation text to add notes.',
  },
  helpShowDutyDetails: {
    title: 'Duty Status Details',
    msg: 'Tap on the Duty Status line to view/update the details of the duty status, like Location, Notes and DVIR.',
  },
}

type HelpKey = keyof typeof helpText

export const SEEN = 0
/** 1: still to be shown. */
type HelpFlag = typeof SEEN | 1

const helpStatus = (): Partial<Record<HelpKey, HelpFlag>> => JSON.parse(configText('HELP_STATUS') || '{}')

const store = (key: HelpKey, flag: HelpFlag) =>
  setConfigSettingsStr('HELP_STATUS', JSON.stringify({ ...helpStatus(), [key]: flag }))

/** Shows the hint if it still is to be shown. */
export async function setHelpStatus(key: HelpKey, flag: HelpFlag): Promise<void> {
  if (helpStatus()[key]) void modalShowMessage({ ...helpText[key], buttons: ['Ok'] })
  await store(key, flag)
}
