// A partner's app on the same phone reads from this file who is signed in.
import { build } from '../../core/build.ts'
import { toBase64 } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { phone } from '../../platform/phone.ts'

const FILE_NAME = 'pellowkavrin.ssl'
const FILE = `storage/${FILE_NAME}` as const

/** `driver`: the carrier's text about the driver. An empty one deletes the file. */
export async function storeLoginCredentials(driver: string): Promise<void> {
  if (!build.pellow || driver === '') return void (await phone.files.remove(FILE))
  deviceLog(`saveLoginCredentials: file system open: ${FILE_NAME}`, 'always')
  const written = await phone.files.write(FILE, encode(`${Date.now()}|${driver}`))
  if (!written.ok && written.why === 'unreadable') await phone.files.remove(FILE)
}

/**
 * The partner's app reads this form: Base64 of the UTF-8 bytes, then the characters at even places before those at odd
 * ones, with "-" for each "=". "YWJj" becomes "YJWj".
 */
function encode(record: string): string {
  const characters = [...toBase64(new TextEncoder().encode(record))]
  const at = (parity: number) => characters.filter((_, place) => place % 2 === parity)
  return [...at(0), ...at(1)].join('').replaceAll('=', '-')
}
