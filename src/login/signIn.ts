import { appType } from '../config/facts/appType.ts'
import { configNumber, type Settings, setConfigSettingsStr, storeSettings } from '../config/settings.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { restoreState } from '../config/snapshot/restoreState.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { driversFirstSettings, dutyAfterAbsence } from '../config/store/settleSettings.ts'
import { popPage } from '../core/screen/pages/pageStack.ts'
import { modalDisplay } from '../core/screen/prompts/busy.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { NOT_CHOSEN, timezoneList } from '../records/app/timezoneList.ts'
import { isOn, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { getELogData } from '../upload/log/logDownload.ts'
import { updatePendingUpload } from '../upload/uploadGauge.ts'
import { beginWork, welcome } from './beginWork.ts'
import { dutyOfNextDriver, isLastDriver, settleKeptLog } from './kept/keptLog.ts'
import { dropSnapshot, routeTimesOf, setLastWorkAside } from './kept/lastDriver.ts'
import { restorePositions } from './kept/restorePositions.ts'
import { sendWaitingDays } from './kept/sendWaitingDays.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './zone/homeTimeZone.ts'

/** Signs the driver in with the server's answer. Resolves when he can work, or has gone back to the login page. */
export async function signInWith(reply: Reply, { remembersZone }: { remembersZone: boolean }): Promise<void> {
  await endAbsence()
  await settleKeptLog(reply)

  // His key is stored when he has chosen: an app that ends meanwhile asks him to sign in again.
  const zone = (remembersZone && zoneOfLastLogin()) || (await selectYourTimeZone())
  if (!zone) return
  // He may have left the question open for hours.
  await endAbsence()

  setApiTimeout(reply.API_TIMEOUT)
  await storeLogin(reply)
  await useSelectedTimeZone(zone)
  await setConfigSettingsStr('REMEMBER_TIME_ZONE_ON_LOGIN', remembersZone ? zone.ID : 0)
  // The home page would miss two weeks at the carrier until the next upload.
  await updatePendingUpload()
  await popPage()
  void loadMobileSettings({ force: true })
  await welcome(reply)
  modalDisplay(`${appType()} Data Loading - 0% complete`, MINUTE)
  showToast('Restoring Log Data.', 'long', 'center')
  await beginWork(restoreLog(), MINUTE)
  await fillEldGaps(todayMidnight(), { force: true })
  await storeJobState('forced')
  if (isOn(reply.AGREEMENT)) void restorePositions()
}

/** Time on the login page is no work. */
function endAbsence(): Promise<boolean> {
  const keys = ['CURRENT_DUTY', 'SPECIAL_MOVE_TYPE', 'LAST_TIME_IN_APP'] as const
  const left = Object.fromEntries(keys.map((key) => [key, configNumber(key)]))
  return storeSettings({ ...dutyAfterAbsence(left, Date.now()), LAST_TIME_IN_APP: Date.now() })
}

async function restoreLog(): Promise<void> {
  await sendWaitingDays('In Startup')
  await getELogData()
}

const zoneOfLastLogin = () =>
  timezoneList.find(({ ID }) => ID === configNumber('REMEMBER_TIME_ZONE_ON_LOGIN'))

async function storeLogin(reply: Reply): Promise<void> {
  const person = wholeOf(reply.PeopleID)
  if (!isLastDriver(reply)) await setLastWorkAside()
  await dropSnapshot(reply)

  const login: Settings = {
    ...(isLastDriver(reply)
      ? {}
      : { ...driversFirstSettings(), AWAITS_OWN_SETTINGS: 1, ...routeTimesOf(person) }),
    USERID: String(person),
    USER_KEY: textOf(reply.USERKEY),
    PERSON_ID: person,
    COMPANY_ID: wholeOf(reply.CompanyID),
    DOT_INSPECT_UNLOCK_CODE: textOf(reply.DOTInspectionUnlockCode),
    AGREED_TO_TERMS: wholeOf(reply.AGREEMENT),
    HOME_TIMEZONE: NOT_CHOSEN,
    // Who has his password needs no unlock code; and another driver was never inspected.
    CURRENTLY_IN_INSPECT_MODE: 0,
    // Of a driver who only had to sign in again, the server may not have heard the latest.
    ...(isLastDriver(reply) ? {} : await dutyOfNextDriver(reply)),
  }
  await storeSettings(login)
  restoreState(login)
  await loadMemorySnapShot()
}
