import { phone } from '../../platform/phone.ts'
import { translate } from '../text/translate.ts'
import { showMessage } from './prompts/messages.ts'

/** Undefined when the driver gave up, or the camera failed, which he is told. */
export async function scanBarcode(): Promise<string | undefined> {
  const scanned = await phone.scanner?.scan()
  if (scanned?.ok) return scanned.value.trim()
  if (scanned && scanned.why !== 'cancelled')
    await showMessage(`${translate('Scanning failed')}: ${scanned.detail ?? scanned.why}`, 'BAR CODE', 'Ok')
  return undefined
}
