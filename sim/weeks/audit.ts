import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { CERTIFIED, type Duty, type ElogRow, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { timeText, type Week } from './week.ts'

export type Span = Pick<ElogRow, 'status' | 'starttime' | 'endtime'>

export const isDuty = ({ status }: Span) => status <= ON_DUTY

export const rowsText = (rows: Span[]) =>
  rows
    .toSorted(
      (one, other) =>
        one.starttime - other.starttime || one.status - other.status || one.endtime - other.endtime,
    )
    .map(({ status, starttime, endtime }) => `${status} ${timeText(starttime)}-${timeText(endtime)}`)
    .join(', ')

export const serverDay = ({ carrier, driver }: Pick<Week, 'carrier' | 'driver'>, day: number): Span[] =>
  carrier.holdings.logs[driver.id]
    .filter(({ STARTTIME }) => dayDelta(STARTTIME, 0) === day)
    .map(({ DUTYSTATUS, STARTTIME, ENDTIME }) => ({
      status: DUTYSTATUS,
      starttime: STARTTIME,
      endtime: ENDTIME,
    }))

export const isSigned = (week: Week, day: number) =>
  serverDay(week, day).some(({ status }) => status === CERTIFIED)

export function pastDays({ firstDay }: Week): number[] {
  const days: number[] = []
  for (let day = firstDay; day < todayMidnight(); day = dayDelta(day, 1)) days.push(day)
  return days
}

export async function faultsOf(week: Week): Promise<string[]> {
  const faults: string[] = []
  for (const day of [...pastDays(week), todayMidnight()]) {
    const rows = await week.app.readDay(day)
    const duties = rows.filter(isDuty)
    const found = [holeIn(duties, day), untruthIn(duties, week), differenceIn(rows, day, week)]
    faults.push(...found.filter(Boolean).map((fault) => `${fault}\n  The phone has ${rowsText(rows)}`))
  }
  return faults
}

export function holeIn(duties: Span[], day: number): string | undefined {
  const ends = [day, ...duties.map(({ endtime }) => endtime)]
  const broken = duties.find(({ starttime }, place) => starttime !== ends[place])
  if (broken) return `A hole or an overlap before ${timeText(broken.starttime)}`
  const end = ends.at(-1)!
  const isWhole = day < todayMidnight() ? end === dayDelta(day, 1) : Math.abs(end - Date.now()) <= MINUTE
  return isWhole ? undefined : `The day ends at ${timeText(end)}`
}

function untruthIn(duties: Span[], { diary }: Week): string | undefined {
  for (const { status, starttime, endtime } of duties) {
    for (let minute = starttime; minute < endtime; minute += MINUTE) {
      const done = diary.dutiesAt(minute)
      if (done && !done.includes(status as Duty)) return `${timeText(minute)} is ${status} and not ${done}`
    }
  }
  return undefined
}

export function differenceIn(rows: Span[], day: number, week: Week): string | undefined {
  const [held, atServer, signed] = [rowsText(rows), rowsText(serverDay(week, day)), week.signed.get(day)]
  if (atServer !== held) return `The server has ${atServer}`
  return signed && signed !== held ? `The driver signed ${signed}` : undefined
}
