import { loadMemorySnapShot } from '../config/loadMemorySnapShot.ts'
import { configNumber, configText, setConfigSettingsStr, storeSettings } from '../config/settings.ts'
import { setLoginStatus, setUserID, setUserKey } from '../config/signIn.ts'
import { snapshotFile } from '../config/storeJobState.ts'
import { getAppVer } from '../config/version.ts'
import { getCurrTimeZone, todayMidnight } from '../core/clock.ts'
import { popPage, pushPage } from '../core/screen/pageStack.ts'
import { wholeNumber } from '../core/values.ts'
import { APP_EVENT, saveEldEdits } from '../elog/eldEvents.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { dropLog } from '../elog/wholeDays.ts'
import { phone } from '../platform/phone.ts'
import { appState } from '../records/appState.ts'
import { DRIVING, OFF_DUTY } from '../records/elogRow.ts'
import { openGate } from '../records/gates.ts'
import { timezoneList } from '../records/timezoneList.ts'
import { getActiveJobs } from '../server/companyLists.ts'
import { numberOf, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { getELogData } from '../upload/logDownload.ts'
import { rememberEmail, takeDriverSettings } from './driverSettings.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './homeTimeZone.ts'

/** Signs the driver in with the server's answer, from the stored key to his log on the screen. */
export async function signInWith(reply: Reply, { remembersZone }: { remembersZone: boolean }): Promise<void> {
  await storeLogin(reply)
  await settleHomeZone(remembersZone)
  await beginWork(reply)
}

async function storeLogin(reply: Reply): Promise<void> {
  // Older than this login: the server's answers say more.
  await phone.files.remove(snapshotFile(wholeOf(reply.PeopleID)))
  setApiTimeout(reply.API_TIMEOUT)
  void getApiServer()
  await rememberEmail(configText('USER_EMAIL'))

  await takeDriverSettings(reply)
  const peopleID = textOf(reply.PeopleID)
  const activity = wholeOf(reply.CurrentActivity)
  setUserID(peopleID)
  setUserKey(textOf(reply.USERKEY))
  await storeSettings({
    USERID: peopleID,
    USER_KEY: textOf(reply.USERKEY),
    CURRENT_DUTY: activity === DRIVING ? OFF_DUTY : activity,
    DOT_INSPECT_UNLOCK_CODE: textOf(reply.DOTInspectionUnlockCode),
  })
  if (numberOf(reply.CLEAR_ELD_ON_LOGIN) === 1 || !(await isSameDevice(reply))) await dropLog()
}

async function isSameDevice({ LoginDeviceDetails }: Reply): Promise<boolean> {
  try {
    const { uuid } = JSON.parse(textOf(LoginDeviceDetails))
    return uuid === (await phone.device.details()).uniqueId
  } catch {
    return false
  }
}

/** Unless he wants it remembered, the driver chooses his home terminal at each login. */
async function settleHomeZone(isRemembered: boolean): Promise<void> {
  const ofLastLogin = isRemembered ? configNumber('REMEMBER_TIME_ZONE_ON_LOGIN') : 0
  const zone = timezoneList.find(({ ID }) => ID === ofLastLogin) ?? (await selectYourTimeZone())
  await setConfigSettingsStr('REMEMBER_TIME_ZONE_ON_LOGIN', isRemembered ? zone.ID : 0)
  await useSelectedTimeZone(zone)
}

async function beginWork(reply: Reply): Promise<void> {
  const version = `App Started for version, ${getAppVer()}, Timezone = ${getCurrTimeZone()}`
  await saveEldEdits(version, { type: APP_EVENT })
  setLoginStatus(true)
  void bringLog()
  void getActiveJobs({ force: true })
  await popPage()

  appState.agreedToTerms = wholeNumber(reply.AGREEMENT) ?? 0
  if (appState.agreedToTerms) openGate('deferredAgreement')
  else await pushPage('useragreement')
}

/** The log of the last two weeks, then what else the server knows of the driver. */
async function bringLog(): Promise<void> {
  await getELogData()
  openGate('deferredLogin')
  await fillEldGaps(todayMidnight(), { force: true })
  await loadMemorySnapShot()
  await loadMobileSettings({ force: true })
}
