// The device has no zone of its own: its clock shows the home terminal's time, as it was last told.

import { record } from '../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { calendarOf, dayOfYear, instantOf, offsetAt } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { packetToQ } from '../connection/commandQueue.ts'
import { hPacket } from '../connection/packet.ts'

export const TIME_BYTES = 6

const clock = record(() => ({
  /** When this connection set it; 0 before. */
  setAt: 0,
  /** The zone's offset under which it runs since. */
  offset: 0,
  /** The offset of the last order to set it. */
  ordered: 0,
  /** The phone's lead as it was set. */
  lead: 0,
}))

/** Changes only when somebody sets the phone's clock: `performance.now` counts on whatever is done to that. */
const lead = () => Date.now() - performance.now()

export function forgetDeviceClock(): void {
  clock.setAt = 0
}

/** What was under way when the clock was set still has the time before. */
export const isClockSet = () => clock.setAt > 0 && isDue(clock.setAt, 10 * SECOND)

/** By the time at which its turn comes: commands wait for one another. */
export function setDeviceTime(): void {
  const packet = timeCommand(Date.now())
  clock.ordered = offsetAt(Date.now())
  packetToQ(packet, 3 * SECOND, () => {
    const now = Date.now()
    packet.set(timeCommand(now))
    Object.assign(clock, { setAt: now, offset: offsetAt(now), lead: lead() })
  })
}

/** Summer time begins or ends, the driver has another home terminal, or the phone's clock was wrong. */
export function followClockChange(): void {
  if (!clock.setAt) return
  const wasWrong = Math.abs(lead() - clock.lead) > MINUTE
  if (wasWrong) forgetDeviceClock()
  if (wasWrong || offsetAt(Date.now()) !== clock.ordered) setDeviceTime()
}

function timeCommand(time: number): Uint8Array {
  const { year, hour, minute, second } = calendarOf(time)
  const day = dayOfYear(time)
  return hPacket('T', [year - 2000, day & 0xff, day >> 8, hour, minute, second])
}

/** Of a live value: its clock runs on from when it was set, whatever the home terminal's does. */
export function liveTimeOf(bytes: Uint8Array): number {
  const [year, low, high, hour, minute, second] = bytes
  const offset = clock.setAt ? clock.offset : offsetAt(Date.now())
  return Date.UTC(2000 + year, 0, low + 256 * high, hour, minute, second) - offset * HOUR
}

/** Of a stored record. */
export function storedTimeOf(bytes: Uint8Array): number {
  const [year, low, high, hour, minute, second] = bytes
  return instantOf({ year: 2000 + year, month: 1, day: low + 256 * high, hour, minute, second })
}
