import { dutySince, type UnreadDuty, unreadDuty } from '../../config/facts/dutySince.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { signal } from '../../core/signal.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { getAuthority, markOf, setAuthority } from '../../elog/rows/authority.ts'
import { assumed, isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { type DayPlan, type DayRow, tellsTime } from '../../elog/rows/dayRows.ts'
import { whereHeWas } from '../../elog/rows/dutyRow.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import {
  BREAK_ON_DUTY,
  BY_DRIVER,
  DRIVING,
  type NewElogRow,
  OFF_DUTY,
  ON_DUTY,
  RECORDED,
  SLEEPER,
  WAITED_AT_WELL,
} from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { isJustBefore, lastDuty } from '../minute/runningDuty.ts'
import { presentDuty, tellChange } from '../todaysLog.ts'
import { dutyAfterSignIn } from './dutyAfterSignIn.ts'
import { countAsLogged } from './loggedOdometers.ts'
import { tellUntold } from './tellUntold.ts'

/** The driver must be asked what he did since `DAY_BEGUN_UNTOLD`. */
export const untoldFound = signal()

/** Nobody listened `from` then on. */
export type Silence = {
  from: number
  /** The driver drove when it began. */
  hasDriven: boolean
  /** Where his truck stood then: its odometer in miles, and the place. */
  stand: { odometer: number; lat: number; lon: number }
  /** If he had another phone then: his truck. That phone may be lost, or tell later what he did. */
  truck?: number
}

/** This phone takes over where the driver's log ends. */
export const silenceFound = signal<Silence>()

let beginning: Promise<void> | undefined

/** Resolves once today's log has a duty row. A day that the app finds without one is filled from midnight. */
export function isTodayReady(): Promise<void> {
  if (duty.todayIsReady) return Promise.resolve()
  beginning ??= beginToday().finally(() => {
    beginning = undefined
  })
  return beginning
}

/** Nothing is added to today's log until it has been read again. */
export const forgetToday = () =>
  Object.assign(duty, {
    todayIsReady: false,
    lastEventStatus: RECORDED,
    currentDutyWait: false,
    currentDutyRestBreakOnDuty: false,
  })

async function beginToday(): Promise<void> {
  if (isClockBehind()) return
  const [since, unread] = [dutySince(), unreadDuty()]
  // Asked before anything waits: the driver may be choosing another duty right now.
  const isRestChosen = since !== undefined && !isRestAssumed()
  if (!since || !routeData.routeODEnd) await countAsLogged()
  const isTold = !since && (await goOnAsLogged(unread))
  const isInspected = configNumber('CURRENTLY_IN_INSPECT_MODE') > 0
  if (since && !isInspected) await restSinceLastWord(since, isRestChosen)
  const today = todayMidnight()
  const rows = await readDay(dayDelta(today, -1), { lastDay: today })
  const running = lastDuty(rows)
  if (running?.status === duty.currentDuty) goOnIn(running, Boolean(since))
  if (!isInspected && !rows.some((row) => row.logdate === today && hasBegun(row))) await tellBeginning(isTold)
  duty.todayIsReady = true
  if (configNumber('DAY_BEGUN_UNTOLD') > 0) untoldFound.emit()
}

/** The driver's duty goes on in the log's last row, and counts as that row says, unless the log hasn't heard his last word yet. */
function goOnIn(running: DayRow, isRestart: boolean): void {
  if (configNumber('CURRENT_DUTY_COUNTS_AS') < 0 || running.starttime > configNumber('CURRENT_DUTY_SINCE')) {
    const { waitTime, fhExempt } = getAuthority(running.authority)
    duty.currentDutyWait = waitTime === WAITED_AT_WELL
    duty.currentDutyRestBreakOnDuty = fhExempt === BREAK_ON_DUTY
  }
  if (isRestart && running.logdate === todayMidnight() && running.eventstatus === BY_DRIVER)
    duty.lastEventStatus = BY_DRIVER
}

/** Fills today's log from midnight. `isTold`: the driver's log has his duty already. */
async function tellBeginning(isTold: boolean): Promise<void> {
  const today = todayMidnight()
  const firstDay = dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  const before = lastDuty(await readDay(firstDay, { lastDay: dayDelta(today, -1) }))
  if (duty.startAppDuty > SLEEPER && !isTold) return beginAtWork(before)
  // This row tells the driver's other phone since when he uses this one. It goes first: this phone may fall asleep any moment.
  if (duty.lastEventStatus === BY_DRIVER) await tellChange(presentDuty(), presentDuty())
  const goesOn = before && !isAssumed(before) && before.status === duty.startAppDuty
  const lastWordAt = before ? saidAt(before) : 0
  const claim = (present: NewElogRow) => {
    const row = { ...present, ...whereHeWas(before) }
    return goesOn
      ? said({ ...row, authority: markOf(before.authority) }, lastWordAt)
      : assumed(row, lastWordAt)
  }
  await tellUntold(today, duty.startAppDuty, Date.now(), { claim })
}

