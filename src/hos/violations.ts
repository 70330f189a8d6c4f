import { isConfigTrue } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { signal } from '../core/signal.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { ownTimers, wait } from '../core/time/timers.ts'
import { isDue, timeSince } from '../core/time/timeSince.ts'
import { changeDay, NO_CHANGE } from '../elog/changeDay.ts'
import { planTo } from '../elog/rows/dayRows.ts'
import { agExemption } from '../records/log/agExemption.ts'
import { eLogData } from '../records/log/eLogData.ts'
import type { ElogRow } from '../records/log/elogRow.ts'
import { areHoursKnown, hoursLeft, unknownHours } from '../records/log/hoursLeft.ts'
import { type GpsPoint, gpsList } from '../records/route/gpsList.ts'
import { type Evaluation, evaluate } from './evaluate.ts'
import type { ExemptRange } from './exemptions/agricultureRanges.ts'
import { NOTHING_DUE, type Today } from './gauges/today.ts'
import { twoWeeksBefore } from './logDay.ts'
import { rememberChoices } from './rules/earlierChoices.ts'
import { currentRules, engineRecordsOf } from './rules/fromSettings.ts'
import type { Rules } from './rules/rules.ts'

const { after, cancel } = ownTimers()

/** Undefined when the stored track can't be read. */
type TrackLoader = (day: number) => Promise<GpsPoint[] | undefined>

let loadTrack: TrackLoader = async () => gpsList.points

export function setTrackLoader(load: TrackLoader): void {
  loadTrack = load
}

let isTimeUnknown = () => false

/** `test`: whether the phone's clock is in doubt. By one that is behind, yesterday would be judged as today, and its hours shown. */
export function holdRulesWhile(test: () => boolean): void {
  isTimeUnknown = test
}

const disabled = record(() => ({ at: 0 }))

/** A clock that was set back doesn't make the minute longer. */
const isDisabledNow = () => timeSince(disabled.at) < MINUTE

/** Holds the rules back while a page asks the driver something that a new violation would disturb. It lapses after a minute. */
export function disableViolationProcessing(isDisabled: boolean): void {
  disabled.at = isDisabled ? Date.now() : 0
}

const waiting = new Map<number, Promise<void>>()
let last: Promise<unknown> = Promise.resolve()

/** Nobody waits longer for a run than this. */
const LONGEST_RUN = 15 * SECOND

/**
 * Judges a log day and stores what changed: its violations, notes and hourly rows, and today's hours left. Days are
 * judged one after the other. Two calls for one day share its run while that hasn't begun. With `force` the day is
 * judged even while a page holds the rules back.
 */
export function getViolations(day: number, { force = false } = {}): Promise<void> {
  if (!force && isDisabledNow()) return Promise.resolve()
  const shared = waiting.get(day)
  if (shared) return shared
  const run = last.then(() => Promise.race([judgeDay(day), wait(LONGEST_RUN)]))
  last = run.catch(() => undefined)
  waiting.set(day, run)
  return run
}

/** Days after the judged one that are read with it. Whether two of its rests were a split may be known only after the next full rest. */
const DAYS_BEHIND = 3

/** The rows, positions and rules from which a log day is judged. */
export type Basis = { rows: ElogRow[]; track: GpsPoint[]; rules: Rules }

/** Today's hours are on the screen. Carries what they were judged from; undefined when they aren't known. */
export const todayJudged = signal<Basis | undefined>()

const judged = record(() => ({ todayAt: 0 }))

let looking: Promise<void> | undefined

/**
 * For callers that look every now and then. As a rule the log's own update has judged today within the last minute. At a start several
 * look at the same time: they share a run.
 */
export async function judgeTodayIfOld(): Promise<void> {
  if (!looking && areHoursKnown() && !isDue(judged.todayAt, MINUTE)) return
  looking ??= getViolations(todayMidnight()).finally(() => {
    looking = undefined
  })
  await looking
}

async function judgeDay(day: number): Promise<void> {
  waiting.delete(day)
  if (isTimeUnknown()) return showHours()
  const [track, engineRecords] = await Promise.all([loadTrack(day), engineRecordsOf(day)])
  const today = todayMidnight()
  if (day === today) judged.todayAt = Date.now()
  if (!isConfigTrue('AWAITS_OWN_SETTINGS')) rememberChoices(Date.now(), currentRules(today))
  let basis: Basis | undefined
  let evaluation: Evaluation | undefined
  const plan = (rows: ElogRow[]) => {
    const rules = { ...currentRules(day), engineRecords }
    basis = { rows, track: track ?? gpsList.points, rules }
    evaluation = evaluate(day, rows, basis.track, rules, Date.now())
    // Until the driver's own settings have come, these may be the rules of another driver. A violation found by them would stay for good.
    if (isConfigTrue('AWAITS_OWN_SETTINGS')) return NO_CHANGE
    const own = rows.filter(({ logdate }) => logdate === day)
    // Without its track the day would be judged under the wrong countries and exemptions, and lose the driver's notes.
    return evaluation && track ? planTo(own, evaluation.rows) : NO_CHANGE
  }
  await changeDay(twoWeeksBefore(day), plan, { lastDay: dayDelta(day, DAYS_BEHIND), once: true })
  if (day === todayMidnight()) {
    cancel('judgement')
    breakDue.isOwed = evaluation?.owesBreak ?? false
    showHours(evaluation?.today)
    todayJudged.emit(evaluation?.today && basis)
  }
  if (!evaluation) return
  hoursLeft.startOfCycle = evaluation.startOfCycle
  agExemptRanges.ranges = evaluation.exempt
}

/** The exempt ranges of the day that was judged last. */
export const agExemptRanges = record<{ ranges: ExemptRange[] }>(() => ({ ranges: [] }))

export const breakDue = record(() => ({
  /** In ms, until the 30-minute break is due if the driver drives on. Undefined where none is needed, and while it isn't known. */
  left: undefined as number | undefined,
  /** Today's rules ask for one. */
  isOwed: false,
}))

/**
 * Shows today's hours. Hours that aren't known now are shown as unknown, as old ones would pass for the present ones.
 * Only the country stays, until the truck is seen in another one.
 */
export function showHours(today: Today = NOTHING_DUE): void {
  const { us, canadian, manualExemption, untilBreak, ...shared } = today
  Object.assign(hoursLeft, shared)
  Object.assign(hoursLeft.us, { ...unknownHours(), ...us })
  Object.assign(hoursLeft.canadian, { ...unknownHours(), ...canadian })
  agExemption.manualExemption = manualExemption
  breakDue.left = untilBreak
}

/**
 * For a log that has changed, whoever has changed it: the hours left follow. A second change mostly comes at once, as the name of a new
 * duty's town. Unknown hours don't wait for it.
 */
export const judgeSoon = () =>
  after('judgement', areHoursKnown() ? SECOND : 0, () => getViolations(todayMidnight()))

/** Judges every log day from today back to this one, and then the shown day. */
export async function recalculateViolations(endDate: number): Promise<void> {
  await wait(3 * SECOND)
  let day = todayMidnight()
  await getViolations(day)
  while (endDate < day) {
    day = dayDelta(day, -1)
    await getViolations(day)
  }
  await getViolations(eLogData.currentLogDate)
}
