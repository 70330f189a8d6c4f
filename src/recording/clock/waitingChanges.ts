// Duty changes that were made while the clock was behind. They are kept with the settings until it can tell their time.
import { configText, storeSettings } from '../../config/settings.ts'
import { LONGEST_ABSENCE } from '../../config/store/settleSettings.ts'
import { roundLastMin } from '../../core/clock.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { OFF_DUTY, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { movedTo, type Present } from '../minute/runningDuty.ts'
import { presentDuty, tellChange } from '../todaysLog.ts'
import { clockFellBehind, clockLag, isClockBehind, newestLogMinute, rightTime } from './trustedClock.ts'

type Waiting = {
  before: Present
  present: Present
  /** By the wrong clock. */
  at: number
  /** That clock was at least so far behind. */
  lag: number
  /** Its time, once the clock has told it. */
  rightAt?: number
  /** The app started at work, and couldn't tell for how long it had been away since this time. */
  awaySince?: number
}

const stored = (): Waiting[] => JSON.parse(configText('WAITING_DUTY_CHANGES') || '[]')
const asSetting = (changes: Waiting[]) => ({ WAITING_DUTY_CHANGES: JSON.stringify(changes) })
const store = (changes: Waiting[]) => storeSettings(asSetting(changes))

const earliestTime = ({ at, lag }: Waiting) => at + lag

/** No change is earlier than the `last` one, whatever was done to the clock since. */
const lagAfter = (last?: Waiting) =>
  last ? Math.max(clockLag(), last.lag, earliestTime(last) - Date.now()) : clockLag()

export async function tellWhenClockIsRight(before: Present, present: Present): Promise<void> {
  const change = { before, present, at: Date.now(), lag: lagAfter(stored().at(-1)) }
  void store([...stored(), change])
  await tellAt(await rightTime(), change)
}

/** Takes up what the last run left waiting. */
export function resumeWaitingChanges(lastTimeInApp: number): void {
  const left = withEndOfRun(stored(), lastTimeInApp)
  const lag = lagAfter(left.at(-1))
  const changes = [...left, ...startAtWork(left.at(-1), lag)]
  if (changes.length > 0) void store(changes)
  for (const change of changes) void timeOf(change, lag).then((at) => tellAt(at, change))
  // The running duty waits too: a run that ends meanwhile has no other trace of it.
  clockFellBehind.on(() => isAtWork() && stored().length === 0 && keepRunningDuty())
}

const isAtWork = () => duty.currentDuty > SLEEPER
const keepRunningDuty = () => tellWhenClockIsRight(presentDuty(), presentDuty())

/** The last duty of a run ended with it. */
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
  // A clock that has run on has measured the absence.
  if (last?.lag === lag) return [change]
  return [{ ...change, awaySince: last ? earliestTime(last) : newestLogMinute() }]
}

/** By how much a clock was set while the app didn't run, nobody knows: then the earliest time counts. */
function timeOf(change: Waiting, presentLag: number): Promise<number> {
  const hasRunOn = isClockBehind() && change.lag === presentLag
  const told = newestLogMinute()
  const earliest = () => Math.max(Math.min(earliestTime(change), Date.now()), told)
  return rightTime(Math.max(Date.now() - change.at, 0)).then(
    (reckoned) => change.rightAt ?? (hasRunOn ? reckoned : earliest()),
  )
}

async function tellAt(at: number, change: Waiting): Promise<void> {
  fixTimes(at - change.at)
  const { before, present, awaySince = at } = change
  const wasAbsent = at - awaySince > LONGEST_ABSENCE
  if (wasAbsent) void tell(awaySince, before, offDuty(before))
  await tell(at, wasAbsent ? offDuty(before) : before, present)
  await store(stored().slice(1))
}

const tell = (at: number, before: Present, present: Present) =>
  tellChange(movedTo(before, at), movedTo(present, at))

const offDuty = ({ row }: Present): Present => ({
  row: {
    ...row,
    status: OFF_DUTY,
    eventstatus: RECORDED,
    authority: setAuthority('', { moveType: NO_MOVE }),
  },
  moveType: NO_MOVE,
})

/** An app that is killed while the changes go into the log tells the rest of them at the same times. */
function fixTimes(lag: number): void {
  if (stored().every(({ rightAt }) => rightAt)) return
  const changes = stored().map((change) => ({ rightAt: Math.min(change.at + lag, Date.now()), ...change }))
  void storeSettings({ ...asSetting(changes), NEWEST_LOG_MINUTE: roundLastMin(Date.now()) })
}
