// Speed, rpm and odometer as the screens show them. They change every 5 seconds: nobody could read figures that change every second.
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { obdData } from '../../records/engine/obdData.ts'

const firstTimes = () => ({ cSpeed: 0, cRpm: 0, cOdometer: 0 })
const refreshedAt = record(firstTimes)

/** A value that starts from 0 or falls to 0 is shown at once. `received`: the value as the device sent it, if `value` was converted. */
export function show(name: keyof typeof refreshedAt, value: number, received = value): void {
  const startsOrStops = (received === 0) !== (obdData[name] === 0)
  if (!startsOrStops && !isDue(refreshedAt[name], 5 * SECOND)) return
  refreshedAt[name] = Date.now()
  obdData[name] = value
}

export function showNextValuesAtOnce(): void {
  Object.assign(refreshedAt, firstTimes())
}
