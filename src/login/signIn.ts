import { appType } from '../config/facts/appType.ts'
import {
  configNumber,
  type Settings,
  setConfigSettingsStr,
  storeSettings,
  storeSettingsWith,
} from '../config/settings.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { restoreState } from '../config/snapshot/restoreState.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { driversFirstSettings, dutyAfterAbsence } from '../config/store/settleSettings.ts'
import { popPage } from '../core/screen/pages/pageStack.ts'
import { modalDisplay } from '../core/screen/prompts/busy.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { LAST_SIGNATURE } from '../core/screen/tempFiles.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { phone } from '../platform/phone.ts'
import { NOT_CHOSEN, timezoneList } from '../records/app/timezoneList.ts'
import { isOn, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { getELogData } from '../upload/log/logDownload.ts'
import { updatePendingUpload } from '../upload/uploadGauge.ts'
import { beginWork, welcome } from './beginWork.ts'
import { dutyOfNextDriver, isLastDriver, settleKeptLog } from './kept/keptLog.ts'
import { dropSnapshot, exchangeWork } from './kept/lastDriver.ts'
import { restorePositions } from './kept/restorePositions.ts'
import { sendWaitingDays } from './kept/sendWaitingDays.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './zone/homeTimeZone.ts'

/** Signs the driver in with the server's answer. Resolves when he can work, or is on the login page again. */
export async function signInWith(
  reply: Reply,
  { remembersZone }: { remembersZone: boolean },
): Promise<'signed in' | 'no zone' | 'not stored'> {
  await endAbsence()
  await settleKeptLog(reply)

  // His key is stored when he has chosen: an app that ends meanwhile asks him to sign in again.
  const zone = (remembersZone && zoneOfLastLogin()) || (await selectYourTimeZone())
  if (!zone) return 'no zone'
  // He may have left the question open for hours.
  await endAbsence()

  setApiTimeout(reply.API_TIMEOUT)
  if (!(await storeLogin(reply))) return 'not stored'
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
  return 'signed in'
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

/** False when the phone can't take it: then nobody is signed in, and the last driver's work is still his. */
async function storeLogin(reply: Reply): Promise<boolean> {
  const person = wholeOf(reply.PeopleID)
  const isLast = isLastDriver(reply)
  // An officer would take it for the next driver's.
  if (!isLast) await phone.files.remove(LAST_SIGNATURE)
  await dropSnapshot(reply)

  const work = isLast ? undefined : await exchangeWork(person)
  if (!isLast && !work) return false
  const login: Settings = {
    ...(work ? { ...driversFirstSettings(), AWAITS_OWN_SETTINGS: 1, ...work.settings } : {}),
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
    ...(isLast ? {} : await dutyOfNextDriver(reply)),
  }
  const stored = await storeSettingsWith(work?.statements ?? [], login)
  if (!stored.ok) return false
  restoreState(login)
  await loadMemorySnapShot()
  return true
}
