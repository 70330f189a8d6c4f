import { mustWait } from '../../engine/motion/motionGate.ts'
import { showPanel } from '../panels.ts'
import MoveTypes from './MoveTypes.vue'

/** Opens the panel with the special moves. */
export async function setManualMove(): Promise<void> {
  if (!mustWait()) await showPanel({ view: MoveTypes })
}
