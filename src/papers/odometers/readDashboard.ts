import {
  engineOf,
  isBelieved,
  isFromZero,
  isSameCount,
  wayBetween,
} from '../../config/lookups/odometerReadings.ts'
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

/** What the driver has read last, and the odometers before it. `isOnWay`: the day's first one has stayed. */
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
  const { by, ...present } = known()
  if (!miles || miles === present.last) return
  const isHis = read.by === by
  // If he reads the same truck again where it stands, he had mistyped that.
  const isAgain = isHis && read.miles === present.last
  // One reading may be a slip. If the next one agrees with it, what was known before was one.
  const isAgreed = isHis && isSameCount(read.miles, miles) && !isSameCount(miles, present.last)
  const countsOn = ({ last }: { last: number }) =>
    isAgain ? isFromZero(last) || isSameCount(last, miles) : last < miles && isBelieved(miles, last)
  const before = isAgain && countsOn(read) ? { first: read.first, last: read.last } : present
  Object.assign(read, { by, miles, ...before, isOnWay: false })
  if (!isAgreed && !countsOn(before)) return
  const { first, last } = before
  const isNews = isAgreed || first === last || miles < first || (isFromZero(last) && !isFromZero(miles))
  read.isOnWay = !isNews
  beginWith(isNews ? miles - (last - first) : first, miles, present.first + last - first)
}

/** The driver says with which odometer he has found the truck today. What was counted since follows, up to where he has read the dashboard. */
export function foundWith(begin: number): void {
  const { by, first, last } = known()
  const hasRead = read.by === by && (read.isOnWay || !isSameCount(first, last))
  if (hasRead && begin <= last) {
    beginWith(begin, last, read.last)
    read.last += begin - first
    return
  }
  countFrom(begin)
  // What he reads next doesn't bring back the first odometer that he has replaced.
  if (first !== last) Object.assign(read, { first: begin, last: read.miles })
}

/** The driver says where the truck stands. If it never stood so low today, the day's first odometer was wrong. */
export function standsAt(miles: number): void {
  const { first, last } = known()
  if (miles < first) countFrom(miles - wayBetween(first, last))
  else if (miles < last) beginWith(first, miles, last)
  else readDashboard(miles)
}

/** All that was counted today began with another odometer. */
function countFrom(begin: number): void {
  const { by, first, last } = known()
  const miles = begin + wayBetween(first, last)
  beginWith(begin, miles, last)
  Object.assign(read, { by, miles, first, last, isOnWay: false })
}

/** The truck began the day with `begin`, and stands at `miles` now. The log follows, for what it had reckoned up to the odometer `until`. */
function beginWith(begin: number, miles: number, until: number): void {
  const { first } = known()
  const { lat, lon } = lastPosition
  const truck = routeData.routeTractorID
  if (engineOf(truck)) return
  setOdometers({ routeODStart: begin, routeODEnd: miles }, undefined, lat ? { lat, lon, miles } : undefined)
  const corrected = (row: ElogRow) => {
    if (row.assetid !== truck || row.odometer === null) return row
    const odometer = Number(row.odometer)
    const isShifted = odometer >= first && odometer <= until
    return { ...row, odometer: Math.min(isShifted ? odometer - first + begin : odometer, miles) }
  }
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
