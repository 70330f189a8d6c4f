import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'

/** In a moving truck the page stays shut, and the driver is told so. */
export async function openTicket(): Promise<void> {
  if (!mustWait()) await pushPage('ticket')
}
