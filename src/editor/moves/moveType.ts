import { mustWait } from '../../engine/motion/motionGate.ts'
import { showPanel } from '../panels.ts'
import MoveTypes from './MoveTypes.vue'

/** The panel of the special moves. */
export async function setManualMove(): Promise<void> {
  if (!mustWait()) await showPanel({ view: MoveTypes })
}
