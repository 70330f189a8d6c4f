// A new password is in memory only, until the carrier has it. What outlasts the run is that there was one.
import { watch } from 'vue'
import { isConfigTrue, setConfigSettingsStr } from '../../../config/settings.ts'
import { raisePrompt } from '../../../core/screen/prompts/prompt.ts'
import { lte } from '../../../records/carrier/lte.ts'

const isUntold = () => lte.password !== '' && !lte.quickSetupInProcess

export function followNewPassword(): void {
  watch(isUntold, (isIt) => void setConfigSettingsStr('HAS_UNTOLD_LOGIN', Number(isIt)))
}

/** Of the last run. He would believe in it, and not get in anywhere. */
export async function tellLostPassword(): Promise<void> {
  if (!isConfigTrue('HAS_UNTOLD_LOGIN') || isUntold()) return
  const { answer } = raisePrompt({
    title: 'NEW PASSWORD',
    msg: 'The app ended before your carrier had confirmed your new password. Please enter it again in the Quick Setup.',
    buttons: ['Ok'],
  })
  if ((await answer).button > 0 && !isUntold()) await setConfigSettingsStr('HAS_UNTOLD_LOGIN', 0)
}
