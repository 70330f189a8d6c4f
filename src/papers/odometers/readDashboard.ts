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

/**
 * What the driver has read last, and the odometers before it. If he reads the same truck again where it stands, he had mistyped that. `isOnWay`: the
 * day's first odometer has stayed.
 */
const read = record(() => ({ by: '', miles: 0, first: 0, last: 0, isOnWay: false }))

function known() {
  const { routeTractorID: truck, routeODStart, routeODEnd } = routeData
  const [first, last] = [routeODStart || routeODEnd || 0, routeODEnd || 0]
  return { by: [getPeopleID(), truck, todayMidnight()].join(), first, last: Math.max(first, last) }
}

/**
 * The driver has read the dashboard of the route's truck: for the manifest, at the pump or for an inspection. Where no engine has told its odometer,
 * nobody else knows how far others have driven it, and the phone may have counted from 0. Today's way in it stays: from 1 to 21 becomes 256,880 to
 * 256,900. An engine may count otherwise than its dashboard.
 */
export function readDashboard(miles: number): void {
  const { by, ...before } = known()
  if (engineOf(routeData.routeTractorID) || miles === before.last) return
  const isAgain = read.by === by && read.miles === before.last
  // One reading may be a slip. If the next one agrees with it, what was known before was one.
  const isAgreed = read.by === by && isSameCount(read.miles, miles) && !isSameCount(miles, before.last)
  const { first, last } = isAgain ? read : before
  Object.assign(read, { by, miles, first, last, isOnWay: false })
  const isNews = isAgreed || first === last || (isFromZero(last) && !isFromZero(miles))
  const begin = isNews ? miles - (last - first) : first
  const isOld = miles < last && !isAgain
  if (!isAgreed && (isOld || !isBelieved(miles, last) || !isSameCount(begin, miles))) return
  read.isOnWay = !isNews
  beginWith(begin, miles, before.first + last - first)
}

/** The driver says with which odometer he has found the truck today. What was counted since follows, up to where he has read the dashboard. */
export function foundWith(begin: number): void {
  if (engineOf(routeData.routeTractorID)) return
  const { by, first, last } = known()
  const more = begin - first
  if (read.by === by && read.isOnWay) {
    beginWith(begin, last, read.last)
    read.last += more
  } else {
    beginWith(begin, last + more, last)
    Object.assign(read, { by, miles: last + more, first, last, isOnWay: false })
  }
}

/** The driver says where the truck stands. If it never stood so low today, the day's first odometer was wrong. */
export function standsAt(miles: number): void {
  const { first, last } = known()
  if (miles < first) foundWith(miles + first - last)
  else readDashboard(miles)
}

/** The truck began the day with `begin`, and stands at `miles` now. The log follows, for what it had reckoned up to the odometer `until`. */
function beginWith(begin: number, miles: number, until: number): void {
  const { first } = known()
  const { lat, lon } = lastPosition
  const truck = routeData.routeTractorID
  setOdometers({ routeODStart: begin, routeODEnd: miles }, undefined, lat ? { lat, lon, miles } : undefined)
  const corrected = (row: ElogRow) => {
    const odometer = row.assetid === truck ? Number(row.odometer ?? -1) : -1
    return odometer >= first && odometer <= until ? { ...row, odometer: odometer - first + begin } : row
  }
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
