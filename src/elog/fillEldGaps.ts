import { db } from '../config/db.ts'
import { dutySince } from '../config/facts/dutySince.ts'
import { openSilences } from '../config/facts/silences.ts'
import { getPeopleID } from '../config/signIn.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { MINUTE } from '../core/text/units.ts'
import { dayDelta, roundNextXMin, setToMidnightTz, todayMidnight } from '../core/time/clock.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { timeSince } from '../core/time/timeSince.ts'
import { appState } from '../records/app/appState.ts'
import { motion } from '../records/engine/motion.ts'
import { duty } from '../records/log/duty.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { SHORTEST_PAUSE } from '../records/log/pause.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { changeDay, type DayChange } from './changeDay.ts'
import { odometerAfter } from './day/drivenDay.ts'
import { type Around, repairDay, timeTold } from './plans/repairDay.ts'
import { type DayRow, planTo, type Span, tellsTime } from './rows/dayRows.ts'
import { truckOf } from './rows/dutyRow.ts'

/** Whether the phone has slept, and the log doesn't know yet what the driver did meanwhile. Until then it isn't repaired. */
export const hasSlept = () => appState.lastAwakeAt > 0 && Date.now() - appState.lastAwakeAt > SHORTEST_PAUSE

/**
 * Repairs a log day: fills holes, cuts overlaps, removes doubles. The answer `filled` means that the day tells more time than before.
 * Within a minute after a tap of the driver it does nothing, unless it is forced.
 */
export async function fillEldGaps(
  day: number,
  { force = false }: { force?: boolean } = {},
): Promise<DayChange | 'filled'> {
  if (!isDayStart(day) || isHeldBack(force) || getPeopleID() <= 0) return 'unchanged'

  const before = await dutyBefore(day)
  // Only the server knows the days before the phone's first one. A day made up here would replace the server's.
  if (!before && !(await checkForEmptyElog(day))) return 'unchanged'

  let isFilled = false
  const repair = (own: ElogRow[], agreed?: DayRow[]) => {
    const place = before ?? lastTown()
    const untold = untoldBeginning(day)
    const around = {
      day,
      place,
      assetid: truckOf(day),
      presentSince: dutySince() ?? Infinity,
      untold,
      before: isLost(own, agreed) ? undefined : before,
      ...missing(day, before?.status),
    }
    const repaired = repairDay(own, around)
    isFilled = timeTold(repaired, around) > timeTold(own, around)
    return planTo(own, repaired)
  }
  const outcome = await changeDay(day, repair, { once: true, withAgreed: true })
  return outcome === 'changed' && isFilled ? 'filled' : outcome
}

function isDayStart(day: number): boolean {
  if (setToMidnightTz(day) === day) return true
  if (day) deviceLog(`fillEldGaps: Bad logDate = ${day}, ${formatDate(day, 'MM/DD/YYYY HH:mm:ss')}`)
  return false
}

const isHeldBack = (force: boolean) =>
  logLoading.getElogActive || hasSlept() || (!force && timeSince(motion.lastUserTap) < MINUTE)

/** True if the signed-in driver's log is not empty, up to a log day if one is given. */
export async function checkForEmptyElog(lastDay = Number.MAX_SAFE_INTEGER): Promise<boolean> {
  const driver = getPeopleID()
  const sql = 'SELECT 1 FROM elog WHERE peopleid = ? AND logdate <= ? LIMIT 1'
  return driver > 0 && (await db.read(sql, [driver, lastDay])).length > 0
}

/**
 * Whether the phone slept over the whole day, while the driver's present duty went on: the day has no duty yet, and the repair fills it.
 */
export function isSleptOver(day: number, rows: ElogRow[], agreed?: DayRow[]): boolean {
  const since = dutySince() ?? Infinity
  const isUntold = !rows.some(tellsTime) && !isLost(rows, agreed)
  return since <= day && day < todayMidnight() && isUntold
}

/** Whether the phone has lost this day: by the carrier's copy, it had duties. */
const isLost = (rows: ElogRow[], agreed: DayRow[] = []) => agreed.some(tellsTime) && !rows.some(tellsTime)

/** The last duty before this day, with the odometer of its end. It may be days ago, if the log lacks the days between. */
async function dutyBefore(day: number): Promise<ElogRow | undefined> {
  const sql = `SELECT * FROM elog WHERE peopleid = ? AND status <= ${ON_DUTY} AND starttime < endtime AND logdate < ?
    ORDER BY starttime DESC LIMIT 1`
  const [row] = await db.read<ElogRow>(sql, [getPeopleID(), day])
  return row && { ...row, odometer: odometerAfter(row) }
}

const lastTown = () => ({
  lat: null,
  lon: null,
  city: lastPosition.city,
  state: lastPosition.state,
  citydist: null,
})

/**
 * The app may have to ask the driver what he has done since midnight. Until he answers, the day's beginning isn't filled. The span has no length,
 * as `repairDay` only asks where the untold time begins. Where his truck stood, his log goes on from before: he may certify a day off at once.
 */
const untoldBeginning = (day: number): Span[] =>
  openSilences().some(({ from, stand }) => from === day && !stand) ? [{ starttime: day, endtime: day }] : []

/** With which duty an empty day is filled, and up to when. The first ten minutes after midnight are written by the minute update. */
function missing(day: number, before?: number): Pick<Around, 'isOver' | 'until' | 'duty'> {
  if (day < todayMidnight())
    return { isOver: true, until: dayDelta(day, 1), duty: before === SLEEPER ? SLEEPER : OFF_DUTY }
  const waits = Date.now() - day <= 10 * MINUTE || !duty.todayIsReady
  return { isOver: false, until: waits ? day : roundNextXMin(Date.now(), 1), duty: duty.currentDuty }
}
