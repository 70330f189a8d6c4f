// The route's first and last odometer in today's manifest: in the driver's unit, and as the truck's dashboard shows them.
import { reactive } from 'vue'
import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { doesEngineCount, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../saveRouteDetails.ts'
import { shownOnDash, typedFromDash } from './odometerScales.ts'
import { foundWith, standsAt } from './readDashboard.ts'

/** A number field is '' while it is empty. */
type Typed = number | ''

const FIRST = 'Would you like to initialize the Odometer?'
const AGAIN =
  'You have already initialized the Odometer. Would you like to reset it to a new initialized value.'

export type ManifestOdometers = ReturnType<typeof openManifestOdometers>

export function openManifestOdometers() {
  const page = reactive({
    isBoxOpen: false,
    /** The engine's. The driver types the dashboard's beside it, in the same unit. */
    currentOdometer: 0,
    dashBoardOdometer: 0 as Typed,
  })

  /** Shows how the dashboard's odometer differs from the engine's. Nothing of it is stored. */
  function initOdometerBox(): void {
    if (mustWait()) return
    page.currentOdometer = convertOdometerToCountry(Math.max(0, obdData.lastTruckDistance))
    page.dashBoardOdometer = page.currentOdometer
    page.isBoxOpen = true
  }

  return {
    page,
    shown,
    /** The engine tells the last odometer, every second: what the driver typed there would be gone at once. */
    isEndFromEngine: () => engineHeard() === 'talks' && doesEngineCount(),
    changeStartOD: (typed: Typed) => change('routeODStart', typed),
    changeEndOD: (typed: Typed) => change('routeODEnd', typed),
    async initMileage(): Promise<void> {
      const question = routeData.currDistance ? AGAIN : FIRST
      if ((await confirmMessage(question, 'INITIALIZE ODOMETER', ['Yes', 'No'])) === 1) initOdometerBox()
    },
    dashBoardOdometerOffset: () => Number(page.dashBoardOdometer) - page.currentOdometer,
    leaveInitOdometer(): void {
      page.isBoxOpen = false
    },
  }
}

/** '' while no odometer is known. The engine counts on while the page is open. */
function shown(odometer: 'routeODStart' | 'routeODEnd'): Typed {
  const miles = routeData[odometer]
  return miles ? shownOnDash(miles, routeData.routeTractorID) : ''
}

function change(odometer: 'routeODStart' | 'routeODEnd', typed: Typed): void {
  if (typed === '') return
  const miles = typedFromDash(typed, routeData.routeTractorID)
  if (odometer === 'routeODEnd') standsAt(miles)
  else foundWith(miles)
  setOdometers({ [odometer]: miles, editedOdometer: 1 })
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
