/*
 * Fills and empties a day's list of sources, which other builds call reporting locations. Changes
 * go through changeStops, and notes in the log record what was done. The daily offer either copies
 * yesterday's sources or leads to the page for adding a stop. Removing the last one can also end
 * the short-haul exemption, so the list is read again after the change.
 */
import { configNumber } from '../../config/settings.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { APP_EVENT, AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { changeStops } from '../../jobs/made/stops.ts'
import { stopPage } from '../../manifest/sources/kindOfStop.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { setShortHaulOption } from '../exemptions/airMiles.ts'

/** Once a day, a farm driver without sources for today is asked whether to take yesterday's or to choose others. */
export async function offerSourcesForToday(): Promise<void> {
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  // askAgSources holds the midnight of the day last dealt with, so any later call on the same day
  // ends here.
  if (!build.agriculture || agExemption.askAgSources >= today) return
  // Stored before the remaining checks and the question. A day that already has sources at the
  // first call is therefore not asked about later, even if they are removed.
  agExemption.askAgSources = today
  if (sourcesOf(today).length > 0 || configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0) return

  const hasYesterdays = sourcesOf(yesterday).length > 0
  const offer = hasYesterdays
    ? "Would you like to use yesterday's sources?"
    : 'Would you like to do that now?'
  const msg = text('There are no sources assigned for today. {0}', text(offer))
  const { button } = await raisePrompt({ title: 'ASSIGN SOURCES', msg, buttons: ['Yes', 'No'] }).answer
  // Buttons count from 1, so 1 is "Yes"; any other answer adds nothing and leaves no note.
  if (button !== 1) return

  if (hasYesterdays) {
    // Yesterday's places are added to today as new stops, with fullEmpty 1 where WorkName is '1'
    // and 0 otherwise.
    const added = sourcesOf(yesterday).map(
      (place) => ({ place, fullEmpty: place.WorkName === '1' ? 1 : 0 }) as const,
    )
    await changeStops(today, { added })
  } else await goToUnscheduledStop(today)
  const done = hasYesterdays ? 'Assigning sources from yesterday' : 'Manually assigning sources'
  await saveEldEdits(`${done} for ${formatDate(today, 'MM/DD/YYYY')}`, { type: AUDIT_NOTE })
}

/** Opens the page on which the driver adds a source or a reporting location to a log day. */
export async function goToUnscheduledStop(logDate: number): Promise<void> {
  if (!mustWait()) await pushPage(stopPage(), { logDate })
}

/**
 * A function, so the build is looked at on each removal and not once at import.
 */
const REMOVAL = () =>
  build.agriculture
    ? {
        question:
          'Removing a source will affect exemptions for locations where you have already arrived. Do you want to remove this source from your route?',
        title: 'REMOVE SOURCE',
      }
    : {
        question: 'Do you want to remove this reporting location for this date?',
        title: 'REMOVE REPORTING LOCATION',
      }

/** Removes a source or reporting location from its day. With the last one, the short-haul exemption ends, too. */
export async function removeFromDay(source: RouteItem): Promise<void> {
  const { question, title } = REMOVAL()
  if ((await confirmMessage(question, title, ['Yes', 'No'])) !== 1) return
  const { JobID, routeDay: day } = source
  const date = formatDate(day, 'MM/DD/YYYY')
  // Without a successful change nothing is noted and the exemption stays.
  if (!(await changeStops(day, { removed: [source] }))) return
  // Two entries for one removal: an audit note with the job's ID, then an app event with its name
  // in capitals.
  void saveEldEdits(`Removing location ${JobID} for ${date}`, { type: AUDIT_NOTE })
  const what = `${source.JobName.toUpperCase()} ${build.agriculture ? 'source' : 'location'}`
  await saveEldEdits(`Removing the ${what} for ${date}`, { type: APP_EVENT })
  // The list is read after the removal, so a length of 0 means that this was the last one. The
  // value -1 ends the exemption.
  if (isShortHaulBuild() && !build.passenger && sourcesOf(day).length === 0) await setShortHaulOption(day, -1)
}
