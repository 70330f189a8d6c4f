import { bgGeoStop } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'

/** Only what is stored is left of this run. The position service would outlive it, and go on posting in its name. */
export async function restartApplication(): Promise<void> {
  await bgGeoStop()
  phone.lifeCycle.reload()
}
