import { configNumber, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { dateBackHeard } from '../../engine/engineRows.ts'
import { dateBackPosition } from '../../location/track/keepPosition.ts'
import { appState } from '../../records/app/appState.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

const { cancel, every, isRunning } = ownTimers()

// A tablet may boot with last week's date, and anybody can set its clock back. The log doesn't go back with the clock: it waits until the
// clock has caught up.

const WAIT = 'wait for the clock'
/** If the clock is behind by no more than this, the log waits without a word to the driver. */
const TOLERATED = 10 * MINUTE

const clock = record(() => ({
  waiters: [] as (() => void)[],
  lag: 0,
  beganAt: 0,
  slept: 0,
  outweighsPositions: false,
}))

/** The log has begun to wait for a clock that is far behind. The driver must be asked about it. */
export const clockFellBehind = signal()

export const newestLogMinute = () => configNumber('NEWEST_LOG_MINUTE')

/**
 * A clock that shows an earlier time than this is wrong. It is the log's last minute, or the last position's time if that is more than ten
 * minutes ahead of the clock.
 */
export function newestTrustedTime(): number {
  const isContradicted = !clock.outweighsPositions && lastPosition.at - Date.now() > TOLERATED
  return Math.max(newestLogMinute(), isContradicted ? lastPosition.at : 0)
}

const lag = () => newestTrustedTime() - Date.now()

/** It stays true for a moment after the clock was set right, until the changes that waited are in the log. */
export const isClockBehind = () => lag() > 0 || isRunning(WAIT)
export const isClockFarBehind = () => lag() > TOLERATED

/** By how much the clock was behind when the log began to wait. */
export const clockLag = () => (isRunning(WAIT) ? clock.lag : lag())

/**
 * The time of an earlier `performance.now()`. That counter goes on whatever is done to the clock, but stands still while the phone sleeps.
 */
const reckoned = (count: number) => Date.now() - clock.slept - Math.round(performance.now() - count)

/** Notes that the log has come to the present minute. */
export const trustClock = () => setConfigSettingsStr('NEWEST_LOG_MINUTE', roundLastMin(Date.now()))

/** The driver says that the clock is right. Later positions don't count any more, later odometers move back, and the log goes on from `minute`. */
export async function vouchForClock(minute: number): Promise<boolean> {
  clock.outweighsPositions = true
  dateBackPosition()
  await dateBackHeard(newestLogMinute() - minute)
  return storeSettings({ NEWEST_LOG_MINUTE: minute, LAST_TIMESTAMP: lastPosition.at })
}

/** `toldUntil` is the log's last minute. `at` lies before it if the clock wasn't set right, but has only caught up with the log. */
export type Reckoning = { at: number; toldUntil: number }

/** Answers the time of the call, or `msAgo` before it, as soon as the clock is right. Callers are answered in their order. */
export function reckonTime(msAgo = 0): Promise<Reckoning> {
  const calledAt = performance.now() - msAgo
  const reckoning = () => ({ at: reckoned(calledAt), toldUntil: newestLogMinute() })
  if (!isClockBehind()) return Promise.resolve(reckoning())
  waitForClock()
  return new Promise((tell) => clock.waiters.push(() => tell(reckoning())))
}

/** The time of the call, but none before the log's last minute. */
export const rightTime = (): Promise<number> =>
  reckonTime().then(({ at, toldUntil }) => Math.max(at, toldUntil))

export function waitForClock(): void {
  if (isRunning(WAIT)) return
  clock.lag = lag()
  clock.beganAt = performance.now()
  every(WAIT, SECOND, () => lag() <= 0 && goOn(Math.round(performance.now() - clock.beganAt)))
  if (isClockFarBehind()) clockFellBehind.emit()
}

function goOn(waited: number): void {
  cancel(WAIT)
  // A clock leaps ahead when it is set right: that was no sleep. But the phone may have slept before the clock went wrong. It was last
  // awake at 9:00, has waited for 10 minutes, and now it is 12:00: it slept for 2:50.
  const isToldRight = appState.lastAwakeAt >= newestLogMinute()
  appState.lastAwakeAt = Math.min(Date.now(), isToldRight ? appState.lastAwakeAt + waited : Infinity)
  clock.slept = Date.now() - appState.lastAwakeAt
  for (const waiter of clock.waiters.splice(0)) waiter()
  clock.slept = 0
}