/**
 * For a driver who is at work: today's log begins with this minute, and he is asked what he did before, unless the app was only away for
 * some minutes around midnight. The log doesn't wait for his answer.
 */
async function beginAtWork(before?: DayRow): Promise<void> {
  const running = presentDuty()
  if (before && isJustBefore(before, running.row)) return void (await tellChange(running, running))
  const hasDriven = before?.status === DRIVING && untold(before, Date.now()).status === ON_DUTY
  const since = hasDriven ? before.endtime : todayMidnight()
  await storeSettings({ DAY_BEGUN_UNTOLD: since, CURRENT_DUTY_SINCE: roundLastMin(Date.now()) })
  const present = presentDuty()
  await tellChange(present, present)
}

/**
 * After a sign-in, the driver's duty follows from his log. The carrier's copy has joined it by now, if the phone could get it. Answers
 * whether the log's last row has that duty.
 */
async function goOnAsLogged(unread?: UnreadDuty): Promise<boolean> {
  const [today, now] = [todayMidnight(), roundLastMin(Date.now())]
  const firstDay = dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  const log = await readDay(firstDay, { lastDay: today })
  const atCarrier = isLogInDoubt(getPeopleID()) ? duty.startAppDuty : undefined
  const status = dutyAfterSignIn(log, atCarrier, now, unread === 'taken over')
  Object.assign(duty, { currentDuty: status, startAppDuty: status, chosenDuty: status })
  await storeSettings({ CURRENT_DUTY: status, CURRENT_DUTY_SINCE: now, CHOSEN_DUTY: status })
  await restSinceLastWord()
  // A driver who comes from another phone gets a row of his own, which tells that phone since when this one counts. As `BY_DRIVER`, it
  // isn't joined with the row before.
  const before = lastDuty(await readDay(today))
  const isEntered = unread !== 'as logged' && before?.eventstatus !== BY_DRIVER
  const last = lastDuty(log)
  if (last?.odometer && last.assetid) {
    const stand = { odometer: last.odometer, lat: Number(last.lat), lon: Number(last.lon) }
    silenceFound.emit({ from: last.endtime, hasDriven: false, stand, truck: last.assetid })
  }
  duty.lastEventStatus = isEntered ? BY_DRIVER : RECORDED
  return lastDuty(log)?.status === status
}

/**
 * Call it when the carrier's copy has joined the log. It may end with work of yesterday, and no phone has told more since: that phone was
 * lost, or laid aside, and the driver has rested.
 */
export async function restSinceLostPhone(): Promise<void> {
  const yesterday = dayDelta(todayMidnight(), -1)
  const plan = (rows: DayRow[]) => {
    const last = lastDuty(rows)
    return !last || untold(last, Date.now()).isHisWord ? NO_CHANGE : restAfterLastRow(rows)
  }
  const options = { lastDay: yesterday, evenDuringDownload: true, once: true }
  await changeDay(dayDelta(yesterday, -tuning.LOCAL_DAYS_BACK), plan, options)
}

/** The driver rests now, and his log ends with work: he has rested since then. */
async function restSinceLastWord(since = 0, isChosen = false): Promise<void> {
  if (duty.startAppDuty > SLEEPER) return
  const [today, now] = [todayMidnight(), roundLastMin(Date.now())]
  const firstDay = dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  const plan = (rows: DayRow[]) => restAfterLastRow(rows, { since, until: now, isChosen })
  // `changeDay` may wait for a download. Without a rest to add, nobody needs to.
  if (plan(await readDay(firstDay, { lastDay: today })).inserts.length > 0)
    await changeDay(firstDay, plan, { lastDay: today })
}

const hasBegun = (row: DayRow) => tellsTime(row) && row.starttime <= Date.now()

/** Adds a rest behind the log's last row, if that is work. Without it, the log's repair would let the work go on until midnight. */
function restAfterLastRow(rows: DayRow[], { since = 0, until = Infinity, isChosen = false } = {}): DayPlan {
  const last = lastDuty(rows)
  if (!last || last.status <= SLEEPER) return NO_CHANGE
  const { city, state, lat, lon, odometer, assetid, logdate } = last
  const starttime = Math.max(last.endtime, since)
  const status = duty.startAppDuty === SLEEPER ? SLEEPER : OFF_DUTY
  const rest = { status, starttime, endtime: Math.min(dayDelta(logdate, 1), until) }
  if (rest.starttime >= rest.endtime) return NO_CHANGE
  const authority = isChosen && duty.currentDutyWait ? setAuthority('', { waitTime: WAITED_AT_WELL }) : ''
  const row = newRow({ ...rest, city, state, lat, lon, odometer, assetid, authority })
  return { ...NO_CHANGE, inserts: [isChosen ? said(row, since) : assumed(row, saidAt(last))] }
}
