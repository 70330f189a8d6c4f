import { setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { SEND_ELD_LOG } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, hasHomeTimeZone, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isCertification } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt, noteAnswered, noteSent, unansweredDays } from '../../elog/joinedLog.ts'
import { isOffices } from '../../elog/plans/joinDay.ts'
import type { Source } from '../../elog/plans/joinDuties.ts'
import { dropEmptyDay, markSent, takeLostAnswer, takeServerDay } from '../../elog/serverCopy.ts'
import { isKeptUnread, keepUnread, unreadRowsOf } from '../../elog/unreadRows.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { areHoursKnown } from '../../records/log/hoursLeft.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { isOn, listOf, objectOf, wholeOf } from '../../server/fields.ts'
import { list } from '../../server/reader.ts'
import { isUnreached, type Reply, type RequestFailure, request } from '../../server/request.ts'
import { type Round, uploader } from '../../server/uploader.ts'
import { updatePendingUpload } from '../uploadGauge.ts'
import { hoursStatus } from './hoursStatus.ts'
import { byLogDay, isLogDay, putInOrder, unsentDays } from './logDays.ts'
import { downloadsEnded, getELogData, joinLog } from './logDownload.ts'
import { askForLog, isWholeDay } from './logRequest.ts'
import { eachOnce, storedRow, toServer, withEnd, withPlaceNamed } from './logRow.ts'
import { tellIfUnsigned } from './signedDays.ts'

const { after, isRunning } = ownTimers()

/** So many rounds follow one another while earlier days still wait. */
const MOST_REPEATS = 28

/** A log day as it was read for the server. */
type Day = { day: number; rows: ElogRow[]; readAt: number }

/** What is made of the log may follow it. */
export const earlierDaysSent = signal()

const state = record(() => ({ source: '', toldNoHours: false }))

const log = uploader<Day>({
  spacing: () => uploads.logUploadFrequency,
  select: readWaitingDays,
  send({ day, rows }) {
    deviceLog(`uploadELD: http(SEND_ELD_LOG) for ${rows[0].starttime}`)
    state.toldNoHours = !areHoursKnown()
    return request(SEND_ELD_LOG, dayFields(day, rows))
  },
  acknowledge,
  failed({ why, detail = '' }, { day }) {
    deviceLog(`uploadELD: ${failureOf(why)} ${detail}`)
    // What a refused day tells, the server may still know from another phone alone.
    if (!isUnreached(why)) void noteAnswered(getPeopleID(), day)
    sendAgainLater(day)
  },
  goesOn,
})

/**
 * Sends every log day of which something isn't on the server yet. `source` says who asked; a `batch` request waits for
 * its turn.
 */
export async function uploadELD(source: string, { batch = false } = {}): Promise<void> {
  if (!hasHomeTimeZone() || getPeopleID() <= 0) return
  deviceLog(`uploadELD: Trying to uploadEld ${source}`)
  state.source = source
  await log.upload({ force: !batch })
  void updatePendingUpload()
}

/** A day that went while the hours were unknown has told the office that none are left. Only another day can tell better. */
export async function correctHoursAtOffice(): Promise<void> {
  if (!state.toldNoHours) return
  await uploadELD('hours are known')
  if (!state.toldNoHours) return
  await queueAgain(todayMidnight(), todayMidnight())
  await uploadELD('hours are known')
}

async function readWaitingDays(): Promise<Day[]> {
  await downloadsEnded()
  if (getPeopleID() <= 0) return []
  await putInOrder(getPeopleID())
  await joinLog()
  const isUnanswered = await unansweredDays(getPeopleID())
  const days = await readDays()
  const heard = await hearServer(
    days,
    days.filter((day) => isTorn(day) || isUnanswered(day.day)),
  )
  // Without a network nothing leaves the phone.
  if (!checkConnection() || (await noteSent(heard))) return heard
  // An app that is killed on a full phone forgets that it has sent them, and perhaps the office's version with that.
  return hearServer(heard, heard)
}

/**
 * The server takes a day as a whole, and may know more of it: the office's version, which comes only once as the answer to an
 * upload, or what this phone has lost. Until it has told so, a day in doubt waits.
 */
async function hearServer(days: Day[], doubted: Day[]): Promise<Day[]> {
  if (doubted.length === 0) return days
  const unheard = await unheardOf(getPeopleID(), doubted)
  const isHeard = ({ day }: Day) => !unheard.includes(day) && days.some((other) => other.day === day)
  return (await readDays()).filter(isHeard)
}

/** Of these days, oldest first, the ones that must wait. An answer tells of two weeks, and nothing of the days before them. */
async function unheardOf(driver: number, days: Day[]): Promise<number[]> {
  const last = days.at(-1)
  if (!last) return []
  const reply = await askForLog(driver, last.day)
  if (!reply) {
    for (const { day } of days) sendAgainLater(day)
    return days.map(({ day }) => day)
  }
  const firstTold = dayDelta(last.day, -tuning.LOCAL_DAYS_BACK)
  const unheard = await unheardOf(
    driver,
    days.filter(({ day }) => day < firstTold),
  )
  for (const told of days.filter(({ day }) => day >= firstTold))
    if (!(await hearDay(driver, told, listOf(reply.ELDLIST)))) unheard.push(told.day)
  return unheard
}

