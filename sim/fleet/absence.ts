// What the diary says of the time between two phones.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { isDuty, type Span } from '../weeks/audit.ts'
import { minuteAfter } from '../weeks/week.ts'
import type { Phone, Trucker } from './fleet.ts'

/** The last duty that the carrier knows of him, and until when. A clock that ran ahead may have told him of days to come. */
export function lastHeard({ carrier, driver }: Trucker): { duty: Duty; until: number } {
  const last = carrier.holdings.logs[driver.id].findLast(
    ({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS <= ON_DUTY && STARTTIME <= Date.now(),
  )!
  return { duty: last.DUTYSTATUS as Duty, until: last.ENDTIME }
}

/** Nobody says when he stopped working: after an hour he counts as gone since his last word. */
function duringAbsence(last: Duty, since: number): Duty[] {
  if (last <= SLEEPER) return [last]
  const away = Date.now() - since
  const goesOn: Duty[] = away < HOUR + 2 * MINUTE ? [ON_DUTY] : []
  return away > HOUR - 2 * MINUTE ? [...goesOn, OFF_DUTY] : goesOn
}

/** He comes to a phone, perhaps hours after his last one told anything. Answers with which duties he may begin there. */
export function tellAbsence(trucker: Trucker, phone: Phone): Duty[] {
  const { diary, duty, toldUntil, lastPhone } = trucker
  if (toldUntil === 0) return [OFF_DUTY, SLEEPER, ON_DUTY]
  const now = roundLastMin(Date.now())
  const known = duringAbsence(duty, toldUntil)
  if (now - toldUntil > 2 * MINUTE) diary.amend(toldUntil, now, () => known)
  if (lastPhone === phone) return known
  // Another one can't know what the carrier hasn't heard.
  const heard = lastHeard(trucker)
  trucker.unheard.push({ from: heard.until, until: now })
  return [...known, ...duringAbsence(heard.duty, heard.until)]
}

/**
 * He signs the log that this phone shows him. What had only gone on elsewhere yields to that. What he had told another phone
 * without a network he has said, too: then both may stand.
 */
export function tellSignature({ diary, unheard }: Trucker, rows: Span[]): void {
  for (const { from, until } of unheard) {
    const before = String(diary.dutiesAt(from))
    let hasSaid = false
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

/** A minute more or less where he changes phones doesn't matter, but for driving. */
export function tellHandover({ diary, duty }: Trucker, from: number, before: Duty): void {
  diary.amend(roundLastMin(from) - MINUTE, minuteAfter(Date.now()), (duties) =>
    !duties || duties.every((done) => done === DRIVING) ? duties : [...duties, before, duty],
  )
}
