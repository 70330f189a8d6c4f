/*
 * Fills the stops of a route pattern with the driver's locations and then swaps them for the day's
 * sources. `chooseASource` marks a stop, `chooseJob` gives that stop its location, and
 * `saveSources` works once no stop is left without one. Until then the choices live in `page`
 * alone, and the day's sources are untouched.
 */
import { shallowReactive } from 'vue'
import { oneAtATime } from '../../../core/screen/oneAtATime.ts'
import { closePage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../../core/screen/prompts/messages.ts'
import { formatDate, padNum2 } from '../../../core/time/dateTexts.ts'
import { APP_EVENT, AUDIT_NOTE, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { changeStops, FIRST_STOP_HOUR } from '../../../jobs/made/stops.ts'
import { replayDay } from '../../../jobs/times/replay.ts'
import type { Location } from '../../../records/carrier/referenceLists.ts'
import { sourcesOf } from '../../../records/route/jobList.ts'
import { letterOf, type RoutePattern } from './routePatterns.ts'

/** A stop of the pattern, and the location that the driver has given it. */
export type WizardStop = { letter: string; fullEmpty: 0 | 1; location?: Location }

/** Gives a log day the sources of a pattern, in place of its own. */
export function openWizard({ stops }: RoutePattern, day: number) {
  const date = formatDate(day, 'MM/DD/YYYY')
  const page = shallowReactive<{
    stopList: WizardStop[]
    chosenStop?: number
    sourceJob: string
    isBusy: boolean
  }>({
    stopList: stops.map(({ fullEmpty }, index) => ({ letter: letterOf(index), fullEmpty })),
    /** The stop that is being given its location. */
    chosenStop: undefined,
    sourceJob: '',
    isBusy: false,
  })

  function chooseASource(index: number): void {
    Object.assign(page, { chosenStop: index, sourceJob: '' })
  }

  async function chooseJob(location: Location): Promise<void> {
    // Read before the question, as the mark is cleared after it, whatever the answer.
    const { chosenStop } = page
    const question = `Add ${location.JobName.toUpperCase()}`
    const isSure = (await confirmMessage(question, 'ADD COMMODITY SOURCE', ['Yes', 'Cancel'])) === 1
    page.chosenStop = undefined
    if (!isSure) return
    // A new list with a new stop in it: `shallowReactive` notices when `stopList` is replaced, not
    // when something inside it changes.
    page.stopList = page.stopList.map((stop, index) => (index === chosenStop ? { ...stop, location } : stop))
    // Noted at the pick already, whether or not the sources are saved later.
    await saveEldEdits(`Add commodity source ${location.JobName} for ${date}`, { type: AUDIT_NOTE })
  }

  const saveSources = oneAtATime(page)(async () => {
    const chosen = page.stopList.filter(isAssigned)
    if (chosen.length < page.stopList.length)
      return showMessage('You have not selected all required sources.', 'AG WIZARD', 'Ok')
    const added = chosen.map(({ location, fullEmpty }) => ({ place: location, fullEmpty }))
    // Old and new go in one call, so that a failure does not leave the day without sources. The
    // wizard then stays open with its choices, for another try.
    if (!(await changeStops(day, { removed: sourcesOf(day), added }))) return
    await closePage('agwizard')
    // Saved one at a time, so that the notes are in the order of the stops.
    for (const [index, stop] of chosen.entries())
      await saveEldEdits(noteOf(stop, index, date), { type: APP_EVENT })
    void replayDay(day, { send: true })
  })

  return { page, chooseASource, chooseJob, saveSources }
}

type AssignedStop = WizardStop & { location: Location }

/**
 * Also tells the type checker that `location` is there, which the mapping and the notes rely on.
 */
const isAssigned = (stop: WizardStop): stop is AssignedStop => stop.location !== undefined

/**
 * The hour follows from the place in the list: index 2 is noted two hours after `FIRST_STOP_HOUR`.
 */
const noteOf = ({ location, fullEmpty }: AssignedStop, index: number, date: string) =>
  `Adding the ${fullEmpty ? 'Origin source' : 'Non-Exempt source'} ${location.JobName.toUpperCase()} from the Wizard at ${padNum2(FIRST_STOP_HOUR + index)}:00 for ${date}`
