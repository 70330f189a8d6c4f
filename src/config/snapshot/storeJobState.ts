import { isSecret } from '../../core/bytes/secrets.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { turns } from '../../platform/turns.ts'
import { appState } from '../../records/app/appState.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { jobList, joblist, type RouteItem } from '../../records/route/jobList.ts'
import { db } from '../db.ts'
import { getPeopleID } from '../signIn.ts'
import { SNAPSHOT_PARTS } from './snapshotParts.ts'

const { after, cancel } = ownTimers()

const writer = record(() => ({ lastStoreJobState: 0 }))
const inTurn = turns()

const PUT_OFF = 'snapshot that came too soon'

/** Passwords and codes are left blank. */
const jsonOf = (state: unknown): string =>
  JSON.stringify(state, (name, value) => (isSecret(name) && typeof value === 'string' ? '' : value))

export const snapshotFile = (peopleID: number): FilePath => `storage/memsnap-${peopleID}.txt`

/** A desktop browser has no files that last. */
export const hasFiles = async () => (await phone.device.details()).platform !== 'browser'

/**
 * Stores a snapshot of what the app knows, for its next run. It does so once a minute at most, unless it is `forced`. A call that comes too
 * soon returns at once, and the snapshot follows when the minute is over. If a write fails, the last snapshot stays.
 */
export async function storeJobState(forced?: 'forced'): Promise<void> {
  const peopleID = getPeopleID()
  if (!appState.memorySnapShotLoaded || eldSummaryObj.days.length === 0 || peopleID <= 0) return
  const age = timeSince(writer.lastStoreJobState)
  if (age < MINUTE && !forced) return after(PUT_OFF, MINUTE - age, () => void storeJobState())

  cancel(PUT_OFF)
  writer.lastStoreJobState = Date.now()
  await inTurn(async () => ((await hasFiles()) ? storeFile(peopleID) : storeRow()))
}

async function storeFile(peopleID: number): Promise<void> {
  const file = snapshotFile(peopleID)
  deviceLog(`storeJobStateMobile: file system open: ${file}`, 'always')
  await phone.files.write(file, SNAPSHOT_PARTS.map(({ take }) => `${jsonOf(take())}\n`).join(''))
}

async function storeRow(): Promise<void> {
  deviceLog(`Saving Job State for ${joblist().length} jobs`)
  const parts = SNAPSHOT_PARTS.filter(({ column }) => column)
  const columns = parts.map(({ column }) => column).join(', ')
  const places = parts.map(() => '?').join(', ')
  await db.transact([
    { sql: 'DELETE FROM jobs' },
    {
      sql: `INSERT INTO jobs (colid, ${columns}) VALUES (1, ${places})`,
      values: parts.map(({ take }) => jsonOf(take())),
    },
  ])
}

/** The app's state for a support ticket. Instructions for the stops are left out: they are the customers'. */
export function getJobState(): string {
  const quiet = (item: RouteItem) => ({ ...item, JobInstructions: '' })
  const shown: Record<string, unknown> = {
    jobs: joblist().map(quiet),
    daylist: jobList.daylist.map((day) => ({ ...day, weekDayItems: day.weekDayItems.map(quiet) })),
  }
  const members = SNAPSHOT_PARTS.filter(
    ({ name }) => !['joblistAll', 'unassignedDriving'].includes(name),
  ).map(({ name, take }) => `"${name}": ${jsonOf(shown[name] ?? take())}`)
  return `{${members.join(',')}}`
}
