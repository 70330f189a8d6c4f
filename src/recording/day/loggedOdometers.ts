// How far his trucks have come, as his log has it: it knows of the drives that he has told with his other phones. The carrier's
// word on a truck may be hours old.
import { countsOn, noteLeft } from '../../config/lookups/odometerReadings.ts'
import { joinOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, hasHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { type DayRow, isDutyRow, lasts } from '../../elog/rows/dayRows.ts'
import { routeData } from '../../records/route/routeData.ts'

/** After a sign-in, or in a truck that the phone doesn't know. Until the log is whole, it may lack today's drives. */
export async function countAsLogged(): Promise<void> {
  if (!hasHomeTimeZone() || isLogInDoubt(getPeopleID())) return
  const today = todayMidnight()
  const log = await readDay(dayDelta(today, -1), { lastDay: today })
  const { routeTractorID, routeODStart, routeODEnd } = routeData
  const own = log.flatMap(({ status, odometer, assetid, logdate }) =>
    isDutyRow({ status }) && odometer && assetid === routeTractorID ? [{ miles: odometer, logdate }] : [],
  )
  // A leap is believed only once the truck counts on from there.
  const last = own.findLast(({ miles }, place) => place === 0 || countsOn(own[place - 1].miles, miles))
  if (!routeTractorID || !last) return
  const first = own.find(({ logdate }) => logdate === today)
  joinOdometers({ routeODStart: routeODStart || (first ?? last).miles, routeODEnd: last.miles })
  // Others may have driven it since yesterday.
  if (!first && !routeODEnd) noteLeft()
}

/** A duty without one stands where the truck's last one did. */
export function withReadings(rows: DayRow[]): DayRow[] {
  const readOf = new Map<number | null, number>()
  return rows.map((row) => {
    if (!lasts(row)) return row
    const odometer = row.odometer || readOf.get(row.assetid)
    if (!odometer) return row
    readOf.set(row.assetid, odometer)
    return { ...row, odometer }
  })
}
