import { watch } from 'vue'
import { agreeIfNew, agreeOn } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { signal } from '../core/signal.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { getHomeTimeZone } from '../core/time/clock.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { ownTimers, wait } from '../core/time/timers.ts'
import type { SqlResult, Statement } from '../platform/storage/database.ts'
import { done } from '../platform/tried.ts'
import { type ElogRow, INTERMEDIATE_LOG, type NewElogRow } from '../records/log/elogRow.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { cutsDriving } from './plans/cutsDriving.ts'
import { agreedDay } from './rows/agreedDay.ts'
import { completed } from './rows/completed.ts'
import { type DayPlan, type DayRow, hasSpan, isSameRow } from './rows/dayRows.ts'
import { certificationOf, deleteRow, insertRow, queueDay, readRows, updateRow } from './rows/elogTable.ts'
import { heardOf, isSameEvent, isWaiting } from './rows/heard.ts'
import { NO_ZONE } from './rows/newRow.ts'
import { logUploadWanted } from './uploadWanted.ts'

const { after } = ownTimers()

export const NO_CHANGE: DayPlan = { inserts: [], updates: [], deletes: [] }

/**
 * `locked`: the plan would change a certified day. Nothing was changed.
 * `driving stands`: the plan would shorten or remove recorded driving, and its caller names no right to. Nothing was changed.
 * `failed`: the database couldn't take this change, or an earlier one. It stays queued and is tried again, unless it was asked for `once`.
 */
export type DayChange = 'changed' | 'unchanged' | 'locked' | 'driving stands' | 'failed'

/** The reasons for which recorded driving may be shortened or removed. */
export type DrivingRight =
  /** The log tells the present minute up to its end, before it is over. The driver may stop within it. */
  | 'minute told ahead'
  /** The driving leaves the phone, and stays on the server. */
  | 'kept by the server'
  /** The carrier has the last word. */
  | 'copy of the server'
  /** The driving was a yard move, or personal conveyance where the carrier allows that. */
  | 'special move'
  /** Both drivers of a team had this drive in their logs, and this one says that he didn't drive. */
  | 'co-driver drove'
  | 'AOBRD day'

export type ChangeOptions = {
  /** The last log day, for a change of several days. They change in one transaction. */
  lastDay?: number
  /** A failed change isn't tried again: the caller hears of it, and decides anew. */
  once?: boolean
  /**
   * Changes certified days, too. Only for taking a certification back, for the server's rows, for moving rows to their right day, and for the
   * repair of a defect, which no driver certifies.
   */
  evenCertified?: boolean
  /** Doesn't wait for a log download to end. Only for the download itself, and for what it may wait for. */
  evenDuringDownload?: boolean
  /** Stores the rows as the plan gives them, with `uploaded` as it is: the day isn't queued for the server. */
  asGiven?: boolean
  mayCutDriving?: DrivingRight
  /** The plan also sees rows that were written while nobody was signed in. Those that it updates become the driver's. */
  withOwnerless?: boolean
  /** The plan also sees the carrier's copy of the day, as phone and carrier last agreed on it. */
  withAgreed?: boolean
  /** Stored in the same transaction: with the change, or not at all. */
  alongside?: Statement[]
}

/** For changes that only bring the phone's log and the server's in step. They may not cut driving. */
export const IN_STEP_WITH_SERVER = { evenCertified: true, evenDuringDownload: true, asGiven: true }

export const TAKEN_FROM_SERVER = {
  ...IN_STEP_WITH_SERVER,
  withAgreed: true,
  mayCutDriving: 'copy of the server',
} as const

type Plan = (rows: ElogRow[], agreed?: DayRow[]) => DayPlan

type Change = {
  driver: number
  day: number
  plan: Plan
  options: ChangeOptions
}

/**
 * A log day of the signed-in driver has changed. `rows`: all rows of the day, as they are stored now. `isNews`: the carrier doesn't know
 * the change yet, and the day goes up at once.
 */
export const logChanged = signal<{ day: number; rows: ElogRow[]; isNews: boolean }>()

const RETRY = 10 * SECOND
/** A log download that takes longer has died. Changes of the log wait no longer for it. */
const LONGEST_DOWNLOAD = 2 * MINUTE

let last: Promise<unknown> = Promise.resolve()
const failed: Change[] = []
const underWay = new Set<Promise<DayChange>>()

