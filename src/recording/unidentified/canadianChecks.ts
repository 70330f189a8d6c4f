// Two malfunctions that a Canadian ELD must report, each once a day: much driving without a driver, and an engine that is silent for long.
import { db } from '../../config/db.ts'
import { ownTruck } from '../../config/lookups/whoseEngine.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { reportMalfunction } from '../../elog/events/reportMalfunction.ts'
import { MALFUNCTION_EVENT } from '../../elog/events/seqEvents.ts'
import type { DayRow, Span } from '../../elog/rows/dayRows.ts'
import { isWork } from '../../hos/duties.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { IS_MOVING } from '../../records/rows/engine/periodic.ts'
import { coverDrivingLocal } from './coverage.ts'

const UNIDENTIFIED_RECORDS = 30
const LONGEST_SILENCE = 30 * MINUTE

export async function checkCanadianPowerMalfunction(): Promise<void> {
  if (!build.canadaSpecific && configNumber('HOME_COUNTRY') === 0) return
  const today = todayMidnight()
  const truck = ownTruck()
  // A device that has never talked counts as silent, too.
  hearing.silentSince ||= Date.now() - 2 * MINUTE
  await coverDrivingLocal(today)
  if (!build.canadaSpecific) return
  // Records without a truck are never marked as covered. Without this test the driver's own driving would be reported.
  if (truck && malfunctions.lastUnidentDriveMalfunctionReport < today) await checkUnidentified(truck, today)
  if (malfunctions.lastPowerMalfunctionReport < today) await checkPower(today)
}

async function checkUnidentified(truck: number, today: number): Promise<void> {
  const [found] = await db.read<{ count: number }>(
    `SELECT count(*) AS count FROM periodic WHERE assetid = ? AND transtime >= ? AND covered = 0 AND ${IS_MOVING}`,
    [truck, today],
  )
  if (!found || found.count < UNIDENTIFIED_RECORDS) return
  malfunctions.lastUnidentDriveMalfunctionReport = Date.now()
  await report('5', 'Unidentified driving records data diagnostic event')
}

async function checkPower(today: number): Promise<void> {
  const silences = [...hearing.silences, { starttime: hearing.silentSince, endtime: Date.now() }]
  if (timeAtWork(silences, await readDay(today)) <= LONGEST_SILENCE) return

  // The app may have reported it today before it was started again.
  // A malfunction's `eventrec` begins with a number of four digits, a 1 and the letter: "01A3|1|P|".
  const [reported] = await db.read<{ eventtime: number }>(
    `SELECT eventtime FROM seqevent
     WHERE eventtype = ${MALFUNCTION_EVENT} AND eventtime >= ? AND eventtime < ? AND eventrec LIKE '____|_|P|%' ORDER BY eventtime DESC`,
    [today, dayDelta(today, 1)],
  )
  malfunctions.lastPowerMalfunctionReport = reported?.eventtime ?? Date.now()
  if (!reported) await report('P', 'Power compliance malfunction')
}

/** How much of these spans the driver was at work. A parked truck is silent all night, and nothing is wrong with it. */
const timeAtWork = (spans: Span[], rows: DayRow[]) =>
  rows
    .filter(isWork)
    .flatMap((row) =>
      spans.map((span) => Math.min(row.endtime, span.endtime) - Math.max(row.starttime, span.starttime)),
    )
    .reduce((sum, shared) => sum + Math.max(0, shared), 0)

async function report(eventCode: '5' | 'P', text: string): Promise<void> {
  await reportMalfunction(eventCode)
  const freq = configNumber('PLUGIN_POWERED_DETECTION_ON_FREQ') * MINUTE
  await saveEldEvent(text, { eventCode, freq })
}
