import { configNumber } from '../../config/settings.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { getCurrentLogDate } from '../../elog/day/shownDay.ts'
import { APP_EVENT, AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import { updateMissingJobDays } from '../../jobs/made/routeDays.ts'
import { removeRouteStopAg } from '../../jobs/made/stops.ts'
import { uploadUnscheduledStop } from '../../jobs/made/upload/stopUpload.ts'
import { stopPage } from '../../manifest/sources/kindOfStop.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { AG_SOURCE, jobList, type RouteItem } from '../../records/route/jobList.ts'
import { setShortHaulOption } from '../exemptions/airMiles.ts'
import { showDay } from '../page/days/steps.ts'
import { closePanel } from '../panels.ts'

/** Once a day, a farm driver without any source for today is offered yesterday's, or to choose some. */
export async function offerSourcesForToday(): Promise<void> {
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  if (!build.agriculture || agExemption.askAgSources >= today) return
  agExemption.askAgSources = today
  if (hasSources(today) || configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0) return

  const hasYesterdays = hasSources(yesterday)
  const offer = hasYesterdays
    ? "Would you like to use yesterday's sources?"
    : 'Would you like to do that now?'
  const msg = `There are no sources assigned for today. ${offer}`
  const { button } = await raisePrompt({ title: 'ASSIGN SOURCES', msg, buttons: ['Yes', 'No'] }).answer
  if (button !== 1) return

  if (hasYesterdays) {
    await updateMissingJobDays(yesterday, today)
    void uploadUnscheduledStop()
  } else {
    // The page adds to the shown day, and the driver may have looked at another one meanwhile.
    await showDay(today)
    await closePanel()
    await goToUnscheduledStop()
  }
  const done = hasYesterdays ? 'Assigning sources from yesterday' : 'Manually assigning sources'
  await saveEldEdits(`${done} for ${formatDate(today, 5)}`, { type: AUDIT_NOTE })
}

export const hasSources = (day: number) =>
  jobList.joblistAll.some((item) => item.routeDay === day && item.JobLocationBased === AG_SOURCE)

/** The page on which the driver adds a source or changes the reporting location. */
export async function goToUnscheduledStop(): Promise<void> {
  if (!vehicleInMotion()) await pushPage(stopPage())
}

/** Takes a source or reporting location off the shown day, and with the last one the short-haul radius around it. */
export async function removeRouteStopAgElog(source: RouteItem): Promise<void> {
  const day = eLogData.currentLogDate
  const date = getCurrentLogDate()
  if (!(await removeRouteStopAg(source))) return
  void uploadUnscheduledStop()
  const what = `${source.JobName.toUpperCase()} ${build.agriculture ? 'source' : 'location'}`
  await saveEldEdits(`Removing the ${what} for ${date}`, { type: APP_EVENT })
  if (isShortHaulBuild() && !build.passenger && !hasSources(day)) await setShortHaulOption(day, -1)
}
