import { engineOf, isBelieved, isSameCount } from '../../config/lookups/odometerReadings.ts'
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

/** What the driver has read last. `counted`: the odometer until then, if the day's first one has stayed. */
const read = record(() => ({ by: '', miles: 0, counted: 0 }))

function known() {
  const { routeTractorID: truck, routeODStart, routeODEnd } = routeData
  const [first, last] = [routeODStart || routeODEnd || 0, routeODEnd || 0]
  return { by: [getPeopleID(), truck, todayMidnight()].join(), first, last: Math.max(first, last) }
}

/**
 * The driver has read the dashboard of the route's truck at the pump or for an inspection, perhaps some time ago. Where the truck still stands as he
 * read it last, he had mistyped that. If two readings agree, what was known before them was a slip.
 */
export function readDashboard(miles: number): void {
  const { by, last } = known()
  if (!miles || miles === last) return
  if (read.by !== by) Object.assign(read, { by, miles: 0, counted: 0 })
  const isAgreed = read.miles > 0 && isSameCount(read.miles, miles) && !isSameCount(miles, last)
  const wasSlip = read.miles === last || isAgreed
  if (wasSlip || (miles > last && isBelieved(miles, last))) standsAt(miles)
  else read.miles = miles
}

/**
 * The driver says where the truck stands. Where no engine has told its odometer, nobody else knows how far others have driven it, and the phone may have
 * counted from 0. Today's way in it stays: from 1 to 21 becomes 256,880 to 256,900.
 */
export function standsAt(miles: number): void {
  const { first, last } = known()
  const isFirstWrong = first === last || miles < first || !isSameCount(first, miles)
  if (isFirstWrong) countFrom(miles - last + first, miles)
  else countFrom(first, miles, last)
  if (isFirstWrong && first < last) read.counted = miles
}

/** The driver says with which odometer he has found the truck today. What was counted since follows, up to where he has read the dashboard. */
export function foundWith(begin: number): void {
  const { by, first, last } = known()
  const hasRead = read.by === by && read.counted > 0 && begin <= last
  if (hasRead) countFrom(begin, last, read.counted)
  else countFrom(begin, begin + last - first)
}

/** The truck began the day with `begin`, and stands at `miles` now. The log follows, up to what was `counted` when he read another odometer. */
function countFrom(begin: number, miles: number, counted = 0): void {
  const { by, first, last } = known()
  const { lat, lon } = lastPosition
  const truck = routeData.routeTractorID
  // An engine may count otherwise than its dashboard.
  if (engineOf(truck)) return
  Object.assign(read, { by, miles, counted: counted && counted + begin - first })
  setOdometers({ routeODStart: begin, routeODEnd: miles }, undefined, lat ? { lat, lon, miles } : undefined)
  const corrected = (row: ElogRow) => {
    if (row.assetid !== truck || row.odometer === null) return row
    const odometer = Number(row.odometer)
    const isCounted = odometer >= first && odometer <= (counted || last)
    return { ...row, odometer: Math.min(isCounted ? odometer - first + begin : odometer, miles) }
  }
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
