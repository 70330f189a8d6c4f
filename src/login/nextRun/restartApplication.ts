import { bgGeoStop } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'

/** Starts the app again. The position service must end first: it would go on posting for the driver of this run. */
export async function restartApplication(): Promise<void> {
  await bgGeoStop()
  phone.lifeCycle.reload()
}
