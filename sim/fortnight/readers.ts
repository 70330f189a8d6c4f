// What each reader of a driver's log is told: himself on his log page, an officer on the screen, on paper and in the file, and the carrier.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { type Duty, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { type LogRow, logRow } from '../carrier/logRow.ts'
import { nearestArea } from '../carrier/map/towns.ts'
import type { HoursLeft } from '../law/app.ts'
import { between, type Spot } from '../rounds/roads.ts'
import { inPhone } from '../timers.ts'
import { isDuty, type Span as RowSpan, rowsText } from '../weeks/audit.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, daysSince, sumOf } from './diary.ts'
import { partOf, type Span, shared } from './dueLog.ts'
import { limit } from './limits.ts'
import { CENTRAL } from './odometers.ts'
import type { Person, World } from './world.ts'

export type Reading = {
  reader: string
  day: number
  /** "07:05 On Duty". */
  duties: string[]
  /** All rows of the day, as the phone has them. */
  rows?: RowSpan[]
  miles?: number
  truck?: string
  odometer?: string | number
  place?: string | number | string[]
  violations?: string[]
  faults?: string[]
}

export type Told = {
  /** What the carrier has, the oldest first: his duties, and all other rows. */
  duties: (Span & { duty: Duty; row: LogRow })[]
  others: LogRow[]
  readings: Reading[]
  /** The driving that his phone lists as unidentified. */
  listed: (Span & { truck: number })[]
  /** What he may still drive and work by his home page, in minutes. */
  left: HoursLeft
}

/** A clock that ran ahead has told the carrier of days to come. */
const isYetToCome = limit(
  'clock ahead',
  ({ diary }: World, { STARTTIME }: LogRow) => diary.leaps.length > 0 && STARTTIME > Date.now(),
)

/** The log of his last two weeks, as his phone has it. */
async function rowsOnPhone({ app }: Person): Promise<LogRow[]> {
  const days = Array.from({ length: 14 }, (_, ago) => dayDelta(todayMidnight(), ago - 13))
  const rows = await Promise.all(days.map((day) => app!.readDay(day)))
  return rows.flat().map((row) =>
    logRow(
      {
        ...{ DUTYSTATUS: row.status, STARTTIME: row.starttime, ENDTIME: row.endtime },
        ...{ LAT: row.lat ?? 0, LON: row.lon ?? 0, CITY: row.city ?? 0, STATE: row.state ?? 0 },
        ...{ ODOMETER: row.odometer ?? 0, ASSETID: row.assetid ?? 0, VIOLATION: row.violation ?? 0 },
        ...{ REASON: row.reason, AUTHORITY: row.authority ?? 0 },
      },
      CENTRAL,
    ),
  )
}

/**
 * The screen shows each day, and the file eight; the paper is asked for the last. Without a network, the officer gets the file on a drive, and
 * no paper: his log would go on while that is printed.
 */
export async function readsAll(world: World, person: Person, since: number): Promise<Told> {
  const { clock, carrier } = world
  const { app, hands, driver, hasNetwork } = person
  const readings: Reading[] = []
  const reads = async () => {
    await app!.getUnassignedDrivingFromLocal()
    const today = todayMidnight()
    for (const day of daysSince(since))
      readings.push(
        {
          reader: 'the log page',
          day,
          rows: await app!.readDay(day),
          ...(await hands.onPage(day)),
        },
        { reader: 'the officer', day, ...(await hands.onScreen(day)) },
      )
    const opened = { phone: app!.phone, time: clock as never, server: carrier }
    if (hasNetwork)
      readings.push({ reader: 'the paper', day: today, ...(await hands.onPaper(opened, today)) })
    const file = await (hasNetwork ? hands.sentFile(opened) : hands.savedFile(opened))
    readings.push({ reader: 'the file', day: today, ...hands.dayIn(file, today) })
    for (const day of daysSince(since).slice(-8, -1))
      readings.push({ reader: 'the file', day, duties: hands.dayIn(file, day).duties })
  }
  await inPhone(person, reads)
  const { us } = hands.hoursLeft
  const minutes = (ms?: number) => (ms === undefined ? undefined : Math.ceil(ms / MINUTE))
  const held = hasNetwork
    ? carrier.holdings.logs[driver.id]
    : await inPhone(person, () => rowsOnPhone(person))
  const rows = held
    .filter((row) => !isYetToCome(world, row))
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
  const isOfDuty = ({ DUTYSTATUS }: LogRow) => DUTYSTATUS <= ON_DUTY
  return {
    readings,
    duties: rows.filter(isOfDuty).map((row) => ({
      duty: row.DUTYSTATUS as Duty,
      from: row.STARTTIME,
      to: row.ENDTIME,
      row,
    })),
    others: rows.filter((row) => !isOfDuty(row)),
    listed: app!.unassignedDriving.drives.map(({ startTime, endTime, assetid }) => ({
      from: startTime,
      to: endTime,
      truck: assetid,
    })),
    left: {
      driving: minutes(us.driveHoursRemaining),
      shift: minutes(us.shiftHoursRemaining),
      cycle: minutes(us.cycleHoursRemaining),
      untilBreak: minutes(hands.breakDue.left),
    },
  }
}

