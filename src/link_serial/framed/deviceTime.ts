// The framed device knows no time zones. The app sets its clock to the home terminal's time, and it runs on from there.

import { record } from '../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { calendarOf, dayOfYear, instantOf, offsetAt } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { queuePacket } from '../connection/commandQueue.ts'
import { framedPacket } from '../connection/packet.ts'

export const TIME_BYTES = 6

const clock = record(() => ({
  /** When the clock was set over this connection; 0 before. */
  setAt: 0,
  /** The home terminal's offset from UTC, in hours, when the clock was set. */
  offset: 0,
  /** The same, when the last command to set the clock was queued. */
  ordered: 0,
  /** What `lead()` was when the clock was set. */
  lead: 0,
}))

/** Changes only when somebody sets the phone's clock: `performance.now` counts on whatever is done to that. */
const lead = () => Date.now() - performance.now()

export function forgetDeviceClock(): void {
  clock.setAt = 0
}

/** False for the first 10 s: packets that were under way when the clock was set still bear the old time. */
export const isClockSet = () => clock.setAt > 0 && isDue(clock.setAt, 10 * SECOND)

/** Sets the device's clock. The command waits for others in the queue, so the time is put in when its turn comes. */
export function setDeviceTime(): void {
  const packet = timeCommand(Date.now())
  clock.ordered = offsetAt(Date.now())
  queuePacket(packet, 3 * SECOND, () => {
    const now = Date.now()
    packet.set(timeCommand(now))
    Object.assign(clock, { setAt: now, offset: offsetAt(now), lead: lead() })
  })
}

/** Sets the clock anew if summer time has begun or ended, the home terminal has changed, or the phone's clock was wrong. */
export function followClockChange(): void {
  if (!clock.setAt) return
  const wasWrong = Math.abs(lead() - clock.lead) > MINUTE
  if (wasWrong) forgetDeviceClock()
  if (wasWrong || offsetAt(Date.now()) !== clock.ordered) setDeviceTime()
}

function timeCommand(time: number): Uint8Array {
  const { year, hour, minute, second } = calendarOf(time)
  const day = dayOfYear(time)
  return framedPacket('T', [year - 2000, day & 0xff, day >> 8, hour, minute, second])
}

/**
 * The time of a live value. The device's clock runs on as it was set, also when summer time begins at the home terminal.
 */
export function liveTimeOf(bytes: Uint8Array): number {
  const [year, low, high, hour, minute, second] = bytes
  const offset = clock.setAt ? clock.offset : offsetAt(Date.now())
  return Date.UTC(2000 + year, 0, low + 256 * high, hour, minute, second) - offset * HOUR
}

export function storedTimeOf(bytes: Uint8Array): number {
  const [year, low, high, hour, minute, second] = bytes
  return instantOf({ year: 2000 + year, month: 1, day: low + 256 * high, hour, minute, second })
}
