import { dutySince } from '../config/facts/dutySince.ts'
import { MINUTE } from '../core/text/units.ts'
import { dayDelta, roundLastMin } from '../core/time/clock.ts'
import { type ChangeOptions, changeDay, type DayChange, NO_CHANGE } from '../elog/changeDay.ts'
import { nameTown } from '../elog/nameTown.ts'
import { assumed, said } from '../elog/rows/claim.ts'
import { certifiedDays, type DayRow, isDutyRow, planTo } from '../elog/rows/dayRows.ts'
import { dutyRow } from '../elog/rows/dutyRow.ts'
import { findTown } from '../location/track/lastTown.ts'
import { duty, isRestAssumed } from '../records/log/duty.ts'
import type { ElogRow } from '../records/log/elogRow.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { routeData } from '../records/route/routeData.ts'
import { isClockBehind, newestLogMinute, trustClock } from './clock/trustedClock.ts'
import { carryOn, isDrivingPast, type Running, runOut, withoutFuture } from './minute/runningDuty.ts'

/** `no time`: the phone's clock is behind the log. The change waits until the clock is right. */
export type TodaysChange = DayChange | 'no time'

/**
 * Changes today's log, and yesterday's if a duty runs over midnight. `plan` tells the log `until` some minute. Later duties are dropped:
 * nobody knows them yet. But if driving runs past that minute, nothing changes until it is over. `once` is for a caller that tries again
 * each minute. `from`: the first day that may change, if the app was away for longer.
 */
export async function changeToday(
  until: number,
  plan: (rows: DayRow[]) => DayRow[],
  { once, from }: Pick<ChangeOptions, 'once'> & { from?: number } = {},
): Promise<DayChange> {
  if (!isClockBehind()) void trustClock()
  const today = dayDelta(until - MINUTE, 0)
  let drivingStands = false
  let begun: DayRow[] = []
  const planOpenDays = (rows: ElogRow[]) => {
    const certified = certifiedDays(rows)
    // A certified day stays as it is, but today goes on from it.
    const isOpen = ({ logdate }: DayRow) => logdate === today || !certified.has(logdate)
    drivingStands = rows.some((row) => isDrivingPast(row, until))
    if (drivingStands) return NO_CHANGE
    const left = withoutFuture(rows, until)
    const isTold = ({ starttime }: DayRow) => starttime < until
    const planned = [...plan(left.filter(isTold)), ...left.filter((row) => !isTold(row))].filter(isOpen)
    begun = planned.filter((row) => isDutyRow(row) && row.rowid === undefined)
    return planTo(rows.filter(isOpen), planned)
  }
  const outcome = await changeDay(from ?? dayDelta(today, -1), planOpenDays, {
    once,
    lastDay: today,
    mayCutDriving: 'minute told ahead',
  })
  // A full phone stores the duty later: then the name of its town waits behind it.
  if (begun.length > 0) void nameTowns(begun)
  return drivingStands ? 'driving stands' : outcome
}

/** Tells the duty `before` a change up to its minute, and the `present` one from there on. */
export const tellChange = (before: Running, present: Running) =>
  changeToday(present.row.endtime, (rows) => carryOn(runOut(rows, before), present))

async function nameTowns(begun: DayRow[]): Promise<void> {
  await findTown()
  for (const duty of begun) await nameTown(duty)
}

/** The log tells whole minutes: up to the end of the present one, or of that of another time. */
export const minuteEnd = (at = Date.now()) => roundLastMin(at) + MINUTE

export function presentDuty(): Running {
  const endtime = minuteEnd()
  const row = dutyRow({
    status: duty.currentDuty,
    starttime: endtime - MINUTE,
    endtime,
    assetid: routeData.routeTractorID,
    moveType: duty.moveType,
    eventstatus: duty.lastEventStatus,
    countsAs: duty.countsAs,
    // By a wrong clock, the track would say where the truck was at another time.
    ...(isClockBehind() ? { lat: lastPosition.lat, lon: lastPosition.lon } : {}),
  })
  const since = dutySince()
  // A clock that ran ahead may have dated the duty in the future. It would outweigh all that the driver says elsewhere until then.
  const isPast = since !== undefined && since <= Math.max(Date.now(), newestLogMinute())
  const claimed = (isRestAssumed() ? assumed : said)(row, isPast ? since : Date.now())
  return { row: claimed, moveType: duty.moveType, since }
}