/** The signed-in driver's rows of a log day, or of several days up to `lastDay`, by start time. */
export function readDay(
  day: number,
  { lastDay = day }: Pick<ChangeOptions, 'lastDay'> = {},
): Promise<ElogRow[]> {
  const { sql, values } = readRows({ driver: getPeopleID(), from: day, to: lastDay })
  return db.read(sql, values)
}

/**
 * The only way to write log rows. It reads the day, asks `plan` what to change, and stores all of that or nothing. Changes are made one
 * after the other. A changed day goes to the server again, whole.
 */
export async function changeDay(day: number, plan: Plan, options: ChangeOptions = {}): Promise<DayChange> {
  const outcome = enqueue({ driver: getPeopleID(), day, plan, options })
  underWay.add(outcome)
  return outcome.finally(() => underWay.delete(outcome))
}

async function enqueue(change: Change): Promise<DayChange> {
  if (!change.options.evenDuringDownload) await logDownloaded()
  return inTurn(async () => {
    // A later change builds on the earlier ones, and never overtakes them.
    const outcome = (await retryFailed()) ? await apply(change) : 'failed'
    if (outcome === 'failed' && !change.options.once) {
      failed.push(change)
      retrySoon()
    }
    return outcome
  })
}

/** Call before the app ends. False when a change is still in memory only. */
export async function storeWaitingChanges(): Promise<boolean> {
  await Promise.allSettled(underWay)
  return inTurn(retryFailed)
}

/** Resolves when no log is being downloaded. What the driver does meanwhile is added to the downloaded log. */
export async function logDownloaded(): Promise<void> {
  if (!logLoading.getElogActive) return
  const ended = new Promise<void>((resolve) => {
    watch(
      () => logLoading.getElogActive,
      () => resolve(),
      { once: true, flush: 'sync' },
    )
  })
  await Promise.race([ended, wait(LONGEST_DOWNLOAD)])
}

/** Tries the failed changes again, oldest first. True when none is left. */
async function retryFailed(): Promise<boolean> {
  while (failed.length > 0) {
    const outcome = await apply(failed[0]).catch((fault) =>
      deviceLog(`changeDay: Retry failed, ${fault}`, 'always'),
    )
    if (outcome === 'failed') return false
    failed.shift()
  }
  return true
}

function retrySoon(): void {
  after('failed log changes', RETRY, async () => (await inTurn(retryFailed)) || retrySoon())
}

function inTurn<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
  const outcome = last.then(work)
  last = outcome.catch(() => undefined)
  return outcome
}

async function apply(change: Change): Promise<DayChange> {
  const { driver, day, options } = change
  const { lastDay = day, withOwnerless } = options
  const { sql, values } = readRows({ driver, from: day, to: lastDay, withOwnerless })
  const rows = await db.tryRead<ElogRow>(sql, values)
  const agreed = options.withAgreed ? await agreedDay(driver, day) : done(undefined)
  return rows.ok && agreed.ok ? store(change, rows.value, agreed.value) : 'failed'
}

/** Leaves out events that the log has already: two parts of the app may see the same one, and a driver may tap twice. */
function withoutDoubles(rows: ElogRow[], plan: DayPlan): DayPlan {
  const replaced = new Set([...plan.deletes, ...plan.updates].map(({ rowid }) => rowid))
  const staying = [...rows.filter(({ rowid }) => !replaced.has(rowid)), ...plan.updates]
  return { ...plan, inserts: plan.inserts.filter((row) => !staying.some((other) => isDouble(row, other))) }
}

/** The rules write texts into a stored duty's `violation`. A new row without such a text is its double all the same. */
const isDouble = (row: NewElogRow, other: ElogRow) =>
  hasSpan(row)(other) && isSameEvent(row.violation ? row : { ...row, violation: other.violation }, other)

async function store(change: Change, rows: ElogRow[], agreed?: DayRow[]): Promise<DayChange> {
  const { driver, options } = change
  const plan = withoutDoubles(rows, change.plan(rows, agreed))
  const changed = [...plan.inserts, ...plan.updates, ...plan.deletes]
  if (changed.length === 0 && !plan.agreed) return 'unchanged'
  if (!options.mayCutDriving && cutsDriving(rows, plan)) return 'driving stands'

  const days = [...new Set(changed.map(({ logdate }) => logdate))]
  const stored = await db.transact(statementsOf(change, plan, days, rows))
  if (!stored.ok) return stored.why === 'refused' ? 'locked' : 'failed'

  if (changed.length === 0) return 'unchanged'
  if (!options.asGiven) trace(plan)
  const isShown = driver === getPeopleID()
  const isNews = isShown && !isInStep(options) && !isOfNextMinute(rows, plan)
  if (isShown && !changesOnly(MARKS, rows, plan)) tell(days, stored.value.slice(-days.length), isNews)
  if (isNews) sendSoon()
  return 'changed'
}

