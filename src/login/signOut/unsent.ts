// The driver's records on this phone that the carrier doesn't have yet.
import { db } from '../../config/db.ts'
import { configText } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { allQueues, ofDriver, type QueueTable } from '../../core/queues.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { isProfileUntold } from '../../server/settings/settingsRequest.ts'
import { ofNamedTrucks } from '../../upload/engine/lines.ts'
import { unsentDays } from '../../upload/log/logDays.ts'

type Subject = Pick<QueueTable, 'name' | 'holdsDriver' | 'isReady' | 'refused'> & {
  key: string
  count(): number | Promise<number>
}

/** Number of unsent records. Key: `key` of the subject. */
export type Unsent = Record<string, number>

/**
 * Without the rows of the job clock, which are never sent. Records about a truck or stop that was created on the phone count,
 * too: they are sent once the carrier has given it a number.
 */
const subjects = (): Subject[] => [
  { key: 'elog', name: 'Days of your log', holdsDriver: 'until it is sent', count: countLog },
  ...allQueues()
    .filter(({ holdsDriver }) => holdsDriver !== 'never')
    .map((queue) => ({ ...queue, key: queue.table, count: () => count(queue.table, ofDriver(queue)) })),
  {
    key: 'stopTimes',
    name: 'Times at your stops',
    holdsDriver: 'for a minute',
    count: () => (configText('WAITING_ROUTE_TIMES') ? 1 : 0),
  },
  {
    key: 'setUp',
    name: 'Your settings',
    holdsDriver: 'for a minute',
    count: () => Number(isProfileUntold()),
  },
  { key: 'periodic', name: 'Engine records', holdsDriver: 'until it is sent', count: countEngineRecords },
]

export const unsentSubjects = (unsent: Unsent) => subjects().filter(({ key }) => unsent[key] > 0)

/** The carrier has refused all waiting records of this subject, so they would never be sent. */
export const isRefused = ({ key, refused }: Subject, unsent: Unsent) => unsent[key] <= (refused?.() ?? 0)

/** A table can't be read, so the number of its records is unknown. */
const UNKNOWN = Number.POSITIVE_INFINITY

export async function countUnsent(): Promise<Unsent> {
  const counts = subjects().map(async ({ key, count }) => [key, await count()])
  return Object.fromEntries(await Promise.all(counts))
}

async function count(table: string, condition: string, more: number[] = []): Promise<number> {
  const sql = `SELECT count(*) AS count FROM ${table} WHERE ${condition}`
  const found = await db.tryRead<{ count: number }>(sql, [getPeopleID(), ...more])
  return found.ok ? found.value[0].count : UNKNOWN
}

/** Also counts duties that were chosen while the phone's clock was behind: they come into the log once the clock is right. */
async function countLog(): Promise<number> {
  const days = await unsentDays(getPeopleID())
  const isWaiting = !['', '[]'].includes(configText('WAITING_DUTY_CHANGES'))
  return (days?.length ?? UNKNOWN) + Number(isWaiting)
}

/** Engine records of all drivers, as the truck's count. Why `?1 = ?1`, `ofDriver` tells. */
function countEngineRecords(): Promise<number> {
  const { isNamed, refused } = ofNamedTrucks()
  return count('periodic', `?1 = ?1 AND uploaded = 0 AND transtime <> -1 AND ${isNamed}`, refused)
}

/** Number of the last check. The first one is 0. */
export const LAST_CHECK = 15
const LAST_CHANCE = 14

/** The `kind` of an office's order by which the driver may leave without the records that can be waived. */
const WAIVED = 2

/** Whether the driver can be signed out after this check. At check 14 some unsent records no longer keep him. */
export async function mayLeave(unsent: Unsent, check: number, kind?: number): Promise<boolean> {
  const left = unsentSubjects(unsent)
  if (left.length === 0) return true
  const isHeld = left.some((one) => one.holdsDriver === 'until it is sent' && !isRefused(one, unsent))
  if (check !== LAST_CHANCE || isHeld) return false
  if (kind === WAIVED) return true
  const needed = left
    .filter(({ holdsDriver }) => holdsDriver === 'unless waived')
    .map(({ key, isReady = 'true' }) => count(key, `peopleid = ?1 AND waived IS NULL AND ${isReady}`))
  return (await Promise.all(needed)).every((waiting) => waiting === 0)
}

/** The driver leaves without these records. They go on waiting, but don't keep him at his next sign-out: the carrier may never take them. */
export const waiveUnsent = (): Statement[] =>
  allQueues()
    .filter(({ holdsDriver }) => holdsDriver === 'unless waived')
    .map(({ table }) => ({
      sql: `UPDATE ${table} SET waived = 1 WHERE peopleid = ?`,
      values: [getPeopleID()],
    }))
