// Duty changes that were made while the clock was behind. They are kept with the settings until it can tell their time.
import { configText, storeSettings } from '../../config/settings.ts'
import { movedTo, type Present } from '../minute/runningDuty.ts'
import { presentDuty, tellChange } from '../todaysLog.ts'
import { clockLag, isClockBehind, newestLogMinute, rightTime } from './trustedClock.ts'

type Waiting = {
  before: Present
  present: Present
  /** By the wrong clock. */
  at: number
  /** That clock was at least so far behind. */
  lag: number
}

const stored = (): Waiting[] => JSON.parse(configText('WAITING_DUTY_CHANGES') || '[]')
const store = (changes: Waiting[]) => storeSettings({ WAITING_DUTY_CHANGES: JSON.stringify(changes) })

export async function tellWhenClockIsRight(before: Present, present: Present): Promise<void> {
  const change = { before, present, at: Date.now(), lag: clockLag() }
  void store([...stored(), change])
  await tellAt(await rightTime(), change)
}

/** What the last run left waiting. Its last duty ended with it. */
export function resumeWaitingChanges(lastTimeInApp: number): void {
  const left = stored()
  const last = left.at(-1)
  if (!last) return
  const end = { ...last, before: last.present, present: presentDuty(), at: Math.max(last.at, lastTimeInApp) }
  const changes = [...left, end]
  void store(changes)
  for (const change of changes) void timeOf(change).then((at) => tellAt(at, change))
}

/** By how much a clock was set while the app didn't run, nobody knows: then the earliest time counts. */
async function timeOf({ at, lag }: Waiting): Promise<number> {
  if (isClockBehind()) return rightTime(Math.max(Date.now() - at, 0))
  return Math.max(Math.min(at + lag, Date.now()), newestLogMinute())
}

async function tellAt(at: number, { before, present }: Waiting): Promise<void> {
  await tellChange(movedTo(before, at), movedTo(present, at))
  await store(stored().slice(1))
}
