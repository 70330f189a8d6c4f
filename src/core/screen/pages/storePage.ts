import { phone } from '../../../platform/phone.ts'
import { modalHideTry, modalShowTry } from '../prompts/busy.ts'
import { showMessage } from '../prompts/messages.ts'

/** Brings the driver to the newest version of the app: its page in the store opens or, in a browser, the app starts anew. */
export async function openNewestVersion(): Promise<void> {
  modalShowTry('Loading . . .')
  const store = await phone.browser.openStorePage()
  if (store.ok && store.value === 'fetched') return phone.lifeCycle.reload()
  modalHideTry()
  if (!store.ok) await showMessage('Error launching app update')
}
