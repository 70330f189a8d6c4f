import { deviceLog } from '../core/deviceLog.ts'
import { phone } from '../platform/phone.ts'
import type { FilePath } from '../platform/storage/files.ts'

/** Removes a file that nobody needs any more. A failure is only logged. */
export async function removeTempFile(file: FilePath | '' | undefined): Promise<void> {
  if (!file) return
  const found = await phone.files.stat(file)
  if (!found.ok) return deviceLog(`We had a problem removing your Temp file, ${found.why}`)

  const { name } = found.value
  deviceLog(name)
  const removed = await phone.files.remove(file)
  if (!removed.ok) deviceLog(`Temp File Remove failed ${name}`)
}