/** Only the upload reads these columns: who shows the log needn't hear of a change in them. */
const MARKS = ['forceoff'] as const
/** These change each minute: a duty goes on, and a violation with it. */
const NEXT_MINUTE = [...MARKS, 'endtime', 'violation'] as const

/** Whether nothing has happened but that time went on. That, and the hourly position, wait for the next upload. */
function isOfNextMinute(rows: ElogRow[], { inserts, updates, deletes }: DayPlan): boolean {
  const isNews = ({ status }: NewElogRow) => status !== INTERMEDIATE_LOG
  const news = { inserts: inserts.filter(isNews), updates: updates.filter(isNews), deletes }
  return changesOnly(NEXT_MINUTE, rows, news)
}

function changesOnly(
  names: readonly (keyof ElogRow)[],
  rows: ElogRow[],
  { inserts, updates, deletes }: DayPlan,
): boolean {
  const isSame = (row: ElogRow) => {
    const old = rows.find(({ rowid }) => rowid === row.rowid)
    return old && isSameRow(old, { ...row, ...Object.fromEntries(names.map((name) => [name, old[name]])) })
  }
  return inserts.length + deletes.length === 0 && updates.every(isSame)
}

const isInStep = ({ asGiven, evenDuringDownload }: ChangeOptions) => asGiven && evenDuringDownload

/** Waits two seconds, since a second change mostly follows at once: the name of a new duty's town. */
const sendSoon = () =>
  after('upload of a changed log', 2 * SECOND, () => logUploadWanted.emit({ source: 'addNewDuty' }))

function trace({ inserts, deletes }: DayPlan): void {
  const timesOf = ({ status, starttime, endtime }: NewElogRow) =>
    `starttime = ${formatDate(starttime, 'MM/DD/YYYY HH:mm:ss')}, endtime = ${formatDate(endtime, 'MM/DD/YYYY HH:mm:ss')}, status = ${status}`
  for (const row of deletes) deviceLog(`Removed Elog Record with ${timesOf(row)}`)
  for (const row of inserts) deviceLog(`insertElog: ${timesOf(row)}`)
}

function tell(days: number[], read: SqlResult[], isNews: boolean): void {
  for (const [place, day] of days.entries())
    logChanged.emit({ day, rows: read[place].rows as ElogRow[], isNews })
}

function statementsOf(
  { driver, day, options }: Change,
  plan: DayPlan,
  days: number[],
  before: ElogRow[],
): Statement[] {
  const { evenCertified, asGiven, alongside = [] } = options
  const changed = <Row extends NewElogRow>(row: Row): Row => ({ ...row, uploaded: heardOf(row, before) })
  const inserts = asGiven ? plan.inserts : plan.inserts.map(completed).map(changed)
  const updates = asGiven ? plan.updates : plan.updates.map(changed)
  const locks = days.map((day) => ({
    ...certificationOf(driver, day),
    refuseWhenFound: true as const,
  }))
  const heardDays = days.flatMap((day) => {
    const rows = before.filter(({ logdate }) => logdate === day)
    const isHeard = rows.length > 0 && !rows.some(isWaiting)
    return isHeard ? [agreeIfNew('log', day, rows, driver)] : []
  })
  return [
    ...(evenCertified ? [] : locks),
    ...(asGiven ? [] : heardDays),
    ...plan.deletes.map((row) => deleteRow(row)),
    ...updates.map((row) => updateRow({ ...row, peopleid: driver })),
    ...inserts.map((row) => insertRow({ ...row, peopleid: driver, timezone: zoneOf(row) })),
    ...(asGiven ? [] : days.map((day) => queueDay(driver, day))),
    ...alongside,
    ...(plan.agreed ? agreeOn('log', day, plan.agreed, driver) : []),
    // Read in the same transaction, for `logChanged`.
    ...days.map((day) => readRows({ driver, from: day, to: day })),
  ]
}

/** A new row gets the phone's present time zone. A row that comes from elsewhere keeps its own. */
const zoneOf = ({ timezone }: NewElogRow) => (timezone === NO_ZONE ? getHomeTimeZone() : timezone)
