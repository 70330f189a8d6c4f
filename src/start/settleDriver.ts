/*
 * Asks the server for the settings of the signed-in driver and takes one of three ways from its
 * reply: the login page, an online start or an offline one. Both starts meet in `goOn`, which
 * marks the driver as signed in and opens the gates that other work waits for. Online, the reply
 * is taken in before these gates open, and the log is sent and checked last. Offline, nothing is
 * awaited before they open.
 */
import { checkResponseConnectionStatus, setConnectionStatus } from '../config/serverContact.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import { getUserID, getUserKey, setLoginStatus } from '../config/signIn.ts'
import { getAppVer } from '../config/version.ts'
import { getCurrTimeZone, todayMidnight } from '../core/clock.ts'
import { GET_USER_SETTINGS } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { pushPage } from '../core/screen/pageStack.ts'
import { after } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { wholeNumber } from '../core/values.ts'
import { APP_EVENT, saveEldEdits } from '../elog/eldEvents.ts'
import { checkExceed100Nautical } from '../hos/ruleSets.ts'
import { restartBgGeo, startBackgroundLocating } from '../location/tracker.ts'
import { rememberEmail, takeDriverSettings } from '../login/driverSettings.ts'
import { deviceDetails } from '../login/login.ts'
import { appState } from '../records/appState.ts'
import { duty } from '../records/duty.ts'
import { openGate } from '../records/gates.ts'
import { storeEldSummary } from '../server/daySummaries.ts'
import { type Reply, request } from '../server/request.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { checkDayTotals, getELogData } from '../upload/logDownload.ts'
import { uploadELD } from '../upload/logUpload.ts'

/**
 * Whoever was signed in goes on working. Only a server that rejects his key sends him to the login page: one that can't be
 * reached, or says nothing sensible, leaves him to work offline.
 */
export async function settleDriver(): Promise<void> {
  if (getUserID() === '') return pushPage('login')
  const details = JSON.stringify(await deviceDetails())
  const reply = await request(GET_USER_SETTINGS, { MOBILE_DETAILS: details })
  if (reply.ok) return startOnline(reply.value)
  // Without a key he can't go on offline either, so any failure then leads to the login page.
  if (reply.why === 'key rejected' || getUserKey() === '') return pushPage('login')
  deviceLog(`cannot get to api ${reply.why}`)
  startOffline()
}

async function startOnline(reply: Reply): Promise<void> {
  checkResponseConnectionStatus(reply)
  await takeDriverSettings(reply)
  await rememberEmail(configText('USER_EMAIL'))
  await storeEldSummary(reply)
  const note = `App Started for version, ${getAppVer()}, Timezone = ${getCurrTimeZone()}`
  void saveEldEdits(note, { type: APP_EVENT })
  // The login gate opens before the terms are looked at; only 'deferredAgreement' depends on them.
  goOn()

  // Where `wholeNumber` yields nothing, the 0 counts as not agreed.
  appState.agreedToTerms = wholeNumber(reply.AGREEMENT) ?? 0
  if (appState.agreedToTerms) openGate('deferredAgreement')
  else await pushPage('useragreement')
  await bringLogUpToDate()
}

function startOffline(): void {
  setConnectionStatus(false)
  void getApiServer()
  // There is no reply to tell whether he has agreed, so this gate opens without asking.
  openGate('deferredAgreement')
  goOn()
  void getELogData()
}

function goOn(): void {
  setLoginStatus(true)
  openGate('deferredTimezonePopover')
  openGate('deferredLogin')
  // `dayClockedIn` is read when the timer fires, so a clock-in within these five seconds still
  // starts the locating.
  after('position service after the start', 5 * SECOND, () => {
    void restartBgGeo()
    if (duty.dayClockedIn) startBackgroundLocating('App Startup')
  })
}

/** What the phone has goes first, so that the server's copy can't be older. */
async function bringLogUpToDate(): Promise<void> {
  await uploadELD('In Startup')
  const { daysAreFull } = await checkDayTotals()
  if (!daysAreFull) await getELogData()
  const isOutside = await checkExceed100Nautical(todayMidnight())
  // Stored as the midnight of the day it holds for, not as a plain yes; 0 stands for no.
  await setConfigSettingsStr('OUTSIDE_100_NAUTICAL_TIME', isOutside ? todayMidnight() : 0)
}
