import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { LAST_SIGNATURE } from '../../core/screen/tempFiles.ts'
import { phone } from '../../platform/phone.ts'
import { textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { setClockDaysAside } from '../../upload/clockDays.ts'

/** Their rows don't say whose they are. */
const WORK_OF_NOBODY = ['clocklog', 'routedetails', 'jobratelog', 'sendqueue']

/** His stops, and what he had signed and photographed there. A trailer that he made keeps its id for his inspections. */
const WAITS_FOR_HIM = ['unscheduledstop', 'signature', 'picture', 'newassets']

/**
 * Who logs out sends his work first. What a driver left behind whose key was rejected would go to the server as the next
 * one's. His log, his working days, his stops, his inspections and his deliveries wait for him.
 */
export async function dropWorkOfLastDriver(): Promise<void> {
  const lastDriver = configNumber('PERSON_ID')
  await setClockDaysAside(lastDriver)
  // An officer would take it for the next driver's.
  await phone.files.remove(LAST_SIGNATURE)
  await db.transact([
    ...WORK_OF_NOBODY.map((table) => ({ sql: `DELETE FROM ${table}` })),
    ...WAITS_FOR_HIM.map((table) => ({
      sql: `UPDATE ${table} SET peopleid = ? WHERE peopleid IS NULL`,
      values: [lastDriver],
    })),
  ])
}

/** It is older than what the server says at a login. In a desktop browser there is one for everybody. */
export async function dropSnapshot({ PeopleID, USERKEY, CompanyID }: Reply): Promise<void> {
  const person = wholeOf(PeopleID)
  // Nobody is signed in yet.
  const sender = {
    USERKEY: textOf(USERKEY),
    USERNAME: person,
    PEOPLEID: person,
    COMPANYID: wholeOf(CompanyID),
  }
  await uploadMemSnapBackupFile(person, sender)
  await Promise.all([phone.files.remove(snapshotFile(person)), db.write('DELETE FROM jobs')])
}
