import { mustWait } from '../../engine/motion/motionGate.ts'
import { showPanel } from '../panels.ts'
import DutyTimes from './DutyTimes.vue'

/** Opens a panel in which the driver enters the times that he wants to edit, instead of holding a finger on the graph. */
export async function editDutyTimes(): Promise<void> {
  if (!mustWait()) await showPanel({ view: DutyTimes })
}
