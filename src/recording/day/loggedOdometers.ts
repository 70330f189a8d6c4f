// The truck's odometer, by the driver's log. The log knows of drives that he has recorded with other phones. The carrier's own reading may
// be hours old.
import { dutySince } from '../../config/facts/dutySince.ts'
import { isBelieved, isFromZero, takeBackMiles } from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount, joinOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { KM_CONV } from '../../core/text/units.ts'
import { dayDelta, setToMidnightTz, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { byStart, type DayRow, isDutyOrMove, isDutyRow } from '../../elog/rows/dayRows.ts'
import { isBorneOut, readingAt } from '../../engine/upkeep/corrections.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { readingsBetween } from '../../engine/upkeep/readings.ts'
import { dayEndedWith, routeSaveWished } from '../../engine/wishes.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { isTeamsDay, tractorOf } from '../unidentified/missedDriving.ts'
import { fetchRecordsOf, getMissingDrivingRecsFromServer } from '../unidentified/serverRecords.ts'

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
 * another car. The carrier knows what the engine has told.
 */
export async function learnOdometer(): Promise<void> {
  const { routeTractorID: truck, routeODStart } = routeData
  if (truck > 0) await getMissingDrivingRecsFromServer(truck, todayMidnight())
  // From then on, others may drive it.
  const leftAt = duty.currentDuty === OFF_DUTY && dutySince()
  const isBeside = isTeamToday() && leftAt
  const miles = await readUntil(leftAt || Date.now(), truck)
  if (!miles || (doesEngineCount() && !isBeside)) return
  await updateOdometerFromHistory()
  await countAsLogged()
  countTo(isBeside ? miles : Math.max(miles, routeData.routeODEnd ?? 0))
  if (routeData.routeODStart !== routeODStart) routeSaveWished.emit()
}

/**
 * What another phone has heard on the last day of work, the carrier may have got only after this one fell asleep: that of a co-driver, or the
 * driver's own last one.
 */
export async function learnLastDay(): Promise<void> {
  const today = todayMidnight()
  const log = (await readDay(twoWeeksAgo(), { lastDay: today })).filter(isDutyRow).sort(byStart)
  const last = log.findLast(({ logdate, starttime }) => logdate < today && logdate < starttime)
  if (!last) return
  const { logdate: day, status, starttime } = last
  await fetchRecordsOf(day)
  // He may have rested since.
  await updateOdometerFromHistory(day, today)
  const truck = tractorOf(day)
  const miles =
    isTeamsDay(day) && (await readUntil(status === OFF_DUTY ? starttime : dayDelta(day, 1) - 1, truck))
  if (!miles) return
  takeBackMiles(truck, day, miles)
  dayEndedWith.emit({ day, truck, miles })
}

/** What the truck's engine has told last on that log day, until that time; 0 if nobody knows it. */
async function readUntil(time: number, truck: number): Promise<number> {
  const day = setToMidnightTz(time)
  const stored = (await readingsBetween(day, time)) ?? []
  const own = stored.filter(isBorneOut).filter(({ assetid }) => assetid === truck)
  return Math.round((readingAt(time, own, await readDay(day))?.km ?? 0) / KM_CONV)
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