/** False until the phone has stored what the office says of the day, and what it has lost of it itself. */
async function hearDay(driver: number, told: Day, listed: unknown[]): Promise<boolean> {
  const { day, rows } = told
  const copy = listed.filter(isOfDay(day))
  // The day would go up without them.
  const unread = copy.filter((row) => !storedRow(withEnd(row, listed)))
  if (!(await keepUnread(unread, copy))) return false
  const heard = list(storedRow)(copy) ?? []
  // A full phone can't keep in mind what has arrived, and its log must get to the server all the same.
  await takeLostAnswer(driver, day, heard)
  // Another driver may have the phone by now.
  if (getPeopleID() !== driver) return false
  const isChanged = heard.some(isOffices)
  // All else is answered when the day goes up, which it does now.
  if (!isChanged && !isTorn(told)) return true
  if (!(await takeCopy(day, rows, copy, isChanged ? 'office' : 'own copy'))) return false
  await noteAnswered(driver, day)
  return true
}

const isTorn = ({ day, rows }: Day) => day < todayMidnight() && !isWholeDay(day, rows)

async function readDays(): Promise<Day[]> {
  const readAt = Date.now()
  const days = await waitingDays()
  const read = await Promise.all(days.map(async (day) => ({ day, rows: await readDay(day), readAt })))
  return read.filter(({ rows }) => rows.length > 0)
}

const waitingDays = async (before?: number) =>
  isLogInDoubt(getPeopleID()) ? [] : ((await unsentDays(getPeopleID(), before)) ?? []).filter(isLogDay)

async function acknowledge({ day, rows, readAt }: Day, reply: Reply): Promise<boolean> {
  deviceLog(`uploadELD: http(RESPONSE) for ${rows[0].starttime}`)
  void setConfigSettingsStr('LAST_SERVER_UPLOAD', Date.now())
  const driver = getPeopleID()
  const outcome = await takeAnswer(day, rows, reply)
  if (outcome === 'held as sent' && day === todayMidnight()) uploads.todaySentAsOf = readAt
  if (outcome !== 'not stored') await noteAnswered(driver, day)
  // While an earlier copy may still come over this one, it stays, and goes once more.
  if (outcome === 'held as sent' && day > todayMidnight() && !isRunning(repeatOf(day)))
    await dropEmptyDay(day)
  await storeEldSummary(reply)
  return true
}

/** While something arrives and earlier days still wait. */
async function goesOn({ sent, acknowledged, repeats }: Round): Promise<boolean> {
  if (sent > 0 && acknowledged === 0) return false
  if (sent > 0 && (await waitingDays(todayMidnight())).length > 0) {
    state.source = 'self'
    if (repeats === MOST_REPEATS) deviceLog('uploadELD: Too Many recursive calls to uploadEld self')
    return repeats < MOST_REPEATS
  }
  if (sent > 0) earlierDaysSent.emit()
  reloadFromServer()
  return false
}

/**
 * A slow server may still be at work with this copy of the day, and put it over a newer one: then the day goes whole once
 * more. Without a network nothing has left the phone, and it goes as soon as there is one.
 */
const sendAgainLater = (day: number) =>
  after(repeatOf(day), checkConnection() ? 10 * MINUTE : MINUTE, async () => {
    await queueAgain(day, day)
    void uploadELD('after a failure')
  })

const repeatOf = (day: number) => `log day ${day} again`

const failureOf = (why: RequestFailure) =>
  isUnreached(why) ? '[js] Failed sending eLog record to Server' : 'Failed sending elog data'

const dayFields = (day: number, rows: ElogRow[]): Reply => ({
  ELDPEOPLEID: getPeopleID(),
  SYNCSRC: state.source,
  FORCE_GET_SUMMARY: eldSummaryObj.days.length === 0 ? 1 : 0,
  HOSBLOBONEDAY: '',
  FMCSAFILENAME: '',
  ELDSTATUS: hoursStatus(),
  ELDLIST: [...rows.map(toServer), ...unreadRowsOf(day)].toSorted(byStart),
})

const byStart = (a: Reply, b: Reply) => Number(a.STARTTIME) - Number(b.STARTTIME)

/**
 * The server lists the day as it now has it. With `FORCE_OFF`, the office's version counts and not the phone's, if all of
 * it can be read, or was known to be unreadable.
 */
async function takeAnswer(
  day: number,
  sent: ElogRow[],
  { ELDLIST, FORCE_OFF }: Reply,
): Promise<'held as sent' | 'held otherwise' | 'not stored'> {
  if (!listOf(ELDLIST).some(isOfDay(day))) return 'held otherwise'
  if (isOn(FORCE_OFF))
    return (await takeCopy(day, sent, listOf(ELDLIST), 'office')) ? 'held otherwise' : 'not stored'
  return (await markSent(day, sent)) === 'failed' ? 'not stored' : 'held as sent'
}

const isOfDay = (day: number) => (row: unknown) => setToMidnightTz(wholeOf(objectOf(row).STARTTIME)) === day

/** False when the phone couldn't store it. */
async function takeCopy(day: number, sent: ElogRow[], listed: unknown[], source: Source): Promise<boolean> {
  const unread = listed.filter(isKeptUnread)
  const copy = list(storedRow)(listed.filter((row) => !unread.includes(row)))
  if (!copy) {
    deviceLog(`uploadELD: The server's copy of ${day} is unreadable`, 'always')
    return true
  }
  if (!(await keepUnread(unread, listed))) return false
  const driver = getPeopleID()
  const rows = (await Promise.all(eachOnce(copy).map(withPlaceNamed))).flatMap(byLogDay)
  const ofDay = rows.filter(({ logdate }) => logdate === day)
  if (getPeopleID() !== driver || (await takeServerDay(day, sent, ofDay, source)) === 'failed') return false
  if (sent.some(isCertification)) await tellIfUnsigned(day)
  return true
}

/** The server has asked for it, and nothing of the phone's own is lost by it any more. */
function reloadFromServer(): void {
  if (!logLoading.ReloadELDFromServer) return
  after('reload the log from the server', 3 * SECOND, () => {
    logLoading.ReloadELDFromServer = false
    void getELogData()
  })
}
