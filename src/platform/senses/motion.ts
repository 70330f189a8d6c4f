import type { Stop } from '../stop.ts'

export type Axes = { x: number; y: number; z: number; at: number }

export type Motion = {
  /** m/s². Several watchers, each with its own period. */
  watchAcceleration(periodMs: number, listener: (axes: Axes) => void): Stop
  /** rad/s. */
  watchRotation(periodMs: number, listener: (axes: Axes) => void): Stop
}
