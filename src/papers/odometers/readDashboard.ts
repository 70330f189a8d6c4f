import { engineOf, isBelieved, isFromZero, isSameCount } from '../../config/lookups/odometerReadings.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../saveRouteDetails.ts'

/**
 * The driver has read the dashboard of the route's truck: for the manifest, at the pump or for an inspection. Where no engine has told its odometer,
 * nobody else knows how far others have driven it, and the phone may have counted from 0. Today's way in it stays: from 1 to 21 becomes 256,880 to
 * 256,900. An engine may count otherwise than its dashboard.
 */
export function readDashboard(miles: number): void {
  const { routeTractorID: truck, routeODStart, routeODEnd } = routeData
  const last = routeODEnd || 0
  const first = routeODStart || last
  const isNews = first === last || (isFromZero(last) && !isFromZero(miles))
  const begin = isNews ? miles - (last - first) : first
  if (engineOf(truck) || miles <= last || !isBelieved(miles, last) || !isSameCount(begin, miles)) return
  const { lat, lon } = lastPosition
  setOdometers({ routeODStart: begin, routeODEnd: miles }, undefined, lat ? { lat, lon, miles } : undefined)
  const corrected = (row: ElogRow) => {
    const { assetid, odometer } = row
    const isOld = isNews && assetid === truck && odometer !== null && odometer >= first && odometer <= last
    return isOld ? { ...row, odometer: odometer + miles - last } : row
  }
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
