import { pending } from '../../platform/pending.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { isPageOpen, pushPage } from './pages/pageStack.ts'

/** What the opener tells the page on which everything is signed. */
export type SignatureOptions = {
  /** Who signs, as far as it is known. */
  sigJobContact?: string
  /** The driver or an official signs, whom the opener knows: nobody types a name. */
  elogSignature?: boolean
  /** What a customer signs for. */
  checkNumber?: string
  amountPaid?: number
  /** Only the picture is wanted, and no file. */
  doNotSave?: boolean
  /** In place of a name that is new each time. */
  persistentSigName?: string
}

export type Signature = {
  /** The drawing as a PNG. */
  dataURL: string
  /** Where it lies until the server has it; empty with `doNotSave`. */
  filePath: FilePath | ''
  sigJobContact: string
}

/** Undefined when nobody signed, and for a second tap: the page that is open answers the first. */
export async function askForSignature(options: SignatureOptions = {}): Promise<Signature | undefined> {
  if (isPageOpen('signature')) return undefined
  const { promise, settle } = pending<Signature | undefined>()
  await pushPage('signature', { options, signed: settle })
  if (!isPageOpen('signature')) settle(undefined)
  return promise
}
