// A truck whose engine isn't heard may be driving with a dead device, or its driver rides in another car at work. The log then guesses that he
// drives. If the engine is heard again, and tells no more miles than before, the truck has stood all the time.
import { isBelieved, told } from '../../config/lookups/odometerReadings.ts'
import { countTo } from '../../config/lookups/routeOdometers.ts'
import { isEngineKnownHere, isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { withDuty } from '../../elog/plans/withDuty.ts'
import { said, saidAt } from '../../elog/rows/claim.ts'
import {
  byStart,
  certifiedDays,
  type DayRow,
  isDutyRow,
  isRecordedDriving,
  planTo,
} from '../../elog/rows/dayRows.ts'
import { setGpsOdometer } from '../../location/track/gpsOdometer.ts'
import { hearing, tellsSpeed } from '../../records/engine/engineHeard.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, ON_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { dayEndedWith, dutyWished } from '../wishes.ts'
import { isTruckMoving } from './speeds.ts'

const engine = record(() => ({ isHeard: false }))

/** Call it every few seconds. */
export function correctGuesses(): void {
  const wasHeard = engine.isHeard
  // A device that hears nothing of its engine may repeat an old odometer.
  engine.isHeard =
    tellsSpeed() && !isDue(told.at, hearing.patience) && (isEngineOfRoute() || isEngineKnownHere())
  if (engine.isHeard && !wasHeard) void takeBack({ truck: routeData.routeTractorID, miles: told.miles })
}

/** The phone guesses a drive only at more than 15 mph: within this time, an odometer has told a new mile. */
const TIME_OF_A_MILE = 5 * MINUTE

/** In days. Who forgets Off Duty on Friday is back after a long weekend. */
const DAYS_AWAY = 4

async function takeBack(now: Standing): Promise<void> {
  const { currentDuty, chosenDuty, lastEventStatus } = duty
  const isGuess = currentDuty === DRIVING && lastEventStatus === BY_DRIVER && chosenDuty !== DRIVING
  // A truck that moves may have set off just before its engine was heard.
  const until = isTruckMoving() ? Date.now() - TIME_OF_A_MILE : Number.POSITIVE_INFINITY
  const days = new Set<number>()
  const outcome = await changeDay(
    dayDelta(todayMidnight(), -DAYS_AWAY),
    (rows) => {
      const certified = certifiedDays(rows)
      const open = rows.filter(({ logdate }) => !certified.has(logdate))
      const plan = planTo(open, withoutGuesses(open, now, until))
      for (const { logdate } of [...plan.updates, ...plan.deletes]) days.add(logdate)
      return plan
    },
    { lastDay: todayMidnight() },
  )
  if (outcome !== 'changed') return
  // The phone has counted the way of the other car. From there, the engine's odometer might not be believed.
  if ((routeData.routeODEnd ?? 0) > told.miles) countTo(told.miles)
  void setGpsOdometer()
  if (isGuess && duty.currentDuty === DRIVING && !isTruckMoving()) dutyWished.emit({ to: ON_DUTY })
  for (const day of days) if (day < todayMidnight()) dayEndedWith.emit({ day, ...now })
  await saveEldEdits('Driving taken back: the engine tells that the truck has stood', { type: AUDIT_NOTE })
}

type Standing = { truck: number; miles: number }

/** An engine that was switched off at once hasn't told its last yards, which may turn the odometer. A longer drive would turn it again. */
const LONGER_THAN_A_MILE = 15 * MINUTE

/**
 * The truck's engine tells `miles` now. If that is where the first drive began that was guessed since it was last recorded driving, those that have
 * begun before `until` become what the driver did before them. What he has entered later is his word, and stays.
 */
export function withoutGuesses(rows: DayRow[], { truck, miles }: Standing, until = Infinity): DayRow[] {
  const known = rows.toSorted(byStart)
  const recorded = known.findLast(
    (row) => row.assetid === truck && isRecordedDriving(row) && row.starttime < until,
  )
  const isUnheard = (row: DayRow) => row.assetid === truck && row.starttime >= (recorded?.endtime ?? 0)
  const isGuess = (row: DayRow) =>
    isUnheard(row) && row.status === DRIVING && row.starttime < until && saidAt(row) < row.starttime + MINUTE
  const guesses = known.filter(isGuess)
  const begin = guesses[0]?.odometer ?? 0
  const stood = Math.min(begin, miles)
  const lasted = guesses.reduce((sum, { starttime, endtime }) => sum + endtime - starttime, 0)
  // Far below, it is another dashboard's count.
  if (miles - stood > Number(lasted >= LONGER_THAN_A_MILE) || !isBelieved(stood, begin)) return rows

  const standing = known
    .filter((row) => !isGuess(row))
    .map((row) => (isUnheard(row) && (row.odometer ?? 0) > stood ? { ...row, odometer: stood } : row))
  return guesses.reduce((day, guess) => {
    const before = day.findLast((row) => isDutyRow(row) && row.starttime < guess.starttime)
    return withDuty(day, { ...insteadOf(guess, before), odometer: stood }, NO_MOVE)
  }, standing)
}

function insteadOf({ rowid: _, ...guess }: DayRow, before?: DayRow): DayRow {
  const { logdate, starttime, endtime } = guess
  if (before && before.status !== DRIVING) return { ...before, rowid: undefined, logdate, starttime, endtime }
  return said({ ...guess, status: ON_DUTY, eventstatus: RECORDED }, starttime)
}
