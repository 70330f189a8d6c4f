import { setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { hasHomeTimeZone, setToMidnightTz, todayMidnight } from '../../core/clock.ts'
import { SEND_ELD_LOG } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { notBuilt } from '../../core/notBuilt.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { ownTimers, wait } from '../../core/timers.ts'
import { MINUTE, SECOND } from '../../core/units.ts'
import { readDay } from '../../elog/changeDay.ts'
import { markSent, takeServerDay } from '../../elog/serverCopy.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { storeEldSummary } from '../../server/daySummaries.ts'
import { isOn, listOf, objectOf, wholeOf } from '../../server/fields.ts'
import { isUnreached, type Reply, type RequestFailure, request } from '../../server/request.ts'
import { updatePendingUpload } from '../uploadGauge.ts'
import { hoursStatus } from './hoursStatus.ts'
import { byLogDay, isLogDay, putInOrder, unsentDays } from './logDays.ts'
import { dayToHoldBack, getELogData, isLogComing } from './logDownload.ts'
import { fromServer, toServer } from './logRow.ts'

const { after } = ownTimers()

/** So many runs follow one another while earlier days still wait. */
const MOST_REPEATS = 28

const state = record(() => ({ lastEldUpload: 0, forceUpEld: false }))

/** An older copy of a day must not reach the server behind a newer one: an upload ends before the next begins. */
let running: Promise<void> | undefined

/** Whoever must not disturb the log on its way waits for this, 15 seconds at most. */
export const logUploadEnded = () => Promise.race([running, wait(15 * SECOND)])

/**
 * Sends every log day of which something isn't on the server yet. `source` says who asked; a `batch` request waits for
 * its turn. While an upload runs, another doesn't begin, but the next one goes in any case.
 */
export async function uploadELD(source: string, { batch = false } = {}): Promise<void> {
  if (!hasHomeTimeZone() || getPeopleID() <= 0) return
  deviceLog(`uploadELD: Trying to uploadEld ${source}`)
  if (!batch) state.forceUpEld = true
  if (isLogComing() || running) return deviceLog(`uploadELD: Did not execute from ${source}`)
  if (!isDue()) return
  running = sendAll(source).finally(() => {
    running = undefined
    void updatePendingUpload()
  })
  await running
}

function isDue(): boolean {
  const isEarly = Math.abs(Date.now() - state.lastEldUpload) <= uploads.logUploadFrequency
  if (!state.forceUpEld && isEarly) return false
  state.forceUpEld = false
  return true
}

async function sendAll(source: string): Promise<void> {
  let hasMore = await sendLog(source)
  for (let repeats = 0; hasMore && repeats < MOST_REPEATS; repeats++) hasMore = await sendLog('self')
  if (hasMore) deviceLog('uploadELD: Too Many recursive calls to uploadEld self')
}

/** Whether something arrived and earlier days still wait. */
async function sendLog(source: string): Promise<boolean> {
  const driver = getPeopleID()
  await putInOrder(driver)
  const heldBack = await dayToHoldBack()
  const waiting = async (before?: number) =>
    ((await unsentDays(driver, before)) ?? []).filter((day) => day !== heldBack && isLogDay(day))

  const days = await waiting()
  if (driver !== getPeopleID()) return false
  const accepted = await Promise.all(days.map((day) => sendDay(day, source)))
  if (days.length > 0) {
    state.lastEldUpload = Date.now()
    if (!accepted.includes(true)) return false
    if ((await waiting(todayMidnight())).length > 0) return true
    notBuilt('uploadSendQueue')
  }
  reloadFromServer()
  return false
}

/** Whether the server took it. */
async function sendDay(day: number, source: string): Promise<boolean> {
  const rows = await readDay(day)
  // Another driver may have signed in meanwhile: these rows have nothing to do with his key.
  if (rows[0]?.peopleid !== getPeopleID()) return false

  deviceLog(`uploadELD: http(SEND_ELD_LOG) for ${rows[0].starttime}`)
  const reply = await request(SEND_ELD_LOG, dayFields(rows, source))
  if (!reply.ok) {
    deviceLog(`uploadELD: ${failureOf(reply.why)} ${reply.detail ?? ''}`)
    sendAgainLater(day)
    return false
  }
  deviceLog(`uploadELD: http(RESPONSE) for ${rows[0].starttime}`)
  void setConfigSettingsStr('LAST_SERVER_UPLOAD', Date.now())
  await takeAnswer(day, rows, reply.value)
  await storeEldSummary(reply.value)
  return true
}

/**
 * A slow server may still be at work with this copy of the day, and put it over a newer one: then the day goes whole once
 * more. Without a network nothing has left the phone, and it goes as soon as there is one.
 */
const sendAgainLater = (day: number) =>
  after(`log day ${day} again`, checkConnection() ? 10 * MINUTE : MINUTE, async () => {
    await queueAgain(day, day)
    void uploadELD('after a failure')
  })

const failureOf = (why: RequestFailure) =>
  isUnreached(why) ? '[js] Failed sending eLog record to Server' : 'Failed sending elog data'

const dayFields = (rows: ElogRow[], source: string): Reply => ({
  ELDPEOPLEID: getPeopleID(),
  SYNCSRC: source,
  FORCE_GET_SUMMARY: eldSummaryObj.days.length === 0 ? 1 : 0,
  HOSBLOBONEDAY: '',
  FMCSAFILENAME: '',
  ELDSTATUS: hoursStatus(),
  ELDLIST: rows.map(toServer),
})

/** The server lists the day as it now has it. With `FORCE_OFF`, the office's version counts and not the phone's. */
async function takeAnswer(day: number, sent: ElogRow[], { ELDLIST, FORCE_OFF }: Reply): Promise<void> {
  const copy = listOf(ELDLIST)
  if (!copy.some((row) => setToMidnightTz(wholeOf(objectOf(row).STARTTIME)) === day)) return
  if (!isOn(FORCE_OFF)) return void (await markSent(day, sent))
  const driver = getPeopleID()
  const rows = (await Promise.all(copy.map(fromServer))).flatMap(byLogDay)
  const ofDay = rows.filter(({ logdate }) => logdate === day)
  if (getPeopleID() === driver) await takeServerDay(day, sent, ofDay)
}

/** The server has asked for it, and nothing of the phone's own is lost by it any more. */
function reloadFromServer(): void {
  if (!logLoading.ReloadELDFromServer) return
  after('reload the log from the server', 3 * SECOND, () => {
    logLoading.ReloadELDFromServer = false
    void getELogData()
  })
}
