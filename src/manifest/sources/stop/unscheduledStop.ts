/*
 * Lets a driver add a stop to a log day, in one of three ways that `kindOfStop` decides. A source
 * or a terminal is added as soon as it is picked and confirmed; for other stops the pick is only
 * remembered, and `addChosen` adds it with the stop time. All three end in `addAStop`, which
 * stores the change, notes it if given a note, and closes the page. `closeUnscheduledStop` stands
 * apart: it brings the log and the day's times up to date once the page is gone.
 */
import { shallowReactive } from 'vue'
import { storeJobState } from '../../../config/snapshot/storeJobState.ts'
import { build } from '../../../core/build.ts'
import { closePage, pushPage, topPage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../../core/screen/prompts/messages.ts'
import { SECOND } from '../../../core/text/units.ts'
import { formatDate, padNum2 } from '../../../core/time/dateTexts.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { APP_EVENT, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { text } from '../../../i18n/text.ts'
import { changeStops, type NewStop } from '../../../jobs/made/stops.ts'
import { replayDay } from '../../../jobs/times/replay.ts'
import { getBackgroundPoint } from '../../../location/tracker.ts'
import type { PickedTime } from '../../../platform/handset/dialogs.ts'
import { phone } from '../../../platform/phone.ts'
import { type Location, referenceLists } from '../../../records/carrier/referenceLists.ts'
import { type RouteItem, sourcesOf } from '../../../records/route/jobList.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { kindOfStop } from '../kindOfStop.ts'
import { deleteLocation } from '../locations/deleteLocation.ts'
import { isOwn } from '../locations/filters.ts'
import { redrawLogSoon } from '../redrawLogSoon.ts'

const { after } = ownTimers()

type StopPage = {
  sourceJob: string
  /** "HH:MM" */
  stopTime: string
  /** The id of the chosen location. */
  jobID?: number
  /**
   * True from the start of adding, and still true after a success, so that nothing is added twice
   * while the page closes. Only a failed change sets it back.
   */
  isAdding: boolean
}

/** `day` is the log day that the driver adds to. */
export function openUnscheduledStop(jobName: string, day: () => number) {
  const page = shallowReactive<StopPage>({
    sourceJob: jobName,
    stopTime: formatDate(Date.now(), 'HH:mm'),
    isAdding: false,
  })
  // This page has another name for each kind of stop.
  const own = topPage()
  // The name was taken at opening, so it is this page that gets closed, whichever is on top by
  // then.
  const close = () => own && closePage(own)
  void getActiveJobs()
  // Judged by the list as it stands now, without waiting for the call above.
  if (build.agriculture && !referenceLists.activejobs.some(isOwn)) void sendForFirstSource()

  async function chooseJob(location: Location): Promise<void> {
    const kind = kindOfStop()
    if (kind === 'source') await addSource(location)
    else if (kind === 'terminal') await addTerminal(location)
    else page.jobID = location.JobID
  }

  async function addSource(location: Location): Promise<void> {
    const name = location.JobName.toUpperCase()
    const buttons = ['As Non-Exempt Source', 'As Commodity Origin Source', 'Cancel']
    const button = await confirmMessage(`Add ${name}`, 'ADD COMMODITY SOURCE', buttons)
    // Buttons count from 1 in the order given, so Cancel is 3 and ends it here like any other
    // answer.
    if (button !== 1 && button !== 2) return
    const kind = button === 2 ? 'Origin source' : 'Non-Exempt source'
    await addAStop({ place: location, fullEmpty: button === 2 ? 1 : 0 }, { note: `${kind} ${name}` })
  }

  /** A day has one reporting location: the new one replaces the old one. */
  async function addTerminal(location: Location): Promise<void> {
    const name = location.JobName.toUpperCase()
    if ((await confirmMessage(`Add ${name}`, 'ADD REPORTING LOCATION', ['Yes', 'Cancel'])) !== 1) return
    // Read after the Yes, so these are the sources that the day has at the moment of replacing.
    // Without them the new location would merely join the old one.
    const removed = sourcesOf(day())
    await addAStop({ place: location, fullEmpty: 1 }, { removed, note: `Terminal Location ${name}` })
  }

  // Looked up anew at each call: an id that has left the list no longer counts as chosen.
  const chosen = () => referenceLists.activejobs.find(({ JobID }) => JobID === page.jobID)
  /** A driver whose carrier has no location yet makes the first one. */
  const mayAdd = () => !page.isAdding && (referenceLists.activejobs.length === 0 || !!chosen())

  // With nothing chosen, as when the carrier's list is empty, the driver goes on to the page for a
  // new location instead.
  async function addChosen(): Promise<void> {
    const place = chosen()
    if (place) await addAStop({ place, stopTime: page.stopTime })
    else await pushPage('newunscheduledstop')
  }

  async function addAStop(
    stop: NewStop,
    { removed, note }: { removed?: RouteItem[]; note?: string } = {},
  ): Promise<void> {
    // Checked and set before the first wait, so a second tap finds it set and does nothing.
    if (page.isAdding) return
    page.isAdding = true
    const date = formatDate(day(), 'MM/DD/YYYY')
    refreshPosition()
    // If the change fails, the page stays open and free for another try, and no note is saved.
    page.isAdding = await changeStops(day(), { removed, added: [stop] })
    if (!page.isAdding) return
    if (note) void saveEldEdits(`Adding the ${note} for ${date}`, { type: APP_EVENT })
    await close()
  }

  async function editStopTime(): Promise<void> {
    const [hour, minute] = page.stopTime.split(':').map(Number)
    const picked = await phone.dialogs.pickTime(text('sources.stopTime'), { hour, minute }).answer
    if (picked !== 'cancelled') page.stopTime = nearestQuarter(picked)
  }

  async function deleteChosen(JobID: number): Promise<void> {
    const note = `Delete a location for job ${JobID} from the master list ${formatDate(Date.now(), 'MM/DD/YYYY HH:mm')}`
    if (await deleteLocation(JobID, note)) await close()
  }

  return { page, chooseJob, mayAdd, addChosen, editStopTime, deleteChosen }
}

/**
 * The page comes first, so that the message appears over it.
 */
async function sendForFirstSource(): Promise<void> {
  await pushPage('managelocations')
  await showMessage('You do not have any sources yet, please add one now.', 'SELECT COMMODITY', 'Ok')
}

/**
 * 95 quarters, the last one that starts within the day.
 */
const LAST_QUARTER = 23.75 * 4

/** "HH:MM", to the quarter of an hour. 23:55 becomes 23:45, as midnight would be the next day. */
function nearestQuarter({ hour, minute }: PickedTime): string {
  // 10:08 gives 40 + 1 = 41 quarters, so 10:15. 10:53 gives 40 + 4 = 44, so 11:00: counting in
  // quarters carries into the hour by itself.
  const quarters = Math.min(hour * 4 + Math.round(minute / 15), LAST_QUARTER)
  return `${padNum2(Math.floor(quarters / 4))}:${padNum2((quarters % 4) * 15)}`
}

/**
 * With 4 seconds between them, positions are asked for 4, 8, 12 and 16 seconds after the adding
 * starts.
 */
const REFRESHES = 4

/** The new stop goes to the carrier with the driver's position, which should be a fresh one. */
function refreshPosition(left = REFRESHES): void {
  after('position', 4 * SECOND, () => {
    void getBackgroundPoint()
    if (left > 1) refreshPosition(left - 1)
  })
}

/** Call when the page has closed, in whatever way. */
export function closeUnscheduledStop(day: number, returnFcn?: () => void): void {
  // The caller's own step runs to its first wait before the rest begins, and none of the steps
  // waits for another.
  returnFcn?.()
  void storeJobState()
  redrawLogSoon()
  void replayDay(day, { send: true })
}
