import { getAppVer } from '../config/facts/version.ts'
import { configNumber, setConfigSettingsStr } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { getHomeTimeZone, todayMidnight } from '../core/time/clock.ts'
import { wait } from '../core/time/timers.ts'
import { APP_EVENT, saveEldEdits } from '../elog/events/eldEvents.ts'
import { isLogInDoubt } from '../elog/joinedLog.ts'
import { hasLeftRadius } from '../hos/rules/driversChoice.ts'
import { storeEldSummary } from '../papers/summaries/daySummaries.ts'
import { openGate } from '../records/app/gates.ts'
import { wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { unsentDays } from '../upload/log/logDays.ts'
import { checkDayTotals, downloadLog } from '../upload/log/logDownload.ts'
import { uploadELD } from '../upload/log/logUpload.ts'
import { noteAgreement, settleAgreement } from './agreement/userAgreement.ts'
import { takeDriverSettings } from './driverSettings.ts'

/** The server has said who drives, at a login or at a later start. Resolves when he has agreed to the terms of use. */
export async function welcome(reply: Reply): Promise<void> {
  await takeDriverSettings(reply)
  await storeEldSummary(reply)
  const version = `App started, version ${getAppVer()}, time zone ${getHomeTimeZone()}`
  await saveEldEdits(version, { type: APP_EVENT })

  // He may have agreed without a network: then the carrier hasn't heard of it.
  await noteAgreement(wholeOf(reply.AGREEMENT) || configNumber('AGREED_TO_TERMS'))
  await settleAgreement()
}

/** What the phone has goes first, so that the server's copy can't be older. */
export async function bringLogUpToDate(): Promise<void> {
  const [{ daysAreFull }, unsent] = await Promise.all([checkDayTotals(), unsentDays(getPeopleID())])
  if (!daysAreFull && unsent?.length) showToast('Uploading Log Data.', 'long', 'center')
  await uploadELD('In Startup')
  await completeLog()
  const isOutside = await hasLeftRadius(todayMidnight())
  await setConfigSettingsStr('OUTSIDE_100_NAUTICAL_TIME', isOutside ? todayMidnight() : 0)
}

export async function completeLog(): Promise<void> {
  if (!(await checkDayTotals()).daysAreFull) await downloadLog()
}

/**
 * Where the phone's own log is whole, nobody waits for the server. Else the driver waits until it has `answered`, or so
 * long.
 */
export async function beginWork(answered: Promise<void>, longestWait: number): Promise<void> {
  const isWhole = (await checkDayTotals()).daysAreFull && !isLogInDoubt(getPeopleID())
  try {
    if (!isWhole) await Promise.race([answered, wait(longestWait)])
  } finally {
    openGate('deferredLogin')
  }
}
