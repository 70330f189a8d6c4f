/*
 * Hands the phone's motion events to a listener as plain numbers, no more often than the period
 * allows. Both methods go through `watch` and differ only in what they read from the event and in
 * the factor: acceleration stays as it is, rotation is turned from degrees into radians.
 */
import type { Axes, Motion } from '../../senses/motion.ts'
import type { Stop } from '../../stop.ts'
import { listen } from '../events.ts'

type Reading = { x: number | null; y: number | null; z: number | null } | null

const RADIANS = Math.PI / 180

export const browserMotion = (): Motion => ({
  watchAcceleration: (periodMs, listener) =>
    watch(periodMs, 1, listener, (event) => event.accelerationIncludingGravity),
  watchRotation: (periodMs, listener) =>
    watch(
      periodMs,
      RADIANS,
      listener,
      ({ rotationRate }) =>
        rotationRate && { x: rotationRate.beta, y: rotationRate.gamma, z: rotationRate.alpha },
    ),
})

function watch(
  periodMs: number,
  unit: number,
  listener: (axes: Axes) => void,
  read: (event: DeviceMotionEvent) => Reading,
): Stop {
  // Readings before this time are dropped: with a period of 100, one at 1000 silences the rest
  // until 1100.
  let next = 0
  return listen(window, ['devicemotion'], (event) => {
    const reading = read(event as DeviceMotionEvent)
    const at = Date.now()
    // A computer without this sensor sends one event, without numbers.
    if (!reading || reading.x === null || at < next) return
    next = at + periodMs
    listener({ x: reading.x * unit, y: (reading.y ?? 0) * unit, z: (reading.z ?? 0) * unit, at })
  })
}
