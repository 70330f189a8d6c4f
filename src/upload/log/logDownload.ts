import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { translate } from '../../core/text/translate.ts'
import { DAY_UNIX, SECOND } from '../../core/text/units.ts'
import { dayDelta, hasHomeTimeZone, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isLogInDoubt, noteLogJoined } from '../../elog/joinedLog.ts'
import { checkDayTotals } from '../../elog/rows/dayTotals.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { dropSentDays } from '../../elog/wholeDays.ts'
import { storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { countAsLogged } from '../../recording/day/loggedOdometers.ts'
import { restSinceLostPhone } from '../../recording/day/todayReady.ts'
import { startUpdateElog } from '../../recording/minute/minuteUpdate.ts'
import { checkUncertifiedLogs } from '../../recording/popup/certificationGates.ts'
import { fetchRecordsOfLastDays } from '../../recording/unidentified/review.ts'
import { openGate } from '../../records/app/gates.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import type { Reply } from '../../server/request.ts'
import { hasStrayDays, unsentDays } from './logDays.ts'
import { mergeLog } from './logMerge.ts'
import { askForLog } from './logRequest.ts'

const { cancel, every, isRunning } = ownTimers()

const state = record(() => ({
  /** The downloads under way, by driver and last day. A second call for the same days waits for the first one. */
  running: new Map<string, Promise<void>>(),
  hasReminded: false,
}))

/**
 * Fetches the server's copy of the last two weeks, or of the two weeks that end with `startDate`, and joins it to the driver's log. When it
 * ends, even with a failure, the driver can begin to work. What he does meanwhile is put into the log afterwards.
 */
export function downloadLog(startDate?: number): Promise<void> {
  const driver = getPeopleID()
  if (!hasHomeTimeZone() || driver <= 0) return Promise.resolve()
  downloadUntilWhole()
  const name = `${driver} ${setToMidnightTz(startDate ?? Date.now())}`
  const download = state.running.get(name) ?? bringLog(driver, startDate).finally(() => end(name))
  state.running.set(name, download)
  return download
}

const isLogComing = () => state.running.size > 0

export const downloadsEnded = () => Promise.allSettled(state.running.values())

/** If the log is in doubt, fetches the server's copy, without which it can't be uploaded. */
export async function joinLog(): Promise<void> {
  if (isLogInDoubt(getPeopleID())) await downloadLog()
}

async function bringLog(driver: number, startDate?: number): Promise<void> {
  // Only a driver whose log isn't on the phone yet has to wait.
  if (logLoading.downloadEldDay !== -1) {
    logLoading.getElogActive = true
    modalShowTry()
  }
  if (!(await canTakeCopy(driver, startDate))) return
  const isJoining = startDate === undefined && isLogInDoubt(driver)
  const reply = await takeCopy(driver, startDate)
  if (!reply) return
  // Stored after the log, because inspections that aren't in the log are left out of the day summaries.
  await storeEldSummary(reply)
  if (isJoining) await endDoubt(driver)
  // The server has sent all that it has: asking again would bring nothing.
  if (startDate === undefined && !isLogInDoubt(driver)) cancel(COUNTER)
  void remindOfCertifications()
}

/** The last two weeks of the driver's log are joined to what his other phone has told. */
async function endDoubt(driver: number): Promise<void> {
  await restSinceLostPhone()
  // He may have changed older days there. They are deleted here, and fetched anew when he opens them.
  await dropSentDays(dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK - 1))
  if (!(await joinOlderDays(driver))) return
  await noteLogJoined(driver)
  await countAsLogged()
  void fetchRecordsOfLastDays()
}

/** Fetches the server's copy, and joins it to the log. Returns the server's reply, or undefined if either has failed. */
async function takeCopy(driver: number, startDate?: number): Promise<Reply | undefined> {
  const reply = await askForLog(driver, startDate)
  const isStored = reply !== undefined && (await mergeLog(driver, reply.ELDLIST))
  return isStored && getPeopleID() === driver ? reply : undefined
}

/** The phone may have unsent days from before the two weeks that end with `lastDay`. Joins these, too. False if that has failed. */
async function joinOlderDays(driver: number, lastDay = todayMidnight()): Promise<boolean> {
  const older = await unsentDays(driver, dayDelta(lastDay, -tuning.LOCAL_DAYS_BACK))
  const newest = older?.at(-1)
  if (newest === undefined) return older !== undefined
  return (await takeCopy(driver, newest)) !== undefined && joinOlderDays(driver, newest)
}

/**
 * Whether the server's copy can be fetched now. Unsent days are uploaded first, unless the log is in doubt and can't be uploaded without
 * the copy.
 */
async function canTakeCopy(driver: number, startDate?: number): Promise<boolean> {
  // Rows on the days of another home terminal would be doubled by the copy. The next upload puts them right.
  if (await hasStrayDays(driver)) return false
  const isAllSent = (await unsentDays(driver))?.length === 0
  return isAllSent || isLongAgo(startDate) || isLogInDoubt(driver)
}

const isLongAgo = (date = Date.now()) => Date.now() - date > 14 * DAY_UNIX

function end(name: string): void {
  state.running.delete(name)
  if (state.running.size > 0) return
  if (logLoading.downloadEldDay !== -1) modalHideTry()
  Object.assign(logLoading, { downloadEldDay: -1, getElogActive: false })
  openGate('deferredLogin')
  void startUpdateElog()
}

/** Tells the driver once a run which days he hasn't certified. */
async function remindOfCertifications(): Promise<void> {
  if (state.hasReminded) return
  state.hasReminded = true
  const days = await checkUncertifiedLogs()
  if (days.length === 0) return
  const list = days.map((day) => formatDate(day, 'MM/DD')).join(', ')
  void showMessage(
    `${translate('You have not certified log(s) for:')} ${list}`,
    'Missing Certifications',
    'Ok',
  )
}

const COUNTER = 'log days held'
/** Of the last 14 days, today among them. */
const ENOUGH_DAYS = 13

/** Fetches the log every 10 seconds, until the phone has the last two weeks, or all that the server has of them. */
export function downloadUntilWhole(): void {
  if (!isRunning(COUNTER)) every(COUNTER, 10 * SECOND, () => void completeLog())
}

async function completeLog(): Promise<void> {
  if (isLogComing()) return
  const today = todayMidnight()
  const { dayTotals } = await checkDayTotals(dayDelta(today, -13), today)
  const isComplete = dayTotals.size >= ENOUGH_DAYS && !isLogInDoubt(getPeopleID())
  if (isComplete) cancel(COUNTER)
  if (isComplete || !checkConnection()) {
    logLoading.downloadEldDay = -1
    return
  }
  await downloadLog()
  if (!isLogInDoubt(getPeopleID())) logUploadWanted.emit({ source: 'log days held', batch: true })
}
