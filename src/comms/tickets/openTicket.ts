import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'

/** Nobody describes a problem while he drives. */
export async function openTicket(): Promise<void> {
  if (!mustWait()) await pushPage('ticket')
}
