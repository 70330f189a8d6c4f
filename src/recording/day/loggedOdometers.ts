// The truck's odometer, by the driver's log. The log knows of drives that he has recorded with other phones. The carrier's own reading may
// be hours old.
import { dutySince } from '../../config/facts/dutySince.ts'
import {
  correctLastMiles,
  isBelieved,
  isFromZero,
  isSameCount,
  leftWith,
  told,
} from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount, joinOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { KM_CONV } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { isDutyRow, lastDuty } from '../../elog/rows/dayRows.ts'
import { readingAt } from '../../engine/upkeep/corrections.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { readingsBetween } from '../../engine/upkeep/readings.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { countFrom } from '../../location/track/gpsOdometer.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { getMissingDrivingRecsFromServer } from '../unidentified/serverRecords.ts'

/** Call it after a sign-in, or for a truck that is new to the phone. While the log may lack drives of another phone, it does nothing. */
export async function countAsLogged(): Promise<void> {
  if (isLogInDoubt(getPeopleID())) return
  const today = todayMidnight()
  const log = await readDay(twoWeeksAgo(), { lastDay: today })
  const { routeTractorID, routeODStart } = routeData
  const own = log.flatMap(({ status, odometer, assetid, logdate, starttime: at, lat, lon }) =>
    isDutyRow({ status }) && odometer && assetid === routeTractorID
      ? [{ miles: odometer, logdate, status, at, lat: Number(lat), lon: Number(lon) }]
      : [],
  )
  const last = own.findLast(({ miles }, place) => isBelieved(miles, own[place - 1]?.miles))
  if (!routeTractorID || !last) return
  // What he has driven since that row, only this phone has counted.
  const counted = leftWith(routeTractorID, today) ?? 0
  if (isSameCount(counted, last.miles)) joinOdometers({ routeODEnd: counted })
  const first = own.find(({ logdate }) => logdate === today)
  const hasComeHere = last.status === DRIVING && last.miles >= (routeData.routeODEnd ?? 0)
  const isCounted = !routeODStart || (isFromZero(routeODStart) && !isFromZero(last.miles))
  const driven = own.findLast(({ logdate, status }) => logdate === today && status === DRIVING)
  joinOdometers(
    { routeODStart: isCounted ? (first ?? last).miles : routeODStart, routeODEnd: last.miles },
    routeODStart || !driven ? undefined : { truck: routeTractorID, engine: '', ...driven },
  )
  if (hasComeHere) countFrom(last)
}

/**
 * A co-driver's phone may hold the link to the truck's device. Then this one counts by its positions: too little, from 0, or the way home in
 * another car. The carrier knows what the engine has told, perhaps only once the `day` is over. Off duty, that of the time when he left the truck
 * counts: from then on, others may drive it.
 */
export async function learnOdometer(day = todayMidnight()): Promise<void> {
  const { routeODStart } = routeData
  const isPast = day < todayMidnight()
  const last = isPast ? lastDuty(await readDay(day)) : undefined
  const truck = isPast ? last?.assetid : routeData.routeTractorID
  if (!truck || truck < 0) return
  await getMissingDrivingRecsFromServer(truck, day)
  const leftAt = (last?.status ?? duty.currentDuty) === OFF_DUTY && (last?.starttime ?? dutySince())
  const until = leftAt || Math.min(Date.now(), dayDelta(day, 1) - 1)
  const read = readingAt(until, truck, (await readingsBetween(day, until)) ?? [], await readDay(day))
  const isBeside = isTeamToday() && leftAt
  // In a team, others may have driven it since this phone has heard its engine.
  const isKnown = isTeamToday() ? doesEngineCount() : told.truck === truck
  if (!read || (!isPast && isKnown && !isBeside)) return
  await updateOdometerFromHistory(day, todayMidnight())
  const miles = Math.round(read.km / KM_CONV)
  if (isPast) correctLastMiles(truck, day, miles)
  await countAsLogged()
  if (isPast) return
  countTo(isBeside ? miles : Math.max(miles, routeData.routeODEnd ?? 0))
  if (routeData.routeODStart !== routeODStart) routeSaveWished.emit()
}
