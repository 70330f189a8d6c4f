import { deviceLog } from '../../core/deviceLog.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'

export async function removePhoneFile(file: FilePath | ''): Promise<void> {
  if (!file) return
  const removed = await phone.files.remove(file)
  deviceLog(removed.ok ? `File Removed ${file}` : `File Remove failed ${file}`)
}
