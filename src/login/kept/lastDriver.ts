import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, type Settings } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { LAST_SIGNATURE } from '../../core/screen/tempFiles.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { LOG_END, setClockDaysAside } from '../../upload/clockDays.ts'

/** Their rows don't say whose they are. */
const WORK_OF_NOBODY = ['clocklog', 'routedetails']

/** What he made keeps its id for whatever names it. */
const WAITS_FOR_HIM = [
  'unscheduledstop',
  'signature',
  'picture',
  'newassets',
  'newjob',
  'jobratelog',
  'sendqueue',
]

/**
 * A driver has signed out before the carrier had all of his work, or his key was rejected. That work waits for him: it would
 * go to the server as the next one's.
 */
export async function setLastWorkAside(): Promise<void> {
  const lastDriver = configNumber('PERSON_ID')
  await setClockDaysAside(lastDriver)
  // An officer would take it for the next driver's.
  await phone.files.remove(LAST_SIGNATURE)
  await db.transact([
    // A billed time that ran ended with his log.
    {
      sql: `UPDATE jobratelog SET stoptimer = max(starttimer, ${LOG_END})
        WHERE peopleid IS NULL AND stoptimer IS NULL`,
      values: [lastDriver],
    },
    ...WORK_OF_NOBODY.map((table) => ({ sql: `DELETE FROM ${table}` })),
    ...WAITS_FOR_HIM.map((table) => ({
      sql: `UPDATE ${table} SET peopleid = ? WHERE peopleid IS NULL`,
      values: [lastDriver],
    })),
  ])
}

/** The stop times that the carrier hasn't heard are exchanged for those that this driver had left here. */
export function routeTimesOf(nextDriver: number): Settings {
  const times: Reply = {
    ...objectOf(fromJson(configText('ROUTE_TIMES_OF_OTHERS'))),
    [configNumber('PERSON_ID')]: configText('WAITING_ROUTE_TIMES'),
  }
  const others = Object.entries(times).filter(([driver, waiting]) => Number(driver) !== nextDriver && waiting)
  return {
    WAITING_ROUTE_TIMES: textOf(times[nextDriver]),
    ROUTE_TIMES_OF_OTHERS: JSON.stringify(Object.fromEntries(others)),
  }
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
