import { shallowReactive } from 'vue'
import { popPage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../../core/screen/prompts/messages.ts'
import { padNum2 } from '../../../core/time/dateTexts.ts'
import { getCurrentLogDate } from '../../../elog/day/shownDay.ts'
import { APP_EVENT, AUDIT_NOTE, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { addToUnscheduledStop, removeRouteStopAg } from '../../../jobs/made/stops.ts'
import { reprocessFullRoute } from '../../../jobs/times/replay.ts'
import type { Location } from '../../../records/carrier/referenceLists.ts'
import { filterWeekDays, getTodayList } from '../../../records/route/jobList.ts'
import { tellNotStored } from '../tellNotStored.ts'
import { letterOf, type RoutePattern } from './routePatterns.ts'

/** A stop of the pattern, and the location that the driver has given it. */
export type WizardStop = { letter: string; fullEmpty: 0 | 1; location?: Location }

export function openWizard({ stops }: RoutePattern) {
  const page = shallowReactive<{ stopList: WizardStop[]; exNum?: number; sourceJob: string }>({
    stopList: stops.map(({ fullEmpty }, index) => ({ letter: letterOf(index), fullEmpty })),
    /** The stop that is being given its location. */
    exNum: undefined,
    sourceJob: '',
  })

  function chooseASource(index: number): void {
    Object.assign(page, { exNum: index, sourceJob: '' })
  }

  async function chooseJob(location: Location): Promise<void> {
    const { exNum } = page
    const question = `Add ${location.JobName.toUpperCase()}`
    const isSure = (await confirmMessage(question, 'ADD COMMODITY SOURCE', ['Yes', 'Cancel'])) === 1
    page.exNum = undefined
    if (!isSure) return
    page.stopList = page.stopList.map((stop, index) => (index === exNum ? { ...stop, location } : stop))
    await saveEldEdits(`Add commodity source ${location.JobName} for ${getCurrentLogDate()}`, {
      type: AUDIT_NOTE,
    })
  }

  async function doneExWizard(): Promise<void> {
    const chosen = page.stopList.filter(isAssigned)
    if (chosen.length < page.stopList.length)
      return showMessage('You have not selected all required sources.', 'AG WIZARD', 'Ok')
    await popPage()
    await replaceSources(chosen)
  }

  return { page, chooseASource, chooseJob, doneExWizard }
}

type AssignedStop = WizardStop & { location: Location }

const isAssigned = (stop: WizardStop): stop is AssignedStop => stop.location !== undefined

/** The shown day keeps no other source than these. Nothing goes on after a change that the phone couldn't store. */
async function replaceSources(stops: AssignedStop[]): Promise<void> {
  for (const item of filterWeekDays())
    if (!(await removeRouteStopAg(item, { quiet: true }))) return tellNotStored()
  for (const [index, { location, fullEmpty }] of stops.entries()) {
    const stopTime = `${padNum2(7 + index)}:00`
    const kind = fullEmpty ? 'Origin source' : 'Non-Exempt source'
    await saveEldEdits(
      `Adding the ${kind} ${location.JobName.toUpperCase()} from the Wizard at ${stopTime} for ${getCurrentLogDate()}`,
      { type: APP_EVENT },
    )
    if (!(await addToUnscheduledStop(location, { stopTime, fullEmpty }))) return tellNotStored()
  }
  const day = getTodayList()?.routeDay
  if (day) void reprocessFullRoute(day, { send: true })
}
