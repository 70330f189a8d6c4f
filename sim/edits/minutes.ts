// A log day as a child would write it: what the driver did in each of its minutes. Shares no code with the app.
import { MINUTE } from '../../src/core/text/units.ts'

/**
 * One minute of the day. `move` is the status of its special move, or 0. `isRecorded`: the truck's device has recorded
 * this driving, so the driver may not edit it. `mayEnd`: an edit before this minute may have ended its special move.
 */
export type Minute = { duty: number; move: number; isRecorded: boolean; mayEnd?: boolean }
export type Minutes = Minute[]

export type DutyRow = { status: number; starttime: number; endtime: number; eventstatus: number }

const DRIVING = 2
const LAST_DUTY = 3
const PERSONAL = 22
const MOVES = [21, PERSONAL]
const BY_DRIVER = 1

/** Answers with a text if the rows don't tell each minute exactly once. It names the first such minute. */
export function minutesOf(rows: DutyRow[], day: number, nextDay: number): Minutes | string {
  const minutes: Minutes = []
  for (let time = day; time < nextDay; time += MINUTE) {
    const isThen = ({ starttime, endtime }: DutyRow) => starttime <= time && time < endtime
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

/** The day after the driver's edit. Undefined if he may not make it, because it covers recorded driving. */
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
    // An edit in the middle of a duty cuts it in two. The second part may have lost its special move.
    return until <= index && index < goesOnUntil && minute.move ? { ...minute, mayEnd: true } : minute
  })
}

/**
 * The day after the driver has accepted unidentified driving. The app lists only what the log doesn't show as driving yet.
 */
export function driven(day: Minutes, from: number, until: number): Minutes {
  const after = edited(day, { from, until, duty: DRIVING, move: 0 }, false)
  if (!after) throw new Error(`The log had driving in ${from}-${until} already`)
  return after.map((minute, index) =>
    from <= index && index < until ? { ...minute, isRecorded: true } : minute,
  )
}

/** Where a special move may have ended or not (`mayEnd`), both are right: the day takes over what the log tells. */
export const settled = (day: Minutes, told: Minutes): Minutes =>
  day.map(({ mayEnd, ...minute }, index) =>
    mayEnd && told[index].move === 0 ? { ...minute, move: 0 } : minute,
  )

/**
 * The day after an earlier state of it was restored. Recorded driving stays, and so does all that came after that state.
 */
export const restored = (day: Minutes, earlier: Minutes): Minutes =>
  day.map((minute, index) => (minute.isRecorded || !earlier[index] ? minute : earlier[index]))

/**
 * The day after the driver has accepted the office's version of it, which changes the minutes `from` to `until`. Recorded
 * driving outside of them stays: the office's copy of it may be older.
 */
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
