import { engineOf, isBelieved, isFromZero, isSameCount } from '../../config/lookups/odometerReadings.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../saveRouteDetails.ts'

/** What the driver has read last, and the odometers before it. If he reads the same truck again where it stands, he had mistyped that. */
const read = record(() => ({ by: '', miles: 0, first: 0, last: 0 }))

/**
 * The driver has read the dashboard of the route's truck: for the manifest, at the pump or for an inspection. Where no engine has told its odometer,
 * nobody else knows how far others have driven it, and the phone may have counted from 0. Today's way in it stays: from 1 to 21 becomes 256,880 to
 * 256,900. An engine may count otherwise than its dashboard.
 */
export function readDashboard(miles: number): void {
  const { routeTractorID: truck, routeODStart, routeODEnd } = routeData
  if (engineOf(truck)) return
  const known = { first: routeODStart || routeODEnd || 0, last: routeODEnd || 0 }
  const by = [getPeopleID(), truck, todayMidnight()].join()
  const isAgain = read.by === by && read.miles === known.last
  const { first, last } = isAgain ? read : known
  Object.assign(read, { by, miles, first, last })
  const isNews = first === last || (isFromZero(last) && !isFromZero(miles))
  const begin = isNews ? miles - (last - first) : first
  const isOld = miles === known.last || (miles < last && !isAgain)
  if (isOld || !isBelieved(miles, last) || !isSameCount(begin, miles)) return
  const { lat, lon } = lastPosition
  setOdometers({ routeODStart: begin, routeODEnd: miles }, undefined, lat ? { lat, lon, miles } : undefined)
  const corrected = (row: ElogRow) => {
    const way = Number(row.odometer) - known.first
    const isOfToday = row.assetid === truck && row.odometer !== null && way >= 0 && way <= last - first
    return isOfToday ? { ...row, odometer: begin + way } : row
  }
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
