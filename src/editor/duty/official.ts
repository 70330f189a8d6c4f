// A day under the older rule for recorders (AOBRD) may only be edited by the carrier's safety official, who signs for it on the phone.
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import {
  getFileContentAsBase64,
  OFFICIALS_SIGNATURE,
  removeSignatureFile,
} from '../../core/screen/tempFiles.ts'

const TITLE = 'SUPERVISORY MOTOR CARRIER OFFICIAL'

/** The official's signature for the present edit, as a data URL. Empty if the driver makes the edit himself. */
export const official = record(() => ({ base64Image: '' }))

/** True if the official is here. He signs the first time; later he only confirms that the stored signature is his. */
export async function askForOfficial(question = editQuestion()): Promise<boolean> {
  official.base64Image = ''
  const stored = await getFileContentAsBase64(OFFICIALS_SIGNATURE)
  official.base64Image = stored ? await confirmed(stored) : await firstSigned(question)
  return official.base64Image !== ''
}

async function firstSigned(question: string): Promise<string> {
  const { button } = await modalShowMessage({ title: TITLE, msg: question, buttons: ['Yes', 'No'] })
  return button === 1 ? signed() : ''
}

const editQuestion = () =>
  build.drav
    ? 'Only a Motor Carrier Safety Offical may make edits to an HOS log. Are you the Motor Carrier Safety Official?'
    : 'On January 9th, 2019 the FMCSA posted a clarification to the AOBRD ruling that only a Motor Carrier Safety Offical may make edits to an AOBRD log. Are you the Motor Carrier Safety Official?'

async function confirmed(stored: string): Promise<string> {
  const { button } = await modalShowMessage({
    title: TITLE,
    msg: 'Are you the Motor Carrier Safety Official on record?',
    buttons: ['Yes', 'No', 'Change', 'Remove'],
    image: { url: stored, caption: 'Supervisory Motor Carrier Signature' },
  })
  if (button === 1) return stored
  if (button > 2) await removeSignatureFile(OFFICIALS_SIGNATURE)
  // After "Change" the new signature is stored, and the driver begins his edit again.
  if (button === 3) await signed()
  return ''
}

async function signed(): Promise<string> {
  const signature = await askForSignature({ elogSignature: true, storedAs: OFFICIALS_SIGNATURE })
  if (signature) void showToast('Safety Offical Signature saved.', 'long')
  return signature?.dataURL ?? ''
}
