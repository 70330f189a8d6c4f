import { pageStack } from '../../core/screen/pages/pageStack.ts'
import type { Signature, SignatureOptions } from '../../core/screen/signature.ts'
import { openSignaturePage } from '../../inspection/signature/signaturePage.ts'

export const INK = `data:image/png;base64,${btoa('ink')}`

/** The driver signs on the page that is open for it. */
export async function signs(): Promise<void> {
  const { options, signed } = pageStack.pages.at(-1)!.options as {
    options: SignatureOptions
    signed: (signature?: Signature) => void
  }
  await openSignaturePage(options, signed).saveSignature(INK)
}
