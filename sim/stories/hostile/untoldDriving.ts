import { MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../../src/core/time/clock.ts'
import { isMoveRow } from '../../../src/elog/rows/dayRows.ts'
import { DRIVING, type ElogRow } from '../../../src/records/log/elogRow.ts'
import type { EngineWeek } from '../../weeks/engineWeek.ts'
import { timeText } from '../../weeks/week.ts'

/**
 * So many minutes in a row may be missing. The app lists no shorter unidentified drive, and an engine record may tell the
 * minute before or after its own.
 */
const SHORT_DRIVE = 5

type Span = { from: number; until: number }

const isAtTheWheel = (row: Pick<ElogRow, 'status'>) => row.status === DRIVING || isMoveRow(row)

/** Where the truck drove, and neither the driver's log nor the unidentified driving says so. */
export async function untoldDriving({ app, carrier, driver, drivenMinutes }: EngineWeek) {
  await app.getUnassignedDrivingFromLocal()
  const driven = drivenMinutes()
  const days = [...new Set(driven.map((minute) => dayDelta(minute, 0)))]
  const rows = (await Promise.all(days.map((day) => app.readDay(day)))).flat().filter(isAtTheWheel)
  const { logs, received } = carrier.holdings
  const atCarrier = logs[driver.id].filter(({ DUTYSTATUS }) => isAtTheWheel({ status: DUTYSTATUS }))

  const untold = (told: Span[]) => {
    const lost = driven.filter((minute) => !told.some(({ from, until }) => from <= minute && minute < until))
    return lost.filter((minute, at) => lost[at + SHORT_DRIVE] === minute + SHORT_DRIVE * MINUTE).map(timeText)
  }
  return {
    phone: untold([
      ...rows.map(({ starttime, endtime }) => ({ from: starttime, until: endtime })),
      ...app.unassignedDriving.drives.map(({ startTime, endTime }) => ({ from: startTime, until: endTime })),
    ]),
    // The carrier compares the engine's records with the log itself, so a minute that has such a record isn't lost.
    carrier: untold([
      ...atCarrier.map(({ STARTTIME, ENDTIME }) => ({ from: STARTTIME, until: ENDTIME })),
      ...(received.engineRecords ?? []).map(({ at }) => ({
        from: roundLastMin(Number(at)),
        until: Number(at) + MINUTE,
      })),
    ]),
  }
}
