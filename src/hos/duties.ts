import type { DayRow, Span } from '../elog/rows/dayRows.ts'
import { DRIVING, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'

type Status = Pick<DayRow, 'status'>

/** The status of a hole in the log, for which there is no row. Neither rest nor work: each test below is false for it. */
export const UNTOLD = Number.POSITIVE_INFINITY

export const isRest = ({ status }: Status) => status <= SLEEPER
export const isSleep = ({ status }: Status) => status === SLEEPER
export const isDriving = ({ status }: Status) => status === DRIVING
/** Anything but driving: since 2020 the US counts on-duty work as a break, too. */
export const isPause = (duty: Status) => isRest(duty) || duty.status === ON_DUTY
export const isWork = ({ status }: Status) => status === DRIVING || status === ON_DUTY

export const lengthOf = ({ starttime, endtime }: Span) => endtime - starttime
export const totalOf = (spans: Span[]) => spans.reduce((total, span) => total + lengthOf(span), 0)

/** How long the spans cover the time between `from` and `to`. They are sorted by start; where two overlap, the time counts once. */
export function timeIn(spans: Span[], from: number, to: number): number {
  let covered = 0
  let until = from
  for (const { starttime, endtime } of spans) {
    const end = Math.min(endtime, to)
    covered += Math.max(0, end - Math.max(starttime, until))
    until = Math.max(until, end)
  }
  return covered
}

export const drivingIn = (duties: DayRow[], from: number, to: number) =>
  timeIn(duties.filter(isDriving), from, to)

/** Groups neighbouring duties of one kind. Off duty until midnight and asleep after it are one rest. */
export function runsOf(duties: DayRow[], belongs: (duty: DayRow) => boolean): DayRow[][] {
  const runs: DayRow[][] = []
  let isOpen = false
  for (const duty of duties) {
    if (!belongs(duty)) isOpen = false
    else if (isOpen) runs.at(-1)!.push(duty)
    else isOpen = runs.push([duty]) > 0
  }
  return runs
}

export const spanOf = (run: DayRow[]): Span => ({
  starttime: run[0].starttime,
  endtime: run.at(-1)!.endtime,
})
