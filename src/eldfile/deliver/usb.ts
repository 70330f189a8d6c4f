/*
 * Saves the file on a USB drive, or tells the driver why that failed and points him to the other
 * way. A phone that can't do it at all gets a different message from one whose drive isn't
 * accessible.
 */
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import type { EldFile } from '../convert.ts'

const OTHER_WAY = 'Please try Using Web Services'

/** `told`: the file wasn't saved, and the driver has been told why. */
export async function saveOnDrive({ outFile, hosBlob }: EldFile): Promise<'on the drive' | 'told'> {
  const { platform } = await phone.device.details()
  const drive = phone.usbDrive
  const supported = await drive?.isSupported()
  if (!drive || !supported?.ok || platform === 'iPhone' || platform === 'iPad')
    return tell(text('Your device does not support saving through a USB device, {0}', text(OTHER_WAY)))
  if (!supported.value) return tell(text('There was a problem accessing the USB, {0}', text(OTHER_WAY)))

  // Listing the drive's folders tells what is wrong with it.
  const [listed, saved] = await Promise.all([drive.list(), drive.save(outFile, hosBlob)])
  if (saved.ok) return 'on the drive'
  // The sentence has no space before {0}, so the fallback brings its own comma. A detail from the
  // failed listing takes precedence.
  const reason = (!listed.ok && listed.detail) || `, ${OTHER_WAY}`
  return tell(text('There was a problem accessing the USB{0}', reason))
}

function tell(message: string): 'told' {
  void showMessage(message, 'ELD TRANSFER', 'Ok')
  return 'told'
}
