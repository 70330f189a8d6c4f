// What the pages of the log need of the unidentified driving.

import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { MINUTE } from '../../core/text/units.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { REJECTED, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { routeData } from '../../records/route/routeData.ts'
import { tractorOf } from './missedDriving.ts'
import { getMissingDrivingRecsFromServer } from './serverRecords.ts'
import { getUnassignedDrivingFromLocal, REVIEW_PAGE } from './unidentifiedDriving.ts'

/** Sums for each log day what its manifest's truck drove without a driver. Answers whether the shown day has any. */
export function checkUnassigned(): boolean {
  const byDay: Record<number, number> = {}
  for (const { DRIVEDAY: day, assetid, reviewed, startTime, endTime } of unassignedDriving.drives) {
    if (reviewed !== REJECTED && assetid !== 0 && assetid === tractorOf(day))
      byDay[day] = (byDay[day] ?? 0) + (endTime - startTime) / MINUTE
  }
  unassignedDriving.totMinutesUnassingedByDay = byDay
  unassignedDriving.totMinutesUnassingedToday = byDay[currentLogDate()] ?? 0
  return unassignedDriving.totMinutesUnassingedToday > 0
}

/** Brings the list up to date and opens its review, which clears `busyGettingUnassignedDriving` when it closes. */
export async function openUnassignedDriving({ allDays = false } = {}): Promise<void> {
  if (mustWait()) return
  unassignedDriving.unassignedType = allDays
  unassignedDriving.busyGettingUnassignedDriving = true
  modalShowTry('Checking all drivers . . .')
  try {
    const hasManifest = currentLogDate() in routeData.manifest
    if (hasManifest) {
      await getMissingDrivingRecsFromServer(tractorOf(currentLogDate()), currentLogDate())
    }
    await getUnassignedDrivingFromLocal({ allData: hasManifest && allDays })
    await pushPage(REVIEW_PAGE)
  } finally {
    modalHideTry()
    unassignedDriving.busyGettingUnassignedDriving = topPage() === REVIEW_PAGE
  }
}
