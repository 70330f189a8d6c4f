// The carrier can change the app's texts without a new release.
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { replaceLanguages } from '../../i18n/language.ts'
import { parseTranslations } from '../../i18n/translationFile.ts'
import { phone } from '../../platform/phone.ts'
import { getFamilyServer } from '../hosts/addresses.ts'
import { downloadInvoice } from './documents.ts'

/** Replaces the app's texts by those of the server, for this run. False if there was no file, or an empty one. */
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
