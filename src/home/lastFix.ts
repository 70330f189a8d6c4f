import {
  getLastTimestamp,
  setLastAccuracy,
  setLastBearing,
  setLastLATStr,
  setLastLONStr,
  setLastTimestamp,
} from '../config/signIn.ts'
import { DAY_UNIX, SECOND } from '../core/units.ts'
import { getContinent } from '../places/outlines.ts'
import { phone } from '../platform/phone.ts'
import type { Fix } from '../platform/position.ts'

/** Asks for the phone's place now. Nobody waits for it. */
export async function takeFix(): Promise<void> {
  const fix = await phone.position?.current({ timeoutMs: 15 * SECOND, oldestMs: 0, highAccuracy: true })
  if (fix?.ok) setCoordsHome(fix.value)
}

/** Keeps a fix as the last position, unless it can't be right or is known. */
export function setCoordsHome(fix: Fix): void {
  const { at, lat, lon, accuracyMeters, headingDegrees } = fix
  const isKnown = Math.floor(at / SECOND) * SECOND === getLastTimestamp()
  const isFromTheFuture = at >= Date.now() + 365 * DAY_UNIX
  if (isKnown || isFromTheFuture || getContinent(lat, lon) === 'None') return

  setLastLATStr(lat)
  setLastLONStr(lon)
  setLastTimestamp(at)
  setLastAccuracy(accuracyMeters)
  setLastBearing(headingDegrees)
}
