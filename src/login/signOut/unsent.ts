// What the phone still holds of the driver's, and the carrier doesn't have.
import { db } from '../../config/db.ts'
import { configText } from '../../config/settings.ts'
import { getPeopleID, IS_OWN } from '../../config/signIn.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { isProfileUntold } from '../../server/settings/settingsRequest.ts'
import { ofNamedTrucks } from '../../upload/engine/lines.ts'
import { unsentDays } from '../../upload/log/logDays.ts'

/** Nobody ever sends a row of these tables that names no driver. */
const NAMES_HIM = 'peopleid = ?1'
/** These rows don't say whose they are. */
const IS_ANYBODYS = '?1 = ?1'

/**
 * The job clock's rows aren't among them: they go nowhere. What was made on the phone counts, too: it goes when the carrier
 * has named that.
 */
const WAITING = {
  clockdaylog: IS_OWN,
  signature: IS_OWN,
  routedetails: IS_ANYBODYS,
  unscheduledstop: IS_OWN,
  picture: `${IS_OWN} AND pictime > 0`,
  assetlog: NAMES_HIM,
  jobratelog: IS_OWN,
  newassets: IS_OWN,
  sendqueue: IS_OWN,
  newjob: IS_OWN,
  sendarrival: NAMES_HIM,
  manifestupdate: NAMES_HIM,
  initodometer: NAMES_HIM,
}

export type Subject = keyof typeof WAITING | 'elog' | 'periodic' | 'stopTimes' | 'setUp'
export type Unsent = Record<Subject, number>

/** Nobody knows how many wait: a table can't be read. */
const UNKNOWN = Number.POSITIVE_INFINITY

/** Log days, engine records and rows of the queues. */
export async function countUnsent(): Promise<Unsent> {
  const counts = Object.entries(WAITING).map(async ([table, condition]) => [
    table,
    await count(table, condition),
  ])
  const [elog, periodic, queues] = await Promise.all([countLog(), countEngineRecords(), Promise.all(counts)])
  const stopTimes = configText('WAITING_ROUTE_TIMES') ? 1 : 0
  return { elog, ...Object.fromEntries(queues), stopTimes, setUp: Number(isProfileUntold()), periodic }
}

async function count(table: string, condition: string, more: number[] = []): Promise<number> {
  const sql = `SELECT count(*) AS count FROM ${table} WHERE ${condition}`
  const found = await db.tryRead<{ count: number }>(sql, [getPeopleID(), ...more])
  return found.ok ? found.value[0].count : UNKNOWN
}

/** A duty that was changed while the phone's clock was behind joins the log only when that is right. */
async function countLog(): Promise<number> {
  const days = await unsentDays(getPeopleID())
  const isWaiting = !['', '[]'].includes(configText('WAITING_DUTY_CHANGES'))
  return (days?.length ?? UNKNOWN) + Number(isWaiting)
}

function countEngineRecords(): Promise<number> {
  const { isNamed, refused } = ofNamedTrucks()
  return count('periodic', `${IS_ANYBODYS} AND uploaded = 0 AND transtime <> -1 AND ${isNamed}`, refused)
}

/** So many checks follow the first one. */
export const LAST_CHECK = 15
const LAST_CHANCE = 14

/** Without these nobody leaves; without the others, when the office asks for it in this way. */
const ALWAYS_NEEDED: Subject[] = ['routedetails', 'elog', 'periodic']
const USUALLY_NEEDED = ['clockdaylog', 'assetlog', 'newassets'] as const
const WITHOUT_THEM = 2

/** Whether the driver can be signed out after this check. Near the end some things no longer hold him. */
export async function mayLeave(unsent: Unsent, check: number, kind?: number): Promise<boolean> {
  if (Object.values(unsent).every((waiting) => waiting === 0)) return true
  if (check !== LAST_CHANCE || ALWAYS_NEEDED.some((subject) => unsent[subject] > 0)) return false
  if (kind === WITHOUT_THEM) return true
  const needed = USUALLY_NEEDED.map((table) => count(table, `${WAITING[table]} AND waived IS NULL`))
  return (await Promise.all(needed)).every((waiting) => waiting === 0)
}

/** He leaves without them. They wait for him, but what the carrier never takes must not keep him here the next time. */
export const waiveUnsent = (): Statement[] =>
  USUALLY_NEEDED.map((table) => ({
    sql: `UPDATE ${table} SET waived = 1 WHERE ${WAITING[table]}`,
    values: [getPeopleID()],
  }))
