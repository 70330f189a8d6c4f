import { reactive } from 'vue'
import { fromBase64 } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import type { Signature, SignatureOptions } from '../../core/screen/signature.ts'
import { LAST_SIGNATURE, TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { whyNotNow } from '../../engine/motion/motionGate.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import type { Tried } from '../../platform/tried.ts'

/** `signed` is called once: with the signature, or with nothing if there is none. */
export function openSignaturePage(
  { sigJobContact = '', elogSignature, doNotSave, storedAs }: SignatureOptions,
  signed: (signature?: Signature) => void,
) {
  const page = reactive({ sigJobContact, savePressed: false, isRefused: false })
  // A signature is stored with the place where it was given.
  void getBackgroundPoint()

  async function saveSignature(dataURL: string): Promise<void> {
    if (page.savePressed) return
    page.savePressed = true
    const stored = doNotSave ? ({ ok: true, value: '' } as const) : await store(dataURL, storedAs)
    page.isRefused = !stored.ok
    // Officers are shown the last signature as the driver's. So a customer's or an official's isn't kept as that.
    if (stored.ok && stored.value && elogSignature && !storedAs) void keepAsLast(stored.value)
    if (stored.ok) leaveWith({ dataURL, filePath: stored.value, sigJobContact: page.sigJobContact.trim() })
    else page.savePressed = false
  }

  /** In a moving truck the driver isn't asked, as he couldn't read the question. */
  async function cancelSignature({ isBlank = false } = {}): Promise<void> {
    const question = 'Do you want to leave without saving your signature?'
    const isFree = isBlank || whyNotNow('truck moves')
    if (!isFree && (await confirmMessage(question, 'EXIT SIGNATURE', ['Keep', 'Discard'])) !== 2) return
    if (page.savePressed) return
    page.savePressed = true
    void saveEldEdits('Driver cancelled signature', { type: AUDIT_NOTE })
    leaveWith(undefined)
  }

  function leaveWith(signature: Signature | undefined): void {
    signed(signature)
    void closePage('signature')
  }

  return { page, saveSignature, cancelSignature }
}

async function store(
  dataURL: string,
  file: FilePath = `${TEMP_FILES}/${Date.now()}.png`,
): Promise<Tried<FilePath, string>> {
  const written = await phone.files.write(file, fromBase64(dataURL.slice(dataURL.indexOf(',') + 1)))
  if (!written.ok) {
    deviceLog(`The signature was not written: ${written.why}`, 'always')
    return written
  }
  return { ok: true, value: file }
}

async function keepAsLast(file: FilePath): Promise<void> {
  const copied = await phone.files.copy(file, LAST_SIGNATURE)
  deviceLog(copied.ok ? 'Copied last sig' : `The last signature was not copied: ${copied.why}`)
}
