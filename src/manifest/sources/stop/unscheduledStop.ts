import { shallowReactive } from 'vue'
import { storeJobState } from '../../../config/snapshot/storeJobState.ts'
import { build } from '../../../core/build.ts'
import { popPage, pushPage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../../core/screen/prompts/messages.ts'
import { SECOND } from '../../../core/text/units.ts'
import { todayMidnight } from '../../../core/time/clock.ts'
import { formatDate, padNum2 } from '../../../core/time/dateTexts.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { getCurrentLogDate } from '../../../elog/day/shownDay.ts'
import { APP_EVENT, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { text } from '../../../i18n/text.ts'
import { type AddedStop, addToUnscheduledStop, removeRouteStopAg } from '../../../jobs/made/stops.ts'
import { reprocessFullRoute } from '../../../jobs/times/replay.ts'
import { getBackgroundPoint } from '../../../location/tracker.ts'
import type { PickedTime } from '../../../platform/handset/dialogs.ts'
import { phone } from '../../../platform/phone.ts'
import { type Location, referenceLists } from '../../../records/carrier/referenceLists.ts'
import { filterWeekDays } from '../../../records/route/jobList.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { kindOfStop } from '../kindOfStop.ts'
import { redrawLogSoon } from '../leavePage.ts'
import { deleteStop } from '../locations/deleteLocation.ts'
import { isOwn } from '../locations/filters.ts'
import { tellNotStored } from '../tellNotStored.ts'

const { after } = ownTimers()

type StopPage = {
  sourceJob: string
  /** "HH:MM" */
  stopTime: string
  /** Of the chosen location. */
  jobID?: number
  isAdding: boolean
}

export function openUnscheduledStop(jobName: string) {
  const page = shallowReactive<StopPage>({
    sourceJob: jobName,
    stopTime: formatDate(Date.now(), 9),
    isAdding: false,
  })
  void getActiveJobs()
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
    if (button !== 1 && button !== 2) return
    await noteAdding(`${button === 2 ? 'Origin source' : 'Non-Exempt source'} ${name}`)
    await addAStop(location, { fullEmpty: button === 2 ? 1 : 0 })
  }

  /** A day has one of them: the new one takes its place. */
  async function addTerminal(location: Location): Promise<void> {
    const name = location.JobName.toUpperCase()
    if ((await confirmMessage(`Add ${name}`, 'ADD REPORTING LOCATION', ['Yes', 'Cancel'])) !== 1) return
    await noteAdding(`Terminal Location ${name}`)
    for (const item of filterWeekDays())
      if (!(await removeRouteStopAg(item, { quiet: true }))) return tellNotStored()
    await addAStop(location, { fullEmpty: 1 })
  }

  async function addChosen(): Promise<void> {
    if (referenceLists.activejobs.length === 0) return pushPage('newunscheduledstop')
    const chosen = referenceLists.activejobs.find(({ JobID }) => JobID === page.jobID)
    if (chosen) return addAStop(chosen, { stopTime: page.stopTime })
    await showMessage('Please select a location.', 'SELECT A STOP', 'Ok')
  }

  async function addAStop(location: Location, stop: AddedStop): Promise<void> {
    if (page.isAdding) return
    page.isAdding = true
    refreshPosition()
    if (await addToUnscheduledStop(location, stop)) return popPage()
    page.isAdding = false
    tellNotStored()
  }

  async function editStopTime(): Promise<void> {
    const [hour, minute] = page.stopTime.split(':').map(Number)
    const picked = await phone.dialogs.pickTime(text('sources.stopTime'), { hour, minute }).answer
    if (picked !== 'cancelled') page.stopTime = nearestQuarter(picked)
  }

  async function deleteChosen(JobID: number): Promise<void> {
    const note = `Delete a location for job ${JobID} from the master list ${formatDate(Date.now(), 8)}`
    if (await deleteStop(JobID, note)) await popPage()
  }

  return { page, chooseJob, addChosen, editStopTime, deleteChosen }
}

async function sendForFirstSource(): Promise<void> {
  await pushPage('managelocations')
  await showMessage('You do not have any sources yet, please add one now.', 'SELECT COMMODITY', 'Ok')
}

const noteAdding = (what: string) =>
  saveEldEdits(`Adding the ${what} for ${getCurrentLogDate()}`, { type: APP_EVENT })

const LAST_QUARTER = 23.75 * 4

/** "HH:MM"; it stays on its day. */
function nearestQuarter({ hour, minute }: PickedTime): string {
  const quarters = Math.min(hour * 4 + Math.round(minute / 15), LAST_QUARTER)
  return `${padNum2(Math.floor(quarters / 4))}:${padNum2((quarters % 4) * 15)}`
}

const REFRESHES = 4

/** The new stop goes up with the place where the driver is. */
function refreshPosition(left = REFRESHES): void {
  after('position', 4 * SECOND, () => {
    void getBackgroundPoint()
    if (left > 1) refreshPosition(left - 1)
  })
}

/** However the page was closed. */
export function closeUnscheduledStop(returnFcn?: () => void): void {
  returnFcn?.()
  void storeJobState()
  redrawLogSoon()
  void reprocessFullRoute(todayMidnight(), { send: true })
}
