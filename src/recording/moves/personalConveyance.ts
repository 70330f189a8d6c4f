import { db } from '../../config/db.ts'
import { isCanadian, maxAllowedPCOdometerForDay } from '../../config/facts/ruleChoices.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type ElogRow, PERSONAL_CONVEYANCE } from '../../records/log/elogRow.ts'
import { personalConveyance } from '../../records/log/personalConveyance.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** Adds up the km of personal conveyance, by the engine's odometer: for the shown day and for today. */
export async function getTotalPCOdometerForDay(): Promise<void> {
  const shown = eLogData.currentLogDate
  const today = todayMidnight()
  const totalPCOdometerForCurrentDay = await distanceOf(today)
  const totalPCOdometerForDay = shown === today ? totalPCOdometerForCurrentDay : await distanceOf(shown)
  Object.assign(personalConveyance, { totalPCOdometerForDay, totalPCOdometerForCurrentDay })
}

export const totalPCOdometerForDayExceeded = () =>
  (build.canadaSpecific === 1 || isCanadian()) &&
  personalConveyance.totalPCOdometerForDay > maxAllowedPCOdometerForDay()

async function distanceOf(day: number): Promise<number> {
  const moves = (await readDay(day)).filter(({ status }) => status === PERSONAL_CONVEYANCE)
  const distances = await Promise.all(moves.map(drivenIn))
  return distances.reduce((sum, distance) => sum + distance, 0)
}

async function drivenIn({ starttime, endtime }: ElogRow): Promise<number> {
  const records = await db.read<Pick<PeriodicRow, 'iosixstr'>>(
    'SELECT iosixstr FROM periodic WHERE peopleid = ? AND transtime >= ? AND transtime < ? ORDER BY transtime',
    [getPeopleID(), starttime, endtime],
  )
  const odometers = records.map((record) => engineReading(record).km).filter((km) => km > 0)
  return odometers.length > 0 ? odometers.at(-1)! - odometers[0] : 0
}
