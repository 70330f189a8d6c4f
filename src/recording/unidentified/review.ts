// Unidentified driving, for the pages of the log.

import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { REJECTED, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { routeData } from '../../records/route/routeData.ts'
import { tractorOf } from './missedDriving.ts'
import { getMissingDrivingRecsFromServer } from './serverRecords.ts'
import { findUnidentifiedDriving, getUnassignedDrivingFromLocal, REVIEW_PAGE } from './unidentifiedDriving.ts'

/** How many minutes the driver's trucks of a log day drove without a driver. He must accept or reject them. */
export function minutesUnassigned(day: number): number {
  const drives = unassignedDriving.drives.filter(
    ({ DRIVEDAY, isInLog, reviewed }) => DRIVEDAY === day && isInLog && reviewed !== REJECTED,
  )
  return drives.reduce((minutes, { startTime, endTime }) => minutes + (endTime - startTime) / MINUTE, 0)
}

/** Brings the list up to date and opens the review page. That page clears `busyGettingUnassignedDriving` when it closes. */
export async function openUnassignedDriving({ allDays = false } = {}): Promise<void> {
  if (mustWait()) return
  unassignedDriving.unassignedType = allDays
  unassignedDriving.busyGettingUnassignedDriving = true
  modalShowTry('Checking all drivers . . .')
  try {
    const hasManifest = currentLogDate() in routeData.manifest
    if (hasManifest) await fetchRecordsOf(currentLogDate())
    await getUnassignedDrivingFromLocal({ allData: hasManifest && allDays })
    await pushPage(REVIEW_PAGE)
  } finally {
    modalHideTry()
    unassignedDriving.busyGettingUnassignedDriving = topPage() === REVIEW_PAGE
  }
}

/**
 * Call it when the log of a driver who comes from another phone is here: what he drove beside it is listed on this one, too. The carrier has
 * those records.
 */
export async function fetchRecordsOfLastDays(): Promise<void> {
  for (let day = todayMidnight(); day >= twoWeeksAgo(); day = dayDelta(day, -1)) await fetchRecordsOf(day)
  await findUnidentifiedDriving()
}

/** Asks the carrier for the records of each truck that the log names on that day. */
async function fetchRecordsOf(day: number): Promise<void> {
  const named = (await readDay(day)).map(({ assetid }) => assetid ?? 0)
  const trucks = new Set([tractorOf(day), ...named].filter((truck) => truck > 0))
  await Promise.all([...trucks].map((truck) => getMissingDrivingRecsFromServer(truck, day)))
}
