// Runs in the page of the built app, as a part of its own.
import { randomFrom } from '../sim/random.ts'
import { DEEDS, stopBilling } from '../sim/weeks/papers/deeds.ts'
import type { Entry } from '../sim/weeks/papers/entries.ts'
import type { Duty } from '../src/records/log/elogRow.ts'

export { unsentWork } from '../sim/weeks/papers/entries.ts'

export type Choice = { at: number; duty: Duty }
export type Stretch = { status: number; starttime: number; endtime: number }

/** The test outlives this page: it hears of a paper before the app does, and of all that the app has stored. */
export type Witness = {
  hearsOfDuty(choice: Choice): void
  hearsOfPaper(paper: Entry): void
}
const witness = globalThis as unknown as { [Name in keyof Witness]: (told: unknown) => Promise<void> }

const MINUTE = 60_000

/** The app's own parts, as it loads them itself. */
const hands = () => import('../sim/weeks/papers/hands.ts')

const passes = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** A page that he waits for takes its time, however fast the app's clock runs. */
const waits = (ms: number) => passes(Math.max(ms, MINUTE / 4))

/** Duties and papers, one after the other until the end, in an app whose clock runs so many times faster. */
export function work(speed: number, papers: Entry[]): void {
  world.clock.runAt(speed)
  void changeDuties()
  void doPapers(papers)
}

async function changeDuties(): Promise<never> {
  const { duty, setCurrentDuty } = await hands()
  for (;;) {
    const choice = { at: Date.now(), duty: ((duty.currentDuty + 1) % 4) as Duty }
    const stored = setCurrentDuty(choice.duty)
    // Where the minute ended during the call, it isn't known in which of the two the duty began.
    const isMinuteSure = Math.floor(Date.now() / MINUTE) === Math.floor(choice.at / MINUTE)
    if ((await stored) === 'changed' && isMinuteSure) await witness.hearsOfDuty(choice)
    await passes(MINUTE + Math.random() * MINUTE)
  }
}

async function doPapers(entries: Entry[]): Promise<never> {
  const random = randomFrom(Date.now())
  const clerk = { random, entries, passes: waits, isAppDead: () => false, notes: witness.hearsOfPaper }
  for (;;) {
    await random.oneOf(DEEDS)(clerk)
    await passes(MINUTE / 6)
  }
}

/** Answers with the log. What waits for the carrier then goes out at the same speed. */
export async function endWork(speed: number): Promise<Stretch[]> {
  const { db } = await hands()
  const log = 'SELECT status, starttime, endtime FROM elog WHERE status <= 3 ORDER BY starttime'
  const stretches = await db.read<Stretch>(log)
  world.clock.runAt(speed)
  await stopBilling({ passes })
  return stretches
}
