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
  if (driven) tellSinceHalt(driven.miles, lastPosition, driven.at)
}

/**
 * A co-driver's phone may hold the link to the truck's device. Then this one counts by its positions: too little, from 0, or the way home in
 * another car. The carrier knows what the engine has told.
 */
export async function learnOdometer(): Promise<void> {
  const { routeODStart, routeODEnd, routeTractorID: truck } = routeData
  if (truck <= 0) return
  const until = lastInTruck({ status: duty.currentDuty, starttime: dutySince() }, Date.now())
  const miles = await milesTold(todayMidnight(), until, truck, Number(routeODEnd))
  const isBeside = isTeamToday() && duty.currentDuty === OFF_DUTY
  // In a team, others may have driven it since this phone has heard its engine.
  const isKnown = isTeamToday() ? doesEngineCount() : told.truck === truck
  if (!miles || (isKnown && !isBeside)) return
  await countAsLogged()
  // Meanwhile the carrier may have told which truck the driver has by now.
  if (truck !== routeData.routeTractorID) return
  countTo(isBeside ? miles : Math.max(miles, Number(routeData.routeODEnd)))
  if (routeData.routeODStart !== routeODStart) routeSaveWished.emit()
}

/** The same for a day that is over: the carrier may know only now. */
export async function learnLastOdometer(day: number): Promise<void> {
  const last = lastDuty(await readDay(day))
  if (!last?.assetid) return
  const until = lastInTruck(last, dayDelta(day, 1) - 1)
  const miles = await milesTold(day, until, last.assetid, Number(leftWith(last.assetid, day)))
  if (!miles) return
  correctLastMiles(last.assetid, day, miles)
  await countAsLogged()
}

/**
 * Who has gone off duty has left the truck: from then on, others may drive it. It may have halted within that minute. `now`: when his present duty is
 * looked at, or his day ended.
 */
const lastInTruck = (
  { status, starttime = Infinity }: { status: number; starttime?: number },
  now: number,
) => (status === OFF_DUTY ? Math.min(starttime + MINUTE, now) : now)

/** The truck's odometer at that time of the day, by what its engine has told the carrier, or what this phone has `known`, if that can be true. */
async function milesTold(
  day: number,
  time: number,
  truck: number,
  known: number,
): Promise<number | undefined> {
  await getMissingDrivingRecsFromServer(truck, day)
  const readings = (await readingsBetween(day, time)) ?? []
  const read = readingAt(time, truck, readings, await readDay(day))
  if (!read) return undefined
  await updateOdometerFromHistory(day, todayMidnight())
  return mayHaveTold(known, time, truck, readings) ? known : Math.round(read.km / KM_CONV)
}
