import { db } from '../config/db.ts'
import { storeSettings } from '../config/settings.ts'
import { snapshotFile } from '../config/storeJobState.ts'
import { phone } from '../platform/phone.ts'

/** Their rows don't say whose they are. */
const WORK_OF_NOBODY = [
  'clocklog',
  'clockdaylog',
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
 * one's. His log and his inspections wait for him.
 */
export async function dropWorkOfLastDriver(): Promise<void> {
  await db.transact(WORK_OF_NOBODY.map((table) => ({ sql: `DELETE FROM ${table}` })))
  await storeSettings({
    CLOCK_IN: 0,
    CLOCK_IN_DAY: 0,
    JOB_ID: 0,
    SCHEDULE_ID: 0,
    ROUTEDETAIL_ID: 0,
    SPECIAL_MOVE_TYPE: 0,
    TAKING_BREAK: 0,
    SEND_EMAIL_LIST: '',
  })
}

/** It is older than what the server says at a login. In a desktop browser there is one for everybody. */
export async function dropSnapshot(person: number): Promise<void> {
  await Promise.all([phone.files.remove(snapshotFile(person)), db.write('DELETE FROM jobs')])
}
