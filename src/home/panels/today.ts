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

/** In the lite edition, what the driver has typed. Else the route's truck, or that of the carrier's last summary. */
export function todaysTruck(): string {
  const [summary = { RouteTractorID: 0, RouteTruckNumber: '' }] = eldSummaryObj.days
  const names = [
    build.liteVer ? routeData.truckNumber : '',
    getAssetNameFromID(routeData.routeTractorID),
    getAssetNameFromID(summary.RouteTractorID),
    summary.RouteTruckNumber,
  ]
  return names.find(Boolean) ?? ''
}

export const todaysDocument = () => routeData.routeTrackingID || eldSummaryObj.days[0]?.RouteTrackingID
