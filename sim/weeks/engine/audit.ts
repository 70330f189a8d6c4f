import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../../src/core/time/clock.ts'
import { isMoveRow } from '../../../src/elog/rows/dayRows.ts'
import { DRIVING, type ElogRow } from '../../../src/records/log/elogRow.ts'
import type { HistoryRecord } from '../../truck/devices/iosix/history.ts'
import { differenceIn, holeIn, isDuty, pastDays, rowsText } from '../audit.ts'
import { timeText } from '../week.ts'
import type { EngineWeek } from './truckDiary.ts'

/**
 * In minutes. Driving goes on in the log for six after a stop, for five more if the link is lost, and for six more if the phone falls
 * asleep.
 */
const DRIVES_ON = 18
/** In minutes. A shorter stop is part of an unidentified drive. */
const SHORT_STOP = 6
/** In minutes. The app lists no drive of three minutes as unidentified, and a record tells its minute only roughly. */
const SHORT_DRIVE = 5

/** What is wrong since `firstDay`, once the phone has fetched the device's history and sent everything. */
export async function faultsOf(week: EngineWeek, firstDay: number): Promise<string[]> {
  await week.app.getUnassignedDrivingFromLocal()
  const faults = recordFaults(week)
  for (const day of [...pastDays({ ...week, firstDay }), todayMidnight()]) {
    const rows = await week.app.readDay(day)
    const found = [
      holeIn(rows.filter(isDuty), day),
      differenceIn(rows, day, week),
      ...drivingFaults(rows, day, week),
      powerCycleFault(rows, day, week),
    ].filter(Boolean)
    if (found.length > 0) faults.push(`${found.join('\n')}\n  The phone has ${rowsText(rows)}`)
  }
  return faults
}

function minutesOf(start: number, end: number): number[] {
  return Array.from({ length: Math.ceil((end - start) / MINUTE) }, (_, count) => start + count * MINUTE)
}

function drivingFaults(rows: ElogRow[], day: number, { app, truckDiary }: EngineWeek) {
  const minutesIn = (rows: ElogRow[]) => rows.flatMap((row) => minutesOf(row.starttime, row.endtime))
  const isOfDay = (minute: number) => dayDelta(minute, 0) === day
  const driving = minutesIn(rows.filter(({ status }) => status === DRIVING))
  const isAnswered = (minute: number) =>
    truckDiary.answered.some(({ from, until }) => from - MINUTE < minute && minute < until + MINUTE)
  const unidentified = app.unassignedDriving.drives
    .flatMap(({ startTime, endTime }) => minutesOf(startTime, endTime))
    .filter(isOfDay)
  const told = new Set([...driving, ...minutesIn(rows.filter(isMoveRow)), ...unidentified])
  const untold = truckDiary.drivenMinutes().filter((minute) => isOfDay(minute) && !told.has(minute))

  const first = (fault: string, minutes: number[]) => minutes[0] && `${fault} at ${timeText(minutes[0])}`
  return [
    first(
      'Driving in a truck that stood',
      driving.filter((minute) => !truckDiary.hasMoved(minute, DRIVES_ON) && !isAnswered(minute)),
    ),
    first(
      'Unidentified driving in a truck that stood',
      unidentified.filter((minute) => !truckDiary.hasMoved(minute, SHORT_STOP)),
    ),
    first(
      'Driving that is unidentified, too',
      unidentified.filter((minute) => driving.includes(minute)),
    ),
    first(
      'No driving under the eyes of the app',
      [...truckDiary.watched].filter((minute) => isOfDay(minute) && !driving.includes(minute)),
    ),
    first(
      'A drive that nothing tells',
      untold.filter((minute, place) => untold[place + SHORT_DRIVE] === minute + SHORT_DRIVE * MINUTE),
    ),
  ]
}

const wholeSecond = ({ at }: HistoryRecord) => at - (at % SECOND)
const POWER_CYCLES: Partial<Record<HistoryRecord['kind'], number>> = { 'engine off': 131, 'engine on': 132 }

function powerCycleFault(rows: ElogRow[], day: number, { cab }: EngineWeek): string | undefined {
  const made = cab.device.history.deleted
    .filter(({ kind, at }) => POWER_CYCLES[kind] && dayDelta(at, 0) === day)
    .map((record) => `${POWER_CYCLES[record.kind]} ${timeText(record.at)}`)
  const held = rows
    .filter(({ status }) => status === 131 || status === 132)
    .map(({ status, starttime }) => `${status} ${timeText(starttime)}`)
  const wrong = [...made, ...held].find((one) => count(made, one) !== count(held, one))
  return wrong && `${count(held, wrong)} rows of the power cycle ${wrong}`
}

const count = <One>(all: One[], one: One) => all.filter((other) => other === one).length

/** The carrier must have each record once that the device has deleted. If two lie within half a minute, one of them is enough. */
function recordFaults({ cab, carrier, truckDiary }: EngineWeek): string[] {
  const { engineRecords = [], engineEvents = [] } = carrier.holdings.received
  const periodic = engineRecords.map(({ at }) => Number(at))
  // Type 2, idling, comes from the app and not from the device.
  const events = engineEvents.filter(({ type }) => type !== 2).map(({ at }) => Number(at))
  const { deleted } = cab.device.history

  const notOnce = deleted.flatMap((record) => {
    const at = wholeSecond(record)
    const times = count(record.kind === 'periodic' ? periodic : events, at)
    const hasTwin =
      record.kind === 'periodic' && periodic.some((other) => Math.abs(other - at) <= 30 * SECOND)
    return times === 1 || (times === 0 && hasTwin)
      ? []
      : [`The carrier has "${record.kind}" of ${timeText(at)} ${times} times`]
  })
  // The app makes records of its own from the live lines. They must show no speed where the truck stood.
  const madeUp = engineRecords
    .filter(
      ({ at, values }) =>
        Number((values as string[])[1]) > 0 && !truckDiary.hasMoved(roundLastMin(Number(at)), 0),
    )
    .map(({ at }) => `The carrier has a speed at ${timeText(Number(at))}, when the truck stood`)
  return [...notOnce, ...madeUp]
}
