import { mustWait } from '../../engine/motion/motionGate.ts'
import { showPanel } from '../panels.ts'
import DutyTimes from './DutyTimes.vue'

/** The driver names the stretch that he wants to edit, in place of holding his finger on the graph. */
export async function editDutyTimes(): Promise<void> {
  if (!mustWait()) await showPanel({ view: DutyTimes })
}
