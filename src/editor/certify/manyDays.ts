import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'

/** The page on which the driver certifies several days at once. */
export async function certifyMultipleLogs(): Promise<void> {
  if (!mustWait()) await pushPage('selectcertdays')
}
