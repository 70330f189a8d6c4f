import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { missingCerts } from '../../elog/day/missingCerts.ts'
import { phone } from '../../platform/phone.ts'
import { backUpLog } from '../log/saveLog.ts'
import { uploadELOGBackupFile } from '../uploads/backupUploads.ts'
import { removeOldOutputFiles, removeOldTemporaryFiles } from './oldFiles.ts'

/** To be called soon after the start. */
export async function firstBackup(): Promise<void> {
  void checkStoragePermission()
  await backUpLog()
  await missingCerts()
}

/** To be called every hour. Yesterday's file goes to the carrier's support once. */
export function hourlyBackup(): void {
  const today = todayMidnight()
  void backUpLog()
  // The note may lie in the future, if the clock was ahead then.
  if (setToMidnightTz(configNumber('SENT_ELOG_BACKUP_FILE_TIME')) !== today)
    void uploadELOGBackupFile(dayDelta(today, -1))
  void checkStoragePermission()
}

let isTold = false

async function checkStoragePermission(): Promise<void> {
  if (isTold || ((await phone.files.isAllowed?.()) ?? true)) return
  const msg =
    'Your device is not permitting file read/write permissions. Your device will not operate properly without these permissions. You will need to go into the settings for your phone/tablet and enable the storage permission. Please contact support for assitance.'
  isTold = true
  await raisePrompt({ title: 'PERMISSION ISSUE', msg, buttons: ['Close'] }).answer
  isTold = false
}

export async function removeOldFiles(): Promise<void> {
  await removeOldTemporaryFiles()
  await removeOldOutputFiles()
}

const begun = Date.now()
let minutes = 0

/** Shows in the device's log when the app was running. */
export function noteMinute(): void {
  const since = formatDate(begun, 'MM/DD/YYYY HH:mm:ss')
  deviceLog(`onceAMinute: Running the once a minute timer, starting time ${since} (${++minutes})`)
}
