import { notBuilt } from '../core/notBuilt.ts'

/**
 * Whether an action must wait: the truck moves, or the log still loads. Tells the driver why, unless `quiet`. An action
 * that a moving truck doesn't bar skips that test.
 */
export function vehicleInMotion(_options: { quiet?: boolean; skipMotion?: boolean } = {}): boolean {
  notBuilt('vehicleInMotion')
  return false
}
