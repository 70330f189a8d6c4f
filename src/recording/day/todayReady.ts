import { type UnreadDuty, unreadDuty } from '../../config/facts/dutySince.ts'
import { noteSilence } from '../../config/facts/silences.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { tuning } from '../../core/build.ts'
import { signal } from '../../core/signal.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { countsAsIn } from '../../elog/rows/authority.ts'
import { following } from '../../elog/rows/claim.ts'
import { type DayRow, lastDuty, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { whereHeWas } from '../../elog/rows/dutyRow.ts'
import { AS_ITSELF, duty, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, type ElogRow, OFF_DUTY, ON_DUTY, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { notePause } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { carryOn, movedTo, type Running, runOut } from '../minute/runningDuty.ts'
import { changeToday, presentDuty } from '../todaysLog.ts'
import { dutyAfterSignIn } from './dutyAfterSignIn.ts'
import { countAsLogged } from './loggedOdometers.ts'
import { noteUpdate } from './tellUntold.ts'

/** The log is known now. The driver may have to tell what he did while nobody listened. */
export const silenceFound = signal()

let beginning: Promise<void> | undefined

/**
 * Resolves once the log tells what the driver did until now, also while nobody listened, and today's log has a duty row. `before`: his duty
 * until now. He may be choosing another one.
 */
export function isTodayReady(before: Running = presentDuty()): Promise<void> {
  if (duty.todayIsReady) return Promise.resolve()
  beginning ??= beginToday(before).finally(() => {
    beginning = undefined
  })
  return beginning
}

/** Nothing is added to today's log until it has been read again. */
export const forgetToday = () =>
  Object.assign(duty, { todayIsReady: false, lastEventStatus: RECORDED, countsAs: AS_ITSELF })

const firstDay = () => dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK)

async function beginToday(before: Running): Promise<void> {
  if (isClockBehind()) return
  if (unreadDuty() || !routeData.routeODEnd) await countAsLogged()
  const rows = await readDay(firstDay(), { lastDay: todayMidnight() })
  // Rows in the future come from a clock that ran ahead.
  const log = rows.filter((row) => tellsTime(row) && row.starttime <= Date.now())
  // The driver may have tapped another duty while the log was read, and may do so while this one is stored.
  const unread = unreadDuty()
  const stored = unread && goOnAsLogged(log, unread)
  const last = log.at(-1)
  // The carrier's route, which names his truck, comes after the log.
  if (last?.odometer && last.assetid && !routeData.routeTractorID) takeTruck(last.assetid)
  const untilNow = unread ? { ...presentDuty(), since: undefined } : before
  await stored
  if (last?.status === duty.currentDuty) goOnIn(last, !unread)
  if (configNumber('CURRENTLY_IN_INSPECT_MODE') <= 0) await tellUntilNow(last, untilNow)
  duty.todayIsReady = true
  silenceFound.emit()
}

/** The driver's duty goes on in the log's last row, and counts as that row says, unless the log hasn't heard his last word yet. */
function goOnIn(running: DayRow, isRestart: boolean): void {
  if (configNumber('CURRENT_DUTY_COUNTS_AS') < 0 || running.starttime > configNumber('CURRENT_DUTY_SINCE'))
    duty.countsAs = countsAsIn(running.authority)
  if (isRestart && running.eventstatus === BY_DRIVER) duty.lastEventStatus = BY_DRIVER
}

/** Tells what the driver has done since the log's `last` duty: until now he was in the duty `before`. */
async function tellUntilNow(last: DayRow | undefined, before: Running): Promise<void> {
  const [today, now] = [todayMidnight(), roundLastMin(Date.now())]
  const { status } = before.row
  const isBegun = last?.logdate === today
  // `changeDay` may wait for a download. If his duty only goes on, nobody needs to.
  if (isBegun && (status > SLEEPER || last.status <= SLEEPER)) return
  // He is at work, and nobody knows since when. The log begins with this minute, and doesn't wait for his answer.
  const isUntold = status > SLEEPER && (!last || untold(last, now).status <= SLEEPER)
  if (isUntold) {
    noteSilence({ from: today, until: now, hasDriven: false })
    await storeSettings({ CURRENT_DUTY_SINCE: now })
  }
  const present = presentDuty()
  const plan = (rows: DayRow[]) => carryOn(isUntold ? rows : withSilence(rows, before), present)
  const outcome = await changeToday(present.row.endtime, plan, { from: firstDay() })
  if (outcome === 'changed' && status <= SLEEPER && !isBegun) await noteUpdate(today, status)
}

/**
 * The log with the duty that has followed its last one. After a sign-in nobody knows `since` when: either the last one has gone on, or a
 * phone assumes this one. Whole days are left to the repair.
 */
function withSilence(rows: DayRow[], { row, moveType, since }: Running): DayRow[] {
  const last = lastDuty(rows)
  const claimed = since ? row : following({ ...row, eventstatus: RECORDED }, last)
  return runOut(rows, { row: { ...claimed, ...whereHeWas(last) }, moveType, since }).filter(
    ({ rowid, logdate, starttime, endtime }) =>
      rowid !== undefined || logdate < starttime || endtime < dayDelta(logdate, 1),
  )
}

/** After a sign-in, the driver's duty follows from his log. The carrier's copy has joined it by now, if the phone could get it. */
async function goOnAsLogged(log: DayRow[], unread: UnreadDuty): Promise<void> {
  const now = roundLastMin(Date.now())
  const status = dutyAfterSignIn(log, duty.currentDuty, now)
  const last = log.at(-1)
  // A driver who comes from another phone gets a row of his own, which tells that phone since when this one counts. As `BY_DRIVER`, it
  // isn't joined with the row before.
  const isJoined =
    last?.eventstatus === BY_DRIVER && last.status === status && last.logdate === todayMidnight()
  // The log tells what the driver did while this phone wasn't his. Only the time behind its last row is open: who was at work hasn't said that he rested.
  const CHOSEN_DUTY = last && last.status > SLEEPER && unread === 'as logged' ? ON_DUTY : status
  Object.assign(duty, {
    currentDuty: status,
    chosenDuty: CHOSEN_DUTY,
    lastEventStatus: unread === 'as logged' || isJoined ? RECORDED : BY_DRIVER,
  })
  await storeSettings({ CURRENT_DUTY: status, CURRENT_DUTY_SINCE: now, CHOSEN_DUTY, SILENCES: '' })
  if (!last?.odometer || !last.assetid) return
  const stand = { odometer: last.odometer, of: last.assetid, lat: Number(last.lat), lon: Number(last.lon) }
  // The driver may have left the row's place since: only its beginning is sure.
  notePause(last.starttime, stand, last.odometer)
  const truck = unread === 'as logged' ? undefined : last.assetid
  noteSilence({ from: last.endtime, until: Date.now(), hasDriven: false, stand, truck })
}

/**
 * Call it when the carrier's copy has joined the log. It may end with work of yesterday, and no phone has told more since: that phone was
 * lost, or laid aside, and the driver has rested.
 */
export async function restSinceLostPhone(): Promise<void> {
  const today = todayMidnight()
  const plan = (rows: ElogRow[]) => {
    const last = lastDuty(rows)
    if (!last || untold(last, Date.now()).isHisWord) return NO_CHANGE
    const { row } = movedTo(presentDuty(), today)
    return planTo(rows, withSilence(rows, { row: { ...row, status: OFF_DUTY }, moveType: NO_MOVE }))
  }
  const options = { lastDay: dayDelta(today, -1), evenDuringDownload: true, once: true }
  await changeDay(firstDay(), plan, options)
}
