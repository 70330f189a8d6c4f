// The truck's odometer, by the driver's log. The log knows of drives that he has recorded with other phones. The carrier's own reading may
// be hours old.
import { dutySince } from '../../config/facts/dutySince.ts'
import { isBelieved, isFromZero, told } from '../../config/lookups/odometerReadings.ts'
import { countTo, joinOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { KM_CONV } from '../../core/text/units.ts'
import { todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { type DayRow, isDutyOrMove, isDutyRow } from '../../elog/rows/dayRows.ts'
import { isBorneOut, readingAt } from '../../engine/upkeep/corrections.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { readingsBetween } from '../../engine/upkeep/readings.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { getRecordsOfRouteTruck } from '../unidentified/serverRecords.ts'

/** Call it after a sign-in, or for a truck that is new to the phone. While the log may lack drives of another phone, it does nothing. */
export async function countAsLogged(): Promise<void> {
  if (isLogInDoubt(getPeopleID())) return
  const today = todayMidnight()
  const log = await readDay(twoWeeksAgo(), { lastDay: today })
  const { routeTractorID, routeODStart } = routeData
  const own = log.flatMap(({ status, odometer, assetid, logdate }) =>
    isDutyRow({ status }) && odometer && assetid === routeTractorID ? [{ miles: odometer, logdate }] : [],
  )
  const last = own.findLast(({ miles }, place) => isBelieved(miles, own[place - 1]?.miles))
  if (!routeTractorID || !last) return
  const first = own.find(({ logdate }) => logdate === today)
  const isCounted = !routeODStart || (isFromZero(routeODStart) && !isFromZero(last.miles))
  joinOdometers({ routeODStart: isCounted ? (first ?? last).miles : routeODStart, routeODEnd: last.miles })
}

/**
 * A co-driver's phone may hold the link to the truck's device. Then this one counts by its positions: too little, from 0, or the way home in
 * another car. The carrier knows what the engine has told. Off duty, that of the time when he left the truck counts.
 */
export async function learnOdometer(): Promise<void> {
  await getRecordsOfRouteTruck()
  const { routeTractorID: truck, routeODStart } = routeData
  // From then on, others may drive it.
  const leftAt = duty.currentDuty === OFF_DUTY && dutySince()
  const isBeside = isTeamToday() && leftAt
  const until = leftAt || Date.now()
  const stored = (await readingsBetween(todayMidnight(), until)) ?? []
  const own = stored.filter(isBorneOut).filter(({ assetid }) => assetid === truck)
  const read = readingAt(until, own, await readDay(todayMidnight()))
  if (!read || (told.truck === truck && !isBeside)) return
  await updateOdometerFromHistory()
  await countAsLogged()
  const miles = Math.round(read.km / KM_CONV)
  countTo(isBeside ? miles : Math.max(miles, routeData.routeODEnd ?? 0))
  if (routeData.routeODStart !== routeODStart) routeSaveWished.emit()
}

/** Fills missing odometers with the last one of the same truck. */
export function withReadings(rows: DayRow[]): DayRow[] {
  const readOf = new Map<number | null, number>()
  return rows.map((row) => {
    if (!isDutyOrMove(row)) return row
    const odometer = row.odometer || readOf.get(row.assetid)
    if (!odometer) return row
    readOf.set(row.assetid, odometer)
    return { ...row, odometer }
  })
}
