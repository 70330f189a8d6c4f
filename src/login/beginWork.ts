import { getAppVer } from '../config/facts/version.ts'
import { configNumber, setConfigSettingsStr } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { getHomeTimeZone, todayMidnight } from '../core/time/clock.ts'
import { wait } from '../core/time/timers.ts'
import { APP_EVENT, saveEldEdits } from '../elog/events/eldEvents.ts'
import { isLogInDoubt } from '../elog/joinedLog.ts'
import { checkDayTotals } from '../elog/rows/dayTotals.ts'
import { hasLeftRadius } from '../hos/rules/driversChoice.ts'
import { storeEldSummary } from '../papers/summaries/daySummaries.ts'
import { openGate } from '../records/app/gates.ts'
import { wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { unsentDays } from '../upload/log/logDays.ts'
import { downloadLog } from '../upload/log/logDownload.ts'
import { uploadELD } from '../upload/log/logUpload.ts'
import { noteAgreement, settleAgreement } from './agreement/userAgreement.ts'
import { takeDriverSettings } from './driverSettings.ts'

/** Takes the server's answer to a login, or to a start while signed in. Resolves when the driver has agreed to the terms of use. */
export async function welcome(reply: Reply): Promise<void> {
  await takeDriverSettings(reply)
  await storeEldSummary(reply)
  // Carriers search for these words.
  const version = `App Started for version, ${getAppVer()}, Timezone = ${getHomeTimeZone()}`
  await saveEldEdits(version, { type: APP_EVENT })

  // The phone's own note counts if the carrier has none: the driver may have agreed without a network.
  await noteAgreement(wholeOf(reply.AGREEMENT) || configNumber('AGREED_TO_TERMS'))
  await settleAgreement()
}

/** Sends the phone's log days before it fetches the server's, so that an older copy can't come back. */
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

/** If the phone lacks a part of the log, the driver waits until the server has `answered`, but not longer than `longestWait`. */
export async function beginWork(answered: Promise<void>, longestWait: number): Promise<void> {
  const isWhole = (await checkDayTotals()).daysAreFull && !isLogInDoubt(getPeopleID())
  try {
    if (!isWhole) await Promise.race([answered, wait(longestWait)])
  } finally {
    openGate('deferredLogin')
  }
}
