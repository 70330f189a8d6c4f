import { configText } from '../../config/settings.ts'

const ZEROS = /^\s*0+\s*$/

/** The code that ends a locked inspection, in capitals. Zeros stand for the default code. Empty if the carrier has set none. */
export function unlockCode(): string {
  const code = configText('DOT_INSPECT_UNLOCK_CODE')
  return (ZEROS.test(code) ? configText('DEFAULT_UNLOCK_CODE') : code).toUpperCase()
}
