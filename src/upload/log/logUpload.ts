import { setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_ELD_LOG } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { hasHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt, noteAnswered, noteSent, unansweredDays } from '../../elog/joinedLog.ts'
import { markSent } from '../../elog/serverCopy.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { isOn } from '../../server/fields.ts'
import { isUnreached, type Reply, request } from '../../server/request.ts'
import { type Round, uploader } from '../../server/uploader.ts'
import { updatePendingUpload } from '../uploadGauge.ts'
import { hoursStatus } from './hoursStatus.ts'
import { isLogDay, putInOrder, unsentDays } from './logDays.ts'
import { downloadLog, downloadsEnded, joinLog } from './logDownload.ts'
import { storedRows, toServer } from './logRow.ts'
import { isTorn, joinServersDay, type OwnDay, takeServersDay } from './serversDay.ts'

const { after } = ownTimers()

/** How many rounds may follow the first one at once, while days before today still wait. */
const MOST_REPEATS = 28

type Day = OwnDay & { readAt: number }

/** Emitted when all days before today are sent. What the carrier makes from them, as a mailed log, can be sent now. */
export const earlierDaysSent = signal()

const state = record(() => ({ source: '' }))

const log = uploader<Day>({
  spacing: () => uploads.logUploadFrequency,
  select: readWaitingDays,
  send({ rows }) {
    deviceLog(`uploadELD: http(SEND_ELD_LOG) for ${rows[0].starttime}`)
    return request(SEND_ELD_LOG, dayFields(rows))
  },
  acknowledge,
  failed({ why, detail = '' }, { day }) {
    deviceLog(`uploadELD: Failed sending elog data ${why} ${detail}`)
    // The server has refused the day, so it has nothing from this upload. If it knows the same rows all the same, they come from another
    // phone.
    if (!isUnreached(why)) void noteAnswered(getPeopleID(), day)
    sendAgainLater(day)
  },
  goesOn,
})

/**
 * Sends every log day that has something new. `source` tells the server what has caused the upload. A `batch` upload is left out if the
 * last one is only some minutes ago.
 */
export async function uploadELD(source: string, { batch = false } = {}): Promise<void> {
  if (!hasHomeTimeZone() || getPeopleID() <= 0) return
  deviceLog(`uploadELD: Trying to uploadEld ${source}`)
  state.source = source
  await log.upload({ force: !batch })
  void updatePendingUpload()
}

/** Each upload tells the office the driver's hours; one from before they are known tells it that none are left. So today goes again then. */
export async function correctHoursAtOffice(): Promise<void> {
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
  const ready = await joinServersCopy(
    days,
    days.filter((day) => isTorn(day) || isUnanswered(day.day)),
  )
  // Notes which days are being sent. Without a network that isn't needed, as nothing leaves the phone.
  if (!checkConnection() || (await noteSent(ready))) return ready
  // The phone is too full to note it. If the app were killed after the upload, an answer with the office's version would be lost
  // unnoticed. So the server's copy is joined before.
  return joinServersCopy(ready, ready)
}

/**
 * Joins the server's copy of the `doubted` days before they are sent. The server replaces a whole day by the phone's, and may know more of
 * it: the office's version, whose only answer got lost, or what this phone has lost. Returns the days that can be sent now.
 */
async function joinServersCopy(days: Day[], doubted: Day[]): Promise<Day[]> {
  if (doubted.length === 0) return days
  const driver = getPeopleID()
  const areJoined = await Promise.all(doubted.map((ours) => joinServersDay(driver, ours)))
  const waiting = doubted.filter((_, place) => !areJoined[place]).map(({ day }) => day)
  waiting.forEach(sendAgainLater)
  const isReady = ({ day }: Day) => !waiting.includes(day) && days.some((other) => other.day === day)
  return (await readDays()).filter(isReady)
}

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
  await storeEldSummary(reply)
  return true
}

/** Another round follows at once while uploads get through and days before today still wait. */
async function goesOn({ acknowledged, repeats }: Round): Promise<boolean> {
  const isLeft = (await waitingDays(todayMidnight())).length > 0
  state.source = 'self'
  if (isLeft) return acknowledged > 0 && repeats < MOST_REPEATS
  // Who hears this may ask for an upload again: without anything new, it would never end.
  if (acknowledged > 0) earlierDaysSent.emit()
  reloadFromServer()
  return false
}

/**
 * After a failed upload, sends the whole day again ten minutes later. A slow server may have got it all the same, and put it over a newer
 * version meanwhile. Without a network nothing has left the phone, so a minute is enough.
 */
const sendAgainLater = (day: number) =>
  after(repeatOf(day), checkConnection() ? 10 * MINUTE : MINUTE, async () => {
    await queueAgain(day, day)
    void uploadELD('after a failure')
  })

const repeatOf = (day: number) => `log day ${day} again`

const dayFields = (rows: ElogRow[]): Reply => ({
  ELDPEOPLEID: getPeopleID(),
  SYNCSRC: state.source,
  FORCE_GET_SUMMARY: eldSummaryObj.days.length === 0 ? 1 : 0,
  // The server knows these two as well. The app leaves them empty.
  HOSBLOBONEDAY: '',
  FMCSAFILENAME: '',
  ELDSTATUS: hoursStatus(),
  ELDLIST: rows.map(toServer),
})

/**
 * The answer lists the rows that the server has of the day now. With `FORCE_OFF` they are the office's version, which the phone must take
 * over.
 */
async function takeAnswer(
  day: number,
  sent: ElogRow[],
  { ELDLIST, FORCE_OFF }: Reply,
): Promise<'held as sent' | 'held otherwise' | 'not stored'> {
  const copy = storedRows(ELDLIST)
  if (!copy.some(({ logdate }) => logdate === day)) return 'held otherwise'
  if (isOn(FORCE_OFF))
    return (await takeServersDay(day, sent, copy, 'office')) ? 'held otherwise' : 'not stored'
  return (await markSent(day, sent)) === 'failed' ? 'not stored' : 'held as sent'
}

/** Fetches the log anew if the server has asked for that. By now everything is uploaded, so nothing can get lost. */
function reloadFromServer(): void {
  if (!logLoading.ReloadELDFromServer) return
  after('reload the log from the server', 3 * SECOND, () => {
    logLoading.ReloadELDFromServer = false
    void downloadLog()
  })
}
