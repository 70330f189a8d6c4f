// A partner's app on the same phone reads who is signed in.
import { build } from '../../core/build.ts'
import { toBase64 } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { phone } from '../../platform/phone.ts'

const FILE_NAME = 'pellowkavrin.ssl'
const FILE = `storage/${FILE_NAME}` as const

/** `driver` is the carrier's text about him; without one the file goes. */
export async function storeLoginCredentials(driver: string): Promise<void> {
  if (!build.pellow || driver === '') return void (await phone.files.remove(FILE))
  deviceLog(`saveLoginCredentials: file system open: ${FILE_NAME}`, 'always')
  const written = await phone.files.write(FILE, encode(`${Date.now()}|${driver}`))
  if (!written.ok && written.why === 'unreadable') await phone.files.remove(FILE)
}

/**
 * The partner's app undoes it: Base64 of the UTF-8 bytes, of which first the characters at even places are written and
 * then those at odd ones, with "-" for each "=".
 */
function encode(record: string): string {
  const characters = [...toBase64(new TextEncoder().encode(record))]
  const at = (parity: number) => characters.filter((_, place) => place % 2 === parity)
  return [...at(0), ...at(1)].join('').replaceAll('=', '-')
}
