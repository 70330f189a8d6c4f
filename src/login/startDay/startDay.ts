import { reactive } from 'vue'
import { isCanadian, isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { companyHasFobs } from '../../config/lookups/assets.ts'
import { takePapers } from '../../config/lookups/routePapers.ts'
import { isBobTail, takeTruck } from '../../config/lookups/routeVehicle.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { closePage, pushPage } from '../../core/screen/pages/pageStack.ts'
import { isEmpty } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { disableViolationProcessing } from '../../hos/violations.ts'
import { mustStand } from '../../inspection/record/comment.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { typedOver } from '../../manifest/fields/typedOver.ts'
import { closeManifest } from '../../manifest/today/closeManifest.ts'
import { changeTruck, editManifest, NO_TRAILER } from '../../manifest/today/editManifest.ts'
import { openTruckFinder } from '../../manifest/today/truckFinder.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { CANADIAN_PRE_TRIP, TRAILER_PRE_TRIP, TRUCK_PRE_TRIP } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { ACTS, isManifestDone } from './acts.ts'
import { goOnDuty } from './goOnDuty.ts'
import type { Outcome } from './outcome.ts'
import { isShown, type ShownStep, type StartDayStep, stepFrom, stepsOf } from './steps.ts'

const BY_INSPECTION: [StartDayStep, number[]][] = [
  ['inspection', [TRUCK_PRE_TRIP, CANADIAN_PRE_TRIP]],
  ['tinspection', [TRAILER_PRE_TRIP]],
  ['inspectionca', [CANADIAN_PRE_TRIP]],
]

/** "Start My Day": truck, document and inspection, step by step. With the first tap on Next the driver goes On Duty. */
export function openStartDay() {
  disableViolationProcessing(true)
  showToday()
  takeOverRoute()
  const steps = stepsOf({
    isPassengerBuild: build.passenger === 1,
    findsTrucks: companyHasFobs() && !build.liteVer && !tabletPair.assetID,
    isCanadian: isCanadian(),
    hasTrailer: isConfigTrue('TRUCK_HAS_TRAILER'),
    hasDocument: !isEmpty(routeData.routeTrackingID),
  })
  const page = reactive({
    /** Place of the shown page in the steps. */
    position: 0,
    done: [] as StartDayStep[],
    /** What he has said no to. He isn't asked again before he goes back, or takes another truck. */
    declined: [] as StartDayStep[],
    /** False until the page is ready. Until then taps are ignored, as they may have been meant for the page before. */
    isReady: false,
    isBusy: false,
    isOpen: true,
  })
  const { typed, fieldOf } = typedOver(() => routeData)
  const finder = openTruckFinder((truck) => useTruck(truck, NO_TRAILER))

  if (steps.includes('sd_choosevehicle')) finder.findTrucks({ inBackground: true })
  void begin()

  const shownStep = () => steps[page.position] as ShownStep
  const isAsked = (step: StartDayStep) => step !== 'tinspection' || !(isPassengerCarrying() || isBobTail())
  const isDone = (step: StartDayStep) => page.done.includes(step) || !isAsked(step)
  const isDeclined = (step: StartDayStep) => page.declined.includes(step)
  const isSettled = (step: StartDayStep) => isDone(step) || isDeclined(step)

  /** If everything up to the inspection is done, the wizard goes on to the next open step without a tap. */
  async function begin(): Promise<void> {
    try {
      page.done = (await Promise.all([doneToday(), wait(SECOND)]))[0]
    } finally {
      page.isReady = true
    }
    const inspection = steps.findIndex((step) => step.startsWith('inspection'))
    if (stepFrom(steps, 0, 'next', isSettled) > inspection) await goOn(0)
  }

  async function nextStartDayStep(): Promise<void> {
    if (!page.isReady) return
    void goOnDuty()
    if (shownStep() === 'sd_manifest') saveDocument()
    await goOn(page.position)
  }

  const goOn = oneAtATime(page)(async (from: number) => {
    // No other truck may be offered during the inspection.
    finder.stop()
    const position = await passActs(stepFrom(steps, from, 'next', isSettled))
    if (position === undefined) return
    if (position === steps.length) await closePage('startmyday')
    else show(position)
  })

  /** Does the step that the driver has tapped in the list, whatever comes before it. He returns to the list. */
  async function doStep(step: StartDayStep): Promise<void> {
    if (!page.isReady) return
    if (isShown(step)) return show(steps.indexOf(step))
    void goOnDuty()
    finder.stop()
    await oneAtATime(page)(act)(step)
  }

  async function act(step: Exclude<StartDayStep, ShownStep>): Promise<Outcome> {
    const outcome = await ACTS[step]()
    if (outcome === 'done' || outcome === 'declined') page[outcome].push(step)
    return outcome
  }

  /** Opens the manifest, where the driver can replace a document that is set already. */
  async function openManifest(): Promise<void> {
    finder.stop()
    await pushPage(build.liteVer ? 'routedetails-lite' : 'routedetails')
  }

  /** Does the steps up to the next page, and answers with its position. Undefined if the driver must do something else first, or has left. */
  async function passActs(position: number): Promise<number | undefined> {
    if (!page.isOpen) return undefined
    const step = steps[position]
    if (!step || isShown(step)) return position
    if ((await act(step)) === 'stay') return undefined
    return passActs(stepFrom(steps, position, 'next', isSettled))
  }

  function show(position: number): void {
    page.position = position
    if (shownStep() === 'sd_choosevehicle') finder.findTrucks({ inBackground: true })
    else finder.stop()
  }

  function prevStartDayStep(): void {
    if (page.isBusy) return
    page.declined = []
    show(stepFrom(steps, page.position, 'previous', isSettled))
  }

  const saveDocument = () => editManifest(() => takePapers({ routeTrackingID: typed.routeTrackingID }))

  async function selectTruck(): Promise<void> {
    const truck = await pickTruck(routeData.routeTractorID)
    if (truck === undefined) return
    finder.stop()
    await useTruck(truck)
  }

  /** Changes the truck. The new one needs an inspection of its own. */
  async function useTruck(truck: number, trailer?: typeof NO_TRAILER): Promise<void> {
    changeTruck(truck, trailer)
    page.isBusy = true
    page.declined = []
    page.done = await doneToday().finally(() => {
      page.isBusy = false
    })
  }

  return {
    page,
    steps,
    finder,
    fieldOf,
    shownStep,
    isAsked,
    isDone,
    isDeclined,
    nextStartDayStep,
    prevStartDayStep,
    doStep,
    openManifest,
    selectTruck,
    close() {
      page.isOpen = false
      finder.stop()
      disableViolationProcessing(false)
      showToday()
      closeManifest()
      deviceLog('Destroy Start Day')
    },
  }
}

const showToday = () => void setCurrentLogDate(todayMidnight())

/** Takes the truck that this tablet belongs to. Yesterday's document stays, unless the carrier wants the field emptied. */
function takeOverRoute(): void {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  if (isConfigTrue('CLEAR_MANIFEST_ON_ENTER_START_DAY')) {
    takePapers({ routeTrackingID: '' })
    void saveEldEdits('Entering Start My Day Setting Route Tracking to Blank', { type: AUDIT_NOTE })
  }
  void saveRouteDetails()
}

/** Truck or trailer of today that must not be driven, by today's inspection. 0: none. */
export function vehicleToMend(): number {
  const isKept = (vehicle: number) => {
    const inspections = eLogData.elogInspItems.filter(({ inspectionassetid, assetID2 }) =>
      [inspectionassetid, assetID2].includes(vehicle),
    )
    const last = inspections.toSorted((a, b) => a.inspectionTime - b.inspectionTime).at(-1)
    return last !== undefined && !last.resolution && mustStand(last.comment)
  }
  return [routeData.routeTractorID, routeData.routeTrailerID].find(isKept) ?? 0
}

async function doneToday(): Promise<StartDayStep[]> {
  const today = todayMidnight()
  const [isCertified, rows] = await Promise.all([checkElogLock(dayDelta(today, -1)), readDay(today)])
  const inspections = rows.filter(
    ({ status, inspectionassetid: vehicle }) =>
      status === TRAILER_PRE_TRIP || !vehicle || vehicle === routeData.routeTractorID,
  )
  const inspected = BY_INSPECTION.filter(([, kinds]) =>
    inspections.some(({ status }) => kinds.includes(status)),
  )
  const done = inspected.map(([step]) => step)
  if (!isCertified) return done
  // The manifest comes after the certification, and is only skipped together with it.
  return isManifestDone() ? ['sd_certify', 'routedetails', ...done] : ['sd_certify', ...done]
}
