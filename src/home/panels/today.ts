import { watch } from 'vue'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { build } from '../../core/build.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import type { Stop } from '../../platform/stop.ts'
import { chooseCurrentDuty } from '../../recording/popup/dutyPopup.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'

/** Another page may have shown another day. */
export const followToday = (): Stop => watch(topPage, showToday)

function showToday(): void {
  const today = todayMidnight()
  if (topPage() === 'home' && eLogData.currentLogDate !== today) void setCurrentLogDate(today)
}

export async function changeDuty(): Promise<void> {
  await chooseCurrentDuty()
  // He may have been shown a day that he has to certify first.
  showToday()
}

/** The route's. Until there is one, what the carrier has on record for the day. A lite app knows it by the driver's word. */
export function todaysTruck(): string {
  if (build.liteVer && routeData.truckNumber) return routeData.truckNumber
  const [summary] = eldSummaryObj.days
  if (routeData.routeTractorID > 0) return getAssetNameFromID(routeData.routeTractorID)
  if (!summary) return ''
  const listed = summary.RouteTractorID > 0 ? getAssetNameFromID(summary.RouteTractorID) : ''
  return listed || summary.RouteTruckNumber
}

export const todaysDocument = () => routeData.routeTrackingID || eldSummaryObj.days[0]?.RouteTrackingID
