import { convertOdometerToCountry, getDistText } from '../config/facts/measures.ts'
import { isEngineOfRoute } from '../config/lookups/whoseEngine.ts'
import { driverHasPhone } from '../config/officer.ts'
import { isConfigTrue } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { pushPage } from '../core/screen/pages/pageStack.ts'
import { showMessage, showToast } from '../core/screen/prompts/messages.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { text } from '../i18n/text.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'

const { after } = ownTimers()

/**
 * For an app that starts while the driver is at work, on a route without a truck or a first odometer. Waits up to 90 s for
 * the engine, then tells him with which odometer the route begins. A courier needs none.
 */
export function takeStartOdometer(): void {
  if (isConfigTrue('COURIER_MODE')) return
  const { RouteID, routeODStart, routeTractorID } = routeData
  if (RouteID && !(routeODStart && routeTractorID) && duty.currentDuty >= DRIVING) waitForEngine(30)
}

function waitForEngine(tries: number): void {
  after('start odometer', 3 * SECOND, () => {
    const { lastVIN, lastTruckDistance } = obdData
    if (!lastVIN || lastTruckDistance <= 0 || !isEngineOfRoute()) return tries > 1 && waitForEngine(tries - 1)
    tellStartOdometer()
  })
}

/** Call when the route has got its first odometer from the engine: the driver is told, or asked to choose his truck. */
export function tellStartOdometer(): void {
  after('start odometer', 6 * SECOND, tell)
}

async function tell(): Promise<void> {
  await driverHasPhone()
  const { routeTractorID, routeODStart } = routeData
  if (routeTractorID) return tellOdometer(routeODStart)
  await showMessage(
    'This vehicle has not yet been initialized please select a vehicle',
    'VEHICLE INITIALIZE',
    'Ok',
  )
  await pushPage(build.liteVer ? 'routedetails-lite' : 'routedetails')
}

function tellOdometer(miles: number | null): void {
  if (!miles) return
  const shown = `${convertOdometerToCountry(miles)} ${getDistText()}`
  showToast(text('Setting the starting odometer to {0}', shown), 'long')
}
