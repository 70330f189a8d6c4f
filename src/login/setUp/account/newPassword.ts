// A new password is kept in memory only, until the carrier has it. The phone stores no more than that there is one.
import { watch } from 'vue'
import { isConfigTrue, setConfigSettingsStr } from '../../../config/settings.ts'
import { raisePrompt } from '../../../core/screen/prompts/prompt.ts'
import { lte } from '../../../records/carrier/lte.ts'

const isUntold = () => lte.password !== '' && !lte.quickSetupInProcess

export function followNewPassword(): void {
  watch(isUntold, (isIt) => void setConfigSettingsStr('HAS_UNTOLD_LOGIN', Number(isIt)))
}

/** If the app ended before the carrier had the new password, the driver is told that the old one still counts. */
export async function tellLostPassword(): Promise<void> {
  if (!isConfigTrue('HAS_UNTOLD_LOGIN') || isUntold()) return
  const { answer } = raisePrompt({
    title: 'NEW PASSWORD',
    msg: 'The app ended before your carrier had confirmed your new password. Please enter it again in the Quick Setup.',
    buttons: ['Ok'],
  })
  if ((await answer).button > 0 && !isUntold()) await setConfigSettingsStr('HAS_UNTOLD_LOGIN', 0)
}
