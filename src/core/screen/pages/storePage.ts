import { phone } from '../../../platform/phone.ts'
import { showMessage } from '../prompts/messages.ts'

/** Where the driver can always get the newest version of the app. */
export async function updateFromPlayStore(): Promise<void> {
  if (!(await phone.browser.openStorePage()).ok) await showMessage('Error launching app update')
}
