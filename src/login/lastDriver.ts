import { uploadMemSnapBackupFile } from '../backup/backupFiles.ts'
import { db } from '../config/db.ts'
import { configNumber } from '../config/settings.ts'
import { snapshotFile } from '../config/snapshot/storeJobState.ts'
import { phone } from '../platform/phone.ts'
import { setClockDaysAside } from '../upload/clockDays.ts'

/** Their rows don't say whose they are. */
const WORK_OF_NOBODY = [
  'clocklog',
  'signature',
  'routedetails',
  'unscheduledstop',
  'picture',
  'jobratelog',
  'newassets',
  'sendqueue',
]

/**
 * Who logs out sends his work first. What a driver left behind whose key was rejected would go to the server as the next
 * one's. His log, his working days and his inspections wait for him.
 */
export async function dropWorkOfLastDriver(): Promise<void> {
  await setClockDaysAside(configNumber('PERSON_ID'))
  await db.transact(WORK_OF_NOBODY.map((table) => ({ sql: `DELETE FROM ${table}` })))
}

/** It is older than what the server says at a login. In a desktop browser there is one for everybody. */
export async function dropSnapshot(person: number): Promise<void> {
  await uploadMemSnapBackupFile(person)
  await Promise.all([phone.files.remove(snapshotFile(person)), db.write('DELETE FROM jobs')])
}
