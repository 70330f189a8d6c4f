import { phone } from '../../platform/phone.ts'
import { translate } from '../text/translate.ts'
import { showMessage } from './prompts/messages.ts'

/** Undefined if the driver gave up, or if the camera failed; he is told of that. */
export async function scanBarcode(): Promise<string | undefined> {
  const scanned = await phone.scanner?.scan()
  if (scanned?.ok) return scanned.value.trim()
  if (scanned && scanned.why !== 'cancelled')
    await showMessage(`${translate('Scanning failed')}: ${scanned.detail ?? scanned.why}`, 'BAR CODE', 'Ok')
  return undefined
}
