// The carrier can put other wordings into the app without a new release of it.
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { replaceLanguages } from '../../i18n/language.ts'
import { parseTranslations } from '../../i18n/translationFile.ts'
import { phone } from '../../platform/phone.ts'
import { getFamilyServer } from '../hosts/addresses.ts'
import { downloadInvoice } from './documents.ts'

/** Puts the server's texts in place of the app's own until it starts again. False where there was nothing to read. */
export async function loadLanguages(): Promise<boolean> {
  const file = await downloadInvoice(`${getFamilyServer()}/app/docs/language.txt`, 'storage')
  if (!file) return false
  deviceLog('loadLanguages: file system open: language.txt', 'always')
  const read = await phone.files.readText(file)
  if (!read.ok) {
    deviceLog(`loadLanguages: There was a problem opening the language file: ${read.why}`)
    void showMessage('There was a problem opening the language file', 'RESTORE LOG', 'Close')
    return false
  }
  const languages = parseTranslations(read.value)
  if (languages) await replaceLanguages(languages)
  return read.value !== ''
}
