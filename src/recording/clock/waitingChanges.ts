// Duty changes that were made while the clock was behind. They are kept with the settings until it can tell their time.
// It is 9:00, the clock shows 7:00, and the log goes until 8:30. The driver goes on duty: `at` 7:00, `lag` 1:30, as it can't be earlier than 8:30.
// An hour later the clock is set right, and shows 10:00. So he went on duty at 9:00 (`rightAt`), and the log tells that.
import { markRaw } from 'vue'
import { dutySince } from '../../config/facts/dutySince.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { following, said, saidAt } from '../../elog/rows/claim.ts'
import { type DayRow, planTo } from '../../elog/rows/dayRows.ts'
import { BY_HAND, duty } from '../../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { afterPause, type Pause } from '../../records/log/pause.ts'
import { movedTo, type Running } from '../minute/runningDuty.ts'
import { presentDuty, tellChange } from '../todaysLog.ts'
import { layInto } from './layInto.ts'
import {
  clockFellBehind,
  clockLag,
  isClockBehind,
  newestLogMinute,
  type Reckoning,
  reckonTime,
} from './trustedClock.ts'

type Waiting = {
  before: Running
  present: Running
  /** When the change was made, by the wrong clock. */
  at: number
  /** By how much that clock was behind, at least. */
  lag: number
  /** When the change was made, by the right clock. Undefined until that is known. */
  rightAt?: number
  /**
   * The change is a start of the app, with its driver at work. The app hadn't run since this time; for how long, only the right clock
   * tells.
   */
  awaySince?: number
  /** Of the first change of a wait: the last minute in which the app was awake by the right clock. */
  awakeAt?: number
}

type Due = Reckoning & { change: Waiting }

const waiting = record(() => ({ due: markRaw([] as Due[]) }))

const stored = (): Waiting[] => JSON.parse(configText('WAITING_DUTY_CHANGES') || '[]')
const asSetting = (changes: Waiting[]) => ({ WAITING_DUTY_CHANGES: JSON.stringify(changes) })
const store = (changes: Waiting[]) => storeSettings(asSetting(changes))

const earliestTime = ({ at, lag }: Waiting) => at + lag

/** A change is never earlier than the `last` one, whatever was done to the clock in between. */
const lagAfter = (last?: Waiting) =>
  last ? Math.max(clockLag(), last.lag, earliestTime(last) - Date.now()) : clockLag()

export async function tellWhenClockIsRight(
  before: Running,
  present: Running,
  awakeAt?: number,
): Promise<void> {
  const change = { before, present, awakeAt, at: Date.now(), lag: lagAfter(stored().at(-1)) }
  void store([...stored(), change])
  comesDue({ change, ...(await reckonTime()) })
}

/** Goes on with the changes that the last run left waiting. */
export function resumeWaitingChanges(lastTimeInApp: number): void {
  const left = withEndOfRun(stored(), lastTimeInApp)
  const lag = lagAfter(left.at(-1))
  const changes = [...left, ...startAtWork(left.at(-1), lag)]
  if (changes.length > 0) void store(changes)
  for (const change of changes) void reckonLeftChange(change, lag, changes.at(-1)!)
  // The running duty waits like a change. If the app is killed meanwhile, nothing else tells that duty.
  clockFellBehind.on(() => isAtWork() && stored().length === 0 && keepRunningDuty())
}

/** False right after a sign-in: the driver's duty is known only once his log has been read. */
const isAtWork = () => duty.currentDuty > SLEEPER && dutySince() !== undefined
const keepRunningDuty = () => tellWhenClockIsRight(presentDuty(), presentDuty(), newestLogMinute())

function withEndOfRun(left: Waiting[], lastTimeInApp: number): Waiting[] {
  const last = left.at(-1)
  if (!last) return []
  const at = Math.max(last.at, lastTimeInApp)
  const rightAt = last.rightAt && Math.max(last.rightAt, newestLogMinute())
  return [...left, { before: last.present, present: presentDuty(), at, lag: last.lag, rightAt }]
}

function startAtWork(last: Waiting | undefined, lag: number): Waiting[] {
  if (!isClockBehind() || !isAtWork()) return []
  const change = { before: presentDuty(), present: presentDuty(), at: Date.now(), lag }
  // The clock has run on since the last change, and so has measured how long the app was off.
  if (last?.lag === lag) return [change]
  return [{ ...change, awaySince: last ? earliestTime(last) : newestLogMinute() }]
}

/**
 * If the clock was set while the app didn't run, nobody knows by how much. Then the earliest possible time of a change counts, moved back
 * so far that the `last` change isn't in the future.
 */
