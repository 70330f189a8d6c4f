/*
 * Gives the phone's position once or continuously, from the browser's geolocation. `current`
 * settles a single promise with a fix, an error or its own timer, whichever comes first. `watch`
 * keeps one browser watch going and renews it when the permission changes. Both translate the
 * browser's answers with `fixOf` and `reasonOf`.
 */
import { pending } from '../../pending.ts'
import type { Fix, FixFailure, Position } from '../../senses/position.ts'
import type { Stop } from '../../stop.ts'
import { done, refused, type Tried } from '../../tried.ts'

/**
 * In ms, on top of the caller's time-out: with 10000, `current` gives up after 15000.
 */
const PERMISSION_WAIT = 5000

export const browserPosition = (): Position => ({
  current({ timeoutMs, oldestMs, highAccuracy }) {
    const { promise, settle } = pending<Tried<Fix, FixFailure>>()
    const options = { timeout: timeoutMs, maximumAge: oldestMs, enableHighAccuracy: highAccuracy }
    navigator.geolocation.getCurrentPosition(
      (position) => settle(done(fixOf(position))),
      (error) => settle(refused(reasonOf(error), error.message)),
      options,
    )
    // The browser's own time-out begins only when the driver has answered its question for permission, which may be never.
    setTimeout(settle, timeoutMs + PERMISSION_WAIT, refused('time-out'))
    return promise
  },
  watch(listener, failed) {
    const begin = () =>
      navigator.geolocation.watchPosition(
        (position) => listener(fixOf(position)),
        (error) => failed(reasonOf(error)),
        { enableHighAccuracy: true },
      )
    // Changes with each renewal. `end` reads it when it is called, and so clears the latest watch,
    // not the first.
    let id = begin()
    const end = () => navigator.geolocation.clearWatch(id)
    // After a refusal the watch stays silent for good. If the driver allows it later, a new one must begin.
    const stopAsking = onPermission('geolocation', () => {
      end()
      id = begin()
    })
    return () => {
      stopAsking()
      end()
    }
  },
})

function onPermission(name: PermissionName, changed: () => void): Stop {
  // Also covers a stop before the query has answered: with an aborted signal, `addEventListener`
  // adds nothing.
  const stopped = new AbortController()
  const listen = (permission: PermissionStatus) =>
    permission.addEventListener('change', changed, { signal: stopped.signal })
  // Where the browser lacks this API or doesn't know the name, there is just no renewal, and the
  // first watch goes on.
  navigator.permissions?.query({ name }).then(listen, () => undefined)
  return () => stopped.abort()
}

const fixOf = ({ timestamp, coords }: GeolocationPosition): Fix => ({
  at: timestamp,
  lat: coords.latitude,
  lon: coords.longitude,
  accuracyMeters: coords.accuracy,
  speedMetersPerSecond: coords.speed ?? undefined,
  headingDegrees: coords.heading ?? undefined,
})

const reasonOf = ({ code, PERMISSION_DENIED, TIMEOUT }: GeolocationPositionError): FixFailure => {
  if (code === PERMISSION_DENIED) return 'not allowed'
  // What remains is a position that the phone can't determine.
  return code === TIMEOUT ? 'time-out' : 'no fix'
}
