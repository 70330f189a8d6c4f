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

/** The home page always shows today, whatever day another page has shown before. */
export const followToday = (): Stop => watch(topPage, showToday)

function showToday(): void {
  const today = todayMidnight()
  if (topPage() === 'home' && eLogData.currentLogDate !== today) void setCurrentLogDate(today)
}

export async function changeDuty(): Promise<void> {
  await chooseCurrentDuty()
  // If the driver had to certify an older day first, that one is still shown.
  showToday()
}

/** The route's truck, or else the one of the carrier's summary of today. In the lite edition, what the driver has typed. */
export function todaysTruck(): string {
  if (build.liteVer && routeData.truckNumber) return routeData.truckNumber
  const [summary] = eldSummaryObj.days
  if (routeData.routeTractorID > 0) return getAssetNameFromID(routeData.routeTractorID)
  if (!summary) return ''
  const listed = summary.RouteTractorID > 0 ? getAssetNameFromID(summary.RouteTractorID) : ''
  return listed || summary.RouteTruckNumber
}

export const todaysDocument = () => routeData.routeTrackingID || eldSummaryObj.days[0]?.RouteTrackingID
