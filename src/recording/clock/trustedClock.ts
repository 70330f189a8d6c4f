import { configNumber, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { dateBackPosition } from '../../location/track/keepPosition.ts'
import { appState } from '../../records/app/appState.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

const { cancel, every, isRunning } = ownTimers()

// A tablet may boot with last week's date, and anybody can set a clock. The log never goes back with it: it waits.

const WAIT = 'wait for the clock'
/** A clock that lags no more than this is simply waited for. */
const TOLERATED = 10 * MINUTE

const clock = record(() => ({
  waiters: [] as (() => void)[],
  lag: 0,
  beganAt: 0,
  slept: 0,
  outweighsPositions: false,
}))

/** The log has begun to wait, and would wait long. */
export const clockFellBehind = signal()

export const newestLogMinute = () => configNumber('NEWEST_LOG_MINUTE')

/** The last minute that the log has told, or the time of the last position where that is far later than the clock's. */
export function newestTrustedTime(): number {
  const isContradicted = !clock.outweighsPositions && lastPosition.at - Date.now() > TOLERATED
  return Math.max(newestLogMinute(), isContradicted ? lastPosition.at : 0)
}

const lag = () => newestTrustedTime() - Date.now()

/** Still so for a moment after it is set right: what has waited goes first. */
export const isClockBehind = () => lag() > 0 || isRunning(WAIT)
export const isClockFarBehind = () => lag() > TOLERATED

/** As it was when the log began to wait. */
export const clockLag = () => (isRunning(WAIT) ? clock.lag : lag())

/** When the log began to wait in this run, by the clock as it is set now. */
export const waitsSince = () => (isRunning(WAIT) ? reckoned(clock.beganAt) : Date.now())

/** `performance.now` counts on, whatever is done to the clock, but not while the phone sleeps. */
const reckoned = (count: number) => Date.now() - clock.slept - Math.round(performance.now() - count)

/** The log tells the present minute. */
export const trustClock = () => setConfigSettingsStr('NEWEST_LOG_MINUTE', roundLastMin(Date.now()))

/** The driver says that the clock is right, and whatever told of a later time was not. The log goes on from `minute`. */
export function vouchForClock(minute: number): Promise<boolean> {
  clock.outweighsPositions = true
  dateBackPosition()
  return storeSettings({ NEWEST_LOG_MINUTE: minute, LAST_TIMESTAMP: lastPosition.at })
}

/** `at` lies before `toldUntil` where the clock wasn't set right, but has only caught up with the log. */
export type Reckoning = { at: number; toldUntil: number }

/** The moment of the call, or so long before it, as soon as the clock can tell it. Callers go on in the order in which they came. */
export function reckonTime(msAgo = 0): Promise<Reckoning> {
  const calledAt = performance.now() - msAgo
  const reckoning = () => ({ at: reckoned(calledAt), toldUntil: newestLogMinute() })
  if (!isClockBehind()) return Promise.resolve(reckoning())
  waitForClock()
  return new Promise((tell) => clock.waiters.push(() => tell(reckoning())))
}

/** The moment of the call, but none that the log has told already. */
export const rightTime = (): Promise<number> =>
  isClockBehind()
    ? reckonTime().then(({ at, toldUntil }) => Math.max(at, toldUntil))
    : Promise.resolve(Date.now())

export function waitForClock(): void {
  if (isRunning(WAIT)) return
  clock.lag = lag()
  clock.beganAt = performance.now()
  every(WAIT, SECOND, () => lag() <= 0 && goOn(Math.round(performance.now() - clock.beganAt)))
  if (isClockFarBehind()) clockFellBehind.emit()
}

function goOn(waited: number): void {
  cancel(WAIT)
  // The leap of a clock that is set right was no sleep. But where the last waking moment was told by the right clock, what
  // the wait doesn't account for since then was.
  const isToldRight = appState.lastAwakeAt >= newestLogMinute()
  appState.lastAwakeAt = Math.min(Date.now(), isToldRight ? appState.lastAwakeAt + waited : Infinity)
  clock.slept = Date.now() - appState.lastAwakeAt
  for (const waiter of clock.waiters.splice(0)) waiter()
  clock.slept = 0
}
