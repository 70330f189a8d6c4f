import { pending } from '../../platform/pending.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { isPageOpen, pushPage } from './pages/pageStack.ts'

/** How a page asks for a signature. Everything is signed on one page, by drivers, customers and officials. */
export type SignatureOptions = {
  /** The name of whoever signs, if it is known. */
  sigJobContact?: string
  /** The driver or an official signs, not a customer: the page asks for no name. */
  elogSignature?: boolean
  /** The check that a customer signs for, and its amount. */
  checkNumber?: string
  amountPaid?: number
  /** Returns the picture without storing a file. */
  doNotSave?: boolean
  /** The file, so that the next signature of this kind replaces it. Otherwise each gets a new one. */
  storedAs?: FilePath
}

export type Signature = {
  /** The drawing as a PNG. */
  dataURL: string
  /** The stored file; empty with `doNotSave`. */
  filePath: FilePath | ''
  sigJobContact: string
}

/** Opens the page for signing. Undefined if nobody signed, or if the page was open already, as after a second tap. */
export async function askForSignature(options: SignatureOptions = {}): Promise<Signature | undefined> {
  if (isPageOpen('signature')) return undefined
  const { promise, settle } = pending<Signature | undefined>()
  await pushPage('signature', { options, signed: settle })
  // The page couldn't be loaded, so nobody will sign.
  if (!isPageOpen('signature')) settle(undefined)
  return promise
}