/** What of these isn't so. */
export const wrongOf = (found: Record<string, boolean>) => Object.keys(found).filter((text) => !found[text])

export const NAMES = ['Off Duty', 'Sleeping', 'Driving', 'On Duty']
export const dayText = (day: number) => timeText(day).split(' ')[0]

/**
 * All read the same duties as the carrier, and the miles and trucks that he drove. `here`: where he is now. `milesSince`: by how much his truck's
 * present odometer may differ from that of the row. `next`: another truck that he has named since his last drive. The file begins with that one. */
export function readerFaults(
  { readings, duties, others }: Told,
  drives: (Drive & { untold?: number })[],
  here: Spot,
  milesSince: (row: LogRow) => number[],
  next?: string,
): string[] {
  return readings.flatMap((reading) => {
    const { reader, day, miles, truck, odometer, faults = [] } = reading
    const ofDay = { from: day, to: dayDelta(day, 1) }
    const isOfDay = (at: number) => at >= ofDay.from && at < ofDay.to
    const own = drives.filter((drive) => shared(drive, ofDay) > 0).map((drive) => partOf(drive, ofDay))
    const due = duties.filter(({ from }) => isOfDay(from))
    const last = due.at(-1)!.row
    const [least, most] = milesSince(last)
    const way = sumOf(own.map(({ miles: [begin, end] }) => end - begin))
    const untold = sumOf(own.map(({ untold = 0 }) => untold))
    const isNext = reader === 'the file' && next !== undefined
    const driven = own.map(({ vehicle }) => vehicle)
    const trucks = isNext ? [next] : reader === 'the file' ? driven.slice(-1) : driven
    const held = [...duties.map(({ row }) => row), ...others].filter(({ STARTTIME }) => isOfDay(STARTTIME))
    const texts = due.map(({ from, duty }) => `${formatDate(from, 'HH:mm')} ${NAMES[duty]}`)
    const found = {
      ...differences(reading, held),
      [`other duties: ${reading.duties}, not ${texts}`]: String(reading.duties) === String(texts),
      // Each drive's odometers are whole miles.
      [`${miles} miles, not ${Math.round(way)}`]:
        miles === undefined || (miles >= way - untold - 1 - own.length && miles <= way + 1 + own.length),
      [`${truck}, not ${trucks}`]: truck === undefined || trucks.every((vehicle) => truck.includes(vehicle)),
      [`the odometer ${odometer}, not ${last.ODOMETER}`]:
        odometer === undefined ||
        isNext ||
        String(odometer)
          .split(/\D+/)
          .some(
            (miles) =>
              Number(miles) >= last.ODOMETER + least - 2 && Number(miles) <= last.ODOMETER + most + 2,
          ),
      [`that he is in ${reading.place}`]: isIn(
        reading,
        { lat: Number(last.LAT), lon: Number(last.LON) },
        here,
        // Where midnight found him.
        own.at(-1)?.way ?? [],
      ),
    }
    return [...faults, ...wrongOf(found).map((text) => `${dayText(day)} ${reader} reads ${text}`)]
  })
}

/** Phone and carrier hold the same rows. The duty that runs has grown since one of them was read. */
function differences({ rows }: Reading, held: LogRow[]): Record<string, boolean> {
  if (!rows) return {}
  const both = [
    rows,
    held.map((row) => ({ status: row.DUTYSTATUS, starttime: row.STARTTIME, endtime: row.ENDTIME })),
  ]
  const readAt = Math.min(...both.map((all) => Math.max(...all.filter(isDuty).map(({ endtime }) => endtime))))
  const [phones, carriers] = both.map((all) =>
    rowsText(all.map((row) => ({ ...row, endtime: Math.min(row.endtime, readAt) }))),
  )
  return { [`other rows than the carrier: ${phones}, not ${carriers}`]: phones === carriers }
}

/** At his last duty's place, at the present one, or on his way there. The file has it to a hundredth of a degree. */
function isIn({ place }: Reading, last: Spot, here: Spot, way: Drive['way']): boolean {
  const isAt = ({ lat, lon }: Spot) => {
    if (Array.isArray(place)) return String(place) === String([lat.toFixed(2), lon.toFixed(2)])
    const { city, state } = nearestArea(lat, lon)
    return place === `${city}, ${state}`
  }
  const spots = Array.from({ length: 21 }, (_, part) => between(last, here, part / 20))
  return place === undefined || [...spots, ...way.map(({ spot }) => spot)].some(isAt)
}
