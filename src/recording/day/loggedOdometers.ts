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
import { countTo, doesEngineCount, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { isDutyRow, lastDuty } from '../../elog/rows/dayRows.ts'
import { mayHaveTold, readingAt } from '../../engine/upkeep/corrections.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { readingsBetween } from '../../engine/upkeep/readings.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { countFrom, tellSinceHalt } from '../../location/track/gpsOdometer.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { getMissingDrivingRecsFromServer } from '../unidentified/serverRecords.ts'

/** Call it after a sign-in, or for a truck that is new to the phone. While the log may lack drives of another phone, it does nothing. */
export async function countAsLogged(): Promise<void> {
  if (isLogInDoubt(getPeopleID())) return
  const today = todayMidnight()
  const log = await readDay(twoWeeksAgo(), { lastDay: today })
  const { routeTractorID: truck, routeODStart, routeODEnd } = routeData
  const own = log.flatMap(({ status, odometer, assetid, logdate, starttime: at, lat, lon }) =>
    isDutyRow({ status }) && odometer && assetid === truck
      ? [{ miles: odometer, logdate, status, at, lat: Number(lat), lon: Number(lon) }]
      : [],
  )
  const last = own.findLast(({ miles }, place) => isBelieved(miles, own[place - 1]?.miles))
  if (!truck || !last) return
  // The log may have been counted from 0. Else it tells the truck's present count, and the phone may know one from before it got another device.
  const goesOn = (known: number) => isFromZero(last.miles) || isSameCount(known, last.miles)
  // What he has driven since that row, only this phone has counted.
  const miles = Math.max(last.miles, ...[leftWith(truck, today) ?? 0, routeODEnd ?? 0].filter(goesOn))
  const first = own.find(({ logdate }) => logdate === today) ?? last
  const driven = own.findLast(({ logdate, status }) => logdate === today && status === DRIVING)
  setOdometers(
    { routeODStart: routeODStart && goesOn(routeODStart) ? routeODStart : first.miles, routeODEnd: miles },
    routeODStart || !driven ? undefined : { truck, engine: '', ...driven },
  )
  if (last.status === DRIVING && last.miles === miles) countFrom(last)
  if (driven && miles > last.miles) tellSinceHalt(last.miles, lastPosition, driven.at)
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
  // The truck may have halted within the minute in which the driver went off duty.
  const until = Math.min(leftAt ? leftAt + MINUTE : Infinity, Date.now(), dayDelta(day, 1) - 1)
  const readings = (await readingsBetween(day, until)) ?? []
  const read = readingAt(until, truck, readings, await readDay(day))
  const isBeside = isTeamToday() && leftAt
  // In a team, others may have driven it since this phone has heard its engine.
  const isKnown = isTeamToday() ? doesEngineCount() : told.truck === truck
  if (!read || (!isPast && isKnown && !isBeside)) return
  await updateOdometerFromHistory(day, todayMidnight())
  const known = Number(isPast ? leftWith(truck, day) : routeData.routeODEnd)
  const miles = mayHaveTold(known, until, truck, readings) ? known : Math.round(read.km / KM_CONV)
  if (isPast) correctLastMiles(truck, day, miles)
  await countAsLogged()
  // Meanwhile the carrier may have told which truck the driver has by now.
  if (isPast || truck !== routeData.routeTractorID) return
  countTo(isBeside ? miles : Math.max(miles, routeData.routeODEnd ?? 0))
  if (routeData.routeODStart !== routeODStart) routeSaveWished.emit()
}