async function reckonLeftChange(change: Waiting, presentLag: number, last: Waiting): Promise<void> {
  const hasRunOn = isClockBehind() && change.lag === presentLag
  const { at, toldUntil } = await reckonTime(Math.max(Date.now() - change.at, 0))
  if (change.rightAt) return comesDue({ change, at: change.rightAt, toldUntil: 0 })
  const earliest = earliestTime(change) - Math.max(earliestTime(last) - Date.now(), 0)
  comesDue({ change, at: hasRunOn ? at : earliest, toldUntil })
}

/** Collects the changes whose times become known together. They go into the log in their order: each ends the duty of the one before. */
function comesDue(due: Due): void {
  if (waiting.due.push(due) === 1) void Promise.resolve().then(() => tellAll(waiting.due.splice(0)))
}

function tellAll(all: Due[]): void {
  const drives = all.map((due, place) => drivingInToldTime(due, all[place + 1]))
  const added = addDriving(drives.flat())
  fixTimes(all)
  for (const [place, due] of all.entries()) {
    // This driving was over before the log's last minute, and has been added already. Told as a change, it would take that minute, too.
    const isOver = drives[place].length > 0 && all[place + 1]?.at < due.toldUntil + MINUTE
    void (isOver ? added : tellAt(timeInLog(due), due.change)).then(() => store(stored().slice(1)))
  }
}

const timeInLog = ({ at, toldUntil }: Due) => Math.max(at, toldUntil)

async function tellAt(at: number, change: Waiting): Promise<void> {
  const { before, awaySince, awakeAt = at } = change
  const meanwhile =
    awaySince === undefined
      ? duringPause(before, { from: awakeAt + MINUTE, to: at, isSleep: true })
      : duringPause(before, { from: awaySince, to: at })
  if (meanwhile !== before) void tell(meanwhile.since!, before, meanwhile)
  await tell(at, meanwhile, saidThen(change, at))
}

/** The driver said his new duty when he made the change, whatever the clock showed. */
const saidThen = ({ at, present }: Waiting, rightAt: number): Running => {
  const saidWith = saidAt(present.row)
  const isSaidNow = saidWith === roundLastMin(at) || saidWith > rightAt
  return isSaidNow ? { ...present, row: said(present.row, rightAt) } : present
}

const tell = (at: number, before: Running, present: Running) =>
  tellChange(movedTo(before, at), movedTo(present, at))

/** The duty that followed `before`, if the app didn't run or slept until the clock was right. */
function duringPause(before: Running, pause: Pause): Running {
  const { row, moveType, since = 0 } = before
  // What the driver had chosen by then isn't known any more.
  const word = { chosenDuty: ON_DUTY, chosenAt: 0, movedAt: 0 } as const
  const did = { duty: row.status as Duty, moveType, moveOrigin: BY_HAND, since, ...word } as const
  const doing = afterPause(did, pause)
  if (doing === did) return before
  return { ...doing, row: following({ ...row, status: doing.duty, eventstatus: RECORDED }, row) }
}

/** Stores the times of the changes. If the app is killed now, its next run puts the rest into the log at the same times. */
function fixTimes(all: Due[]): void {
  const times = all.filter(({ change }) => !change.rightAt).map(timeInLog)
  if (times.length === 0) return
  const changes = stored().map((change) => ({ ...change, rightAt: change.rightAt ?? times.shift() }))
  void storeSettings({ ...asSetting(changes), NEWEST_LOG_MINUTE: roundLastMin(Date.now()) })
}

/**
 * The log takes no change before its last minute, so late changes all fall into that one. Driving between them is added by itself, as this
 * row.
 */
function drivingInToldTime({ change, at, toldUntil }: Due, next?: Due): DayRow[] {
  const { row } = movedTo(change.present, at)
  const endtime = Math.min(roundLastMin(next?.at ?? toldUntil), toldUntil)
  return row.status === DRIVING && row.starttime < endtime ? [{ ...row, endtime }] : []
}

async function addDriving(drives: DayRow[]): Promise<void> {
  if (drives.length === 0) return
  await changeDay(0, (rows) => planTo(rows, layInto(rows, drives)), { lastDay: Date.now() })
  const times = drives.map(
    (row) =>
      `${formatDate(row.starttime, 'MM/DD/YYYY HH:mm')} to ${formatDate(row.endtime, 'MM/DD/YYYY HH:mm')}`,
  )
  void saveEldEdits(`Added driving done while the clock was behind the log: ${times.join(', ')}`, {
    type: AUDIT_NOTE,
  })
}
