// What the diary says of the time between two phones.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { minuteAfter } from '../weeks/week.ts'
import type { Phone, Trucker } from './fleet.ts'

/** The last duty that the carrier knows of him, and until when. */
export function lastHeard({ carrier, driver }: Trucker): { duty: Duty; until: number } {
  const last = carrier.holdings.logs[driver.id].findLast(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY)!
  return { duty: last.DUTYSTATUS as Duty, until: last.ENDTIME }
}

/**
 * He comes to a phone, perhaps hours after his last one told anything. Answers with which duties he may begin there. A
 * rest goes on; work does so for an hour at most, and not from the last word of a lost phone on.
 */
export function tellAbsence(trucker: Trucker, phone: Phone): Duty[] {
  const { diary, duty, toldUntil, lastPhone, hasLostPhone } = trucker
  if (toldUntil === 0) return [OFF_DUTY, SLEEPER, ON_DUTY]
  const now = roundLastMin(Date.now())
  const heard = lastHeard(trucker).duty
  // A phone without a network had the last word: another one can't know it.
  const isKnown = heard === duty || lastPhone === phone
  const assumed: Duty[] = isKnown ? [] : [heard === DRIVING ? ON_DUTY : heard, OFF_DUTY]
  const wasLongAway = now - toldUntil > HOUR + 2 * MINUTE
  const known: Duty[] =
    duty <= SLEEPER ? [duty] : hasLostPhone && wasLongAway ? [OFF_DUTY] : [ON_DUTY, OFF_DUTY]
  const possible = [...known, ...assumed]
  if (now - toldUntil > 2 * MINUTE) diary.amend(toldUntil, now, () => possible)
  return possible
}

/** A minute more or less where he changes phones doesn't matter, but for driving. */
export function tellHandover({ diary, duty }: Trucker, from: number, before: Duty): void {
  diary.amend(roundLastMin(from) - MINUTE, minuteAfter(Date.now()), (duties) =>
    !duties || duties.every((done) => done === DRIVING) ? duties : [...duties, before, duty],
  )
}
