/*
 * Tells the driver about the starting odometer some seconds after it became known. A route with a
 * tractor gets a toast with the miles; otherwise a message asks for a vehicle and the route
 * details open.
 */
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { driverHasPhone } from '../../records/log/roadside.ts'
import { routeData } from '../../records/route/routeData.ts'

const { after } = ownTimers()

/** The route has its first odometer from the engine. */
export function tellStartOdometer(): void {
  after('start odometer', 6 * SECOND, tell)
}

async function tell(): Promise<void> {
  // The route is read only after this wait, so a tractor chosen meanwhile leads to the toast.
  await driverHasPhone()
  if (routeData.routeTractorID)
    return showToast(`Setting the starting odometer to ${routeData.routeODStart} miles`, 'long')
  await showMessage(
    'This vehicle has not yet been initialized please select a vehicle',
    'VEHICLE INITIALIZE',
    'Ok',
  )
  await pushPage('routedetails')
}
