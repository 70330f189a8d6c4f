import { deferredTimer, type Guard } from '../config/deferredTimer.ts'
import { configNumber, setConfigSettingsStr } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { hasHomeTimeZone, todayMidnight } from '../core/clock.ts'
import { SEND_ELD_LOG } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { record } from '../core/record.ts'
import { after } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { isTrue } from '../core/values.ts'
import { changeDay, readDay } from '../elog/changeDay.ts'
import { takeServerDay } from '../elog/serverCopy.ts'
import { eldSummaryObj } from '../records/eldSummaryObj.ts'
import type { ElogRow } from '../records/elogRow.ts'
import { logLoading } from '../records/logLoading.ts'
import { uploads } from '../records/uploads.ts'
import { storeEldSummary } from '../server/daySummaries.ts'
import { listOf } from '../server/fields.ts'
import { isUnreached, type Reply, type RequestFailure, request } from '../server/request.ts'
import { hoursStatus } from './hoursStatus.ts'
import { planFiling, planSent, unsentDays } from './logDays.ts'
import { getELogData } from './logDownload.ts'
import { fromServer, toServer } from './logRow.ts'
import { updatePendingUpload } from './uploadGauge.ts'

/** So many runs follow one another while earlier days still wait. */
const MOST_REPEATS = 28
const BATCH_PAUSE = 6 * MINUTE

const state = record(() => ({ lastEldUpload: 0, forceUpEld: false }))

/** An older copy of a day must not reach the server behind a newer one: a run ends before the next begins. */
let isRunning = false
let ended: Guard<void> | undefined

/** Whoever must not disturb the log on its way waits for this, 15 seconds at most. */
export const logUploadEnded = async () => void (await ended?.promise)

/**
 * Sends every log day of which something isn't on the server yet. `source` says who asked; a `batch` request waits for
 * its turn. While an upload runs, another doesn't begin, but the next one goes in any case.
 */
export async function uploadELD(source: string, { batch = false } = {}): Promise<void> {
  if (!hasHomeTimeZone() || getPeopleID() <= 0) return
  deviceLog(`uploadELD: Trying to uploadEld ${source}`)
  if (!batch) state.forceUpEld = true
  if (logLoading.getElogActive || isRunning) {
    deviceLog(`uploadELD: Did not execute from ${source}`)
    return
  }
  isRunning = true
  try {
    let hasMore = await run(source)
    for (let repeats = 0; hasMore && repeats < MOST_REPEATS; repeats++) {
      state.forceUpEld = true
      hasMore = await run('self')
    }
  } finally {
    isRunning = false
  }
}

/** Whether something arrived and earlier days still wait. */
async function run(source: string): Promise<boolean> {
  const end = deferredTimer(15 * SECOND)
  ended = end
  void updatePendingUpload()
  try {
    return isDue() && (await sendLog(source))
  } finally {
    end.resolve()
    void updatePendingUpload()
  }
}

function isDue(): boolean {
  const pause = uploads.logUploadFrequency || BATCH_PAUSE
  if (!state.forceUpEld && Date.now() - state.lastEldUpload <= pause) return false
  state.forceUpEld = false
  return true
}

async function sendLog(source: string): Promise<boolean> {
  const driver = getPeopleID()
  const days = await filedDays(driver)
  if (days.length === 0) {
    reloadFromServer()
    return false
  }
  const accepted = await Promise.all(days.map((day) => sendDay(day, driver, source)))
  state.lastEldUpload = Date.now()
  if (!accepted.includes(true)) return false

  const earlier = await unsentDays(driver, todayMidnight())
  if (earlier && earlier.length > 0) return true
  notBuilt('uploadSendQueue')
  reloadFromServer()
  return false
}

/** The days to send, once each of their rows stands on its own day. */
async function filedDays(driver: number): Promise<number[]> {
  const found = (await unsentDays(driver)) ?? []
  await Promise.all(found.map((day) => changeDay(day, planFiling, { evenCertified: true, once: true })))
  return (await unsentDays(driver)) ?? []
}

/** Whether the server took it. */
async function sendDay(day: number, driver: number, source: string): Promise<boolean> {
  const rows = await readDay(day)
  // Another driver may have signed in on this phone: neither his key nor his log has to do with these rows.
  const isSameDriver = () => getPeopleID() === driver && rows.every(({ peopleid }) => peopleid === driver)
  if (rows.length === 0 || !isSameDriver()) return false

  deviceLog(`uploadELD: http(SEND_ELD_LOG) for ${rows[0].starttime}`)
  const reply = await request(SEND_ELD_LOG, dayFields(rows, driver, source))
  if (!reply.ok) deviceLog(`uploadELD: ${failureOf(reply.why)} ${reply.detail ?? ''}`)
  if (!reply.ok || !isSameDriver()) return false

  void setConfigSettingsStr('LAST_SERVER_UPLOAD', Date.now())
  await takeAnswer(day, rows, reply.value)
  await storeEldSummary(reply.value)
  return true
}

const failureOf = (why: RequestFailure) =>
  isUnreached(why) ? '[js] Failed sending eLog record to Server' : 'Failed sending elog data'

const dayFields = (rows: ElogRow[], driver: number, source: string): Reply => ({
  ELDPEOPLEID: driver,
  SYNCSRC: source,
  FORCE_GET_SUMMARY: eldSummaryObj.days.length === 0 ? 1 : 0,
  HOSBLOBONEDAY: '',
  FMCSAFILENAME: '',
  ELDSTATUS: hoursStatus(),
  ELDLIST: rows.map((row) => toServer(row, configNumber('AZ_TIME_ZONE'))),
})

/** The server lists the day as it now has it. With `FORCE_OFF`, the office's version counts and not the phone's. */
async function takeAnswer(day: number, sent: ElogRow[], { ELDLIST, FORCE_OFF }: Reply): Promise<void> {
  const copy = listOf(ELDLIST)
  if (copy.length === 0) return
  if (FORCE_OFF === undefined || !isTrue(FORCE_OFF)) {
    await changeDay(day, (rows) => planSent(rows, sent), { fromServer: true })
    return
  }
  const driver = getPeopleID()
  const rows = await Promise.all(copy.map(fromServer))
  if (getPeopleID() === driver) await takeServerDay(day, sent, rows)
}

/** The server has asked for it, and nothing of the phone's own is lost by it any more. */
function reloadFromServer(): void {
  if (!logLoading.ReloadELDFromServer) return
  after('reload the log from the server', 3 * SECOND, () => {
    logLoading.ReloadELDFromServer = false
    void getELogData()
  })
}
