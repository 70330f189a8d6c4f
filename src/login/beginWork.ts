import { setConfigSettingsStr } from '../config/settings.ts'
import { getAppVer } from '../config/version.ts'
import { getCurrTimeZone, todayMidnight } from '../core/clock.ts'
import { pushPage } from '../core/screen/pageStack.ts'
import { APP_EVENT, saveEldEdits } from '../elog/eldEvents.ts'
import { checkExceed100Nautical } from '../hos/ruleSets.ts'
import { appState } from '../records/appState.ts'
import { storeEldSummary } from '../server/daySummaries.ts'
import { wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { checkDayTotals, getELogData } from '../upload/logDownload.ts'
import { uploadELD } from '../upload/logUpload.ts'
import { takeDriverSettings } from './driverSettings.ts'

/** The server has said who drives, at a login or at a later start. Resolves when his log is up to date. */
export async function beginWork(reply: Reply): Promise<void> {
  await takeDriverSettings(reply)
  await storeEldSummary(reply)
  const version = `App Started for version, ${getAppVer()}, Timezone = ${getCurrTimeZone()}`
  await saveEldEdits(version, { type: APP_EVENT })

  appState.agreedToTerms = wholeOf(reply.AGREEMENT)
  if (appState.agreedToTerms === 0) await pushPage('useragreement')
  // What the phone has goes first, so that the server's copy can't be older.
  await uploadELD('In Startup')
  await completeLog()
  const isOutside = await checkExceed100Nautical(todayMidnight())
  await setConfigSettingsStr('OUTSIDE_100_NAUTICAL_TIME', isOutside ? todayMidnight() : 0)
}

export async function completeLog(): Promise<void> {
  if (!(await checkDayTotals()).daysAreFull) await getELogData()
}
