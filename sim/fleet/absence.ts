// What a driver's diary says of the time between two phones.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { isDuty, type Span } from '../weeks/audit.ts'
import { minuteAfter } from '../weeks/week.ts'
import type { Phone, Trucker } from './fleet.ts'

/** The last duty in the carrier's copy of the driver's log, and its end. Rows in the future come from a clock that ran ahead. */
export function lastHeard({ carrier, driver }: Trucker): { duty: Duty; until: number } {
  const last = carrier.holdings.logs[driver.id].findLast(
    ({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS <= ON_DUTY && STARTTIME <= Date.now(),
  )!
  return { duty: last.DUTYSTATUS as Duty, until: last.ENDTIME }
}

/**
 * Nobody says when the driver stopped working. A log lets his work go on for an hour after the last word of his phone. If he takes a phone
 * later, he has rested since that word. Within two minutes of the hour, either is right.
 */
function duringAbsence(last: Duty, since: number): Duty[] {
  if (last <= SLEEPER) return [last]
  const away = Date.now() - since
  const goesOn: Duty[] = away < HOUR + 2 * MINUTE ? [ON_DUTY] : []
  return away > HOUR - 2 * MINUTE ? [...goesOn, OFF_DUTY] : goesOn
}

/** The driver takes a phone, perhaps hours after his last one told anything. Returns the duties with which the log may go on there. */
export function tellAbsence(trucker: Trucker, phone: Phone): Duty[] {
  const { diary, duty, toldUntil, lastPhone } = trucker
  if (toldUntil === 0) return [OFF_DUTY, SLEEPER, ON_DUTY]
  const now = roundLastMin(Date.now())
  const known = duringAbsence(duty, toldUntil)
  if (now - toldUntil > 2 * MINUTE) diary.amend(toldUntil, now, () => known)
  if (lastPhone === phone) return known
  // This phone can't know what the last one hasn't sent.
  const heard = lastHeard(trucker)
  trucker.unheard.push({ from: heard.until, until: now, hasChosen: trucker.choseAt >= heard.until })
  return [...known, ...duringAbsence(heard.duty, heard.until)]
}

/**
 * The driver signs the log that this phone shows him. Of the time that the carrier hadn't heard of, the signed duties count. If he had
 * changed his duty then, on a phone without a network, that one may stand as well. So may the duty that he only tapped once more: that is
 * his word, too.
 */
export function tellSignature({ diary, unheard }: Trucker, rows: Span[]): void {
  for (const { from, until, hasChosen } of unheard) {
    const before = String(diary.dutiesAt(from))
    let hasSaid = hasChosen
    for (let minute = from; minute < until - 2 * MINUTE; minute += MINUTE)
      hasSaid ||= String(diary.dutiesAt(minute)) !== before
    for (const { status, starttime, endtime } of rows.filter(isDuty)) {
      const [first, last] = [Math.max(starttime, from), Math.min(endtime, until)]
      if (first >= last) continue
      diary.amend(first, last, (done) => {
        if (!done || done.every((duty) => duty === DRIVING)) return done
        return hasSaid ? [...done, status as Duty] : [status as Duty]
      })
    }
  }
}

/** A minute more or less where the driver changes phones doesn't matter, unless he drove. */
export function tellHandover({ diary, duty }: Trucker, from: number, before: Duty): void {
  diary.amend(roundLastMin(from) - MINUTE, minuteAfter(Date.now()), (duties) =>
    !duties || duties.every((done) => done === DRIVING) ? duties : [...duties, before, duty],
  )
}
