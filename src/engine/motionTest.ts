import { notBuilt } from '../core/notBuilt.ts'

/** Looks every 10 s whether the truck moves, and begins and ends driving by it. */
export function startMotionTest(): void {
  notBuilt('startMotionTest')
}

export function stopMotionTest(): void {
  notBuilt('stopMotionTest')
}

/** Forgets that the truck stands: nothing ends the duty any more. */
export function clearMotionTimers(): void {
  notBuilt('clearMotionTimers')
}

/** The driver has answered for himself: the change to on duty that waits for nobody's answer is called off. */
export function cancelStopWithoutAnswer(): void {
  notBuilt('cancelStopWithoutAnswer')
}
