// A log day as a child would write it: what the driver did in each of its minutes. Shares no code with the app.
import { MINUTE } from '../../src/core/text/units.ts'

/**
 * `move` is the status of a special move, 0 without one; `mayEnd` where it may have ended at an edit before. `isRecorded`:
 * driving that the driver may not edit.
 */
export type Minute = { duty: number; move: number; isRecorded: boolean; mayEnd?: boolean }
export type Minutes = Minute[]

export type Told = { status: number; starttime: number; endtime: number; eventstatus: number }

const DRIVING = 2
const LAST_DUTY = 3
const PERSONAL = 22
const MOVES = [21, PERSONAL]
const BY_DRIVER = 1

/** Answers with the first minute that is told never or twice, where there is one. */
export function minutesOf(rows: Told[], day: number, nextDay: number): Minutes | string {
  const minutes: Minutes = []
  for (let time = day; time < nextDay; time += MINUTE) {
    const isThen = ({ starttime, endtime }: Told) => starttime <= time && time < endtime
    const duties = rows.filter((row) => row.status <= LAST_DUTY && isThen(row))
    const moves = rows.filter((row) => MOVES.includes(row.status) && isThen(row))
    if (duties.length !== 1 || moves.length > 1)
      return `Minute ${(time - day) / MINUTE} has ${duties.length} duties and ${moves.length} moves`
    const [{ status, eventstatus }] = duties
    const isRecorded = status === DRIVING && eventstatus !== BY_DRIVER
    minutes.push({ duty: status, move: moves[0]?.status ?? 0, isRecorded })
  }
  return minutes
}

export type Wish = { from: number; until: number; duty: number; move: number }

/** Undefined where the driver has no right to it. */
export function edited(day: Minutes, wish: Wish, allowsPersonalDriving: boolean): Minutes | undefined {
  const { from, until, duty, move } = wish
  const mayCover = allowsPersonalDriving && move === PERSONAL
  if (!mayCover && day.slice(from, until).some(({ isRecorded }) => isRecorded)) return undefined
  const before = day[from - 1]
  const isSame = (minute: Minute) => minute.duty === before?.duty && minute.move === before.move
  const end = day.findIndex((minute, index) => index >= from && !isSame(minute))
  const goesOnUntil = end < 0 ? day.length : end
  return day.map((minute, index) => {
    if (from <= index && index < until) return { duty, move, isRecorded: false }
    // Behind an edit in its middle a duty goes on without its special move.
    return until <= index && index < goesOnUntil && minute.move ? { ...minute, mayEnd: true } : minute
  })
}

/** The list of unidentified driving has only what the log doesn't tell of. */
export function driven(day: Minutes, from: number, until: number): Minutes {
  const after = edited(day, { from, until, duty: DRIVING, move: 0 }, false)
  if (!after) throw new Error(`The log had driving in ${from}-${until} already`)
  return after.map((minute, index) =>
    from <= index && index < until ? { ...minute, isRecorded: true } : minute,
  )
}

/** The log decides what may be either. */
export const settled = (day: Minutes, told: Minutes): Minutes =>
  day.map(({ mayEnd, ...minute }, index) =>
    mayEnd && told[index].move === 0 ? { ...minute, move: 0 } : minute,
  )

/** What was recorded since stays, and what came later. */
export const restored = (day: Minutes, earlier: Minutes): Minutes =>
  day.map((minute, index) => (minute.isRecorded || !earlier[index] ? minute : earlier[index]))

/** What the office wants of this time. A drive that it doesn't change stays: its copy may be older. */
export const withOffices = (day: Minutes, asked: Minutes, from: number, until: number): Minutes =>
  day.map((minute, index) => {
    if (!minute.isRecorded) return asked[index] ?? minute
    const end = day.findIndex(({ isRecorded }, later) => later > index && !isRecorded)
    const begin = day.findLastIndex(({ isRecorded }, earlier) => earlier < index && !isRecorded) + 1
    const isChanged = begin < until && from < (end < 0 ? day.length : end)
    return isChanged ? (asked[index] ?? minute) : minute
  })

/** "off 0-60, drive! 60-75": for whoever looks for a fault. */
export function minutesText(minutes: Minutes): string {
  const names = minutes.map(
    ({ duty, move, isRecorded }) => `${duty}${move ? `/${move}` : ''}${isRecorded ? '!' : ''}`,
  )
  const begins = names.flatMap((name, index) => (name === names[index - 1] ? [] : [index]))
  return begins
    .map((begin, index) => `${names[begin]} ${begin}-${begins[index + 1] ?? names.length}`)
    .join(', ')
}
