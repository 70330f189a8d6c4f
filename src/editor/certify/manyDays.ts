import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'

/** The page on which the driver certifies several days at once. */
export async function certifyMultipleLogs(): Promise<void> {
  if (!vehicleInMotion()) await pushPage('selectcertdays')
}
