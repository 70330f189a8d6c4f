import { loadMemorySnapShot } from '../config/loadMemorySnapShot.ts'
import { restoreState } from '../config/restoreState.ts'
import { configNumber, type Settings, setConfigSettingsStr, storeSettings } from '../config/settings.ts'
import { todayMidnight } from '../core/clock.ts'
import { popPage } from '../core/screen/pageStack.ts'
import { MINUTE } from '../core/units.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { dropLog } from '../elog/wholeDays.ts'
import { phone } from '../platform/phone.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/elogRow.ts'
import { NOT_CHOSEN, timezoneList } from '../records/timezoneList.ts'
import { isOn, numberOf, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { beginWork, bringLogUpToDate, welcome } from './beginWork.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './homeTimeZone.ts'
import { dropSnapshot, dropWorkOfLastDriver } from './lastDriver.ts'
import { restorePositions } from './restorePositions.ts'

/** Signs the driver in with the server's answer. Resolves when he can work, or has gone back to the login page. */
export async function signInWith(reply: Reply, { remembersZone }: { remembersZone: boolean }): Promise<void> {
  // Nothing is stored before he has chosen: an app that ends meanwhile asks him to sign in again.
  const zone = (remembersZone && zoneOfLastLogin()) || (await selectYourTimeZone())
  if (!zone) return

  setApiTimeout(reply.API_TIMEOUT)
  await storeLogin(reply)
  await useSelectedTimeZone(zone)
  await setConfigSettingsStr('REMEMBER_TIME_ZONE_ON_LOGIN', remembersZone ? zone.ID : 0)
  await popPage()
  void loadMobileSettings({ force: true })
  await welcome(reply)
  await beginWork(bringLogUpToDate(), MINUTE)
  await fillEldGaps(todayMidnight(), { force: true })
  if (isOn(reply.AGREEMENT)) void restorePositions()
}

const zoneOfLastLogin = () =>
  timezoneList.find(({ ID }) => ID === configNumber('REMEMBER_TIME_ZONE_ON_LOGIN'))

async function storeLogin(reply: Reply): Promise<void> {
  const person = wholeOf(reply.PeopleID)
  const isLastDriver = person === configNumber('PERSON_ID')
  const holdsHisLog = numberOf(reply.CLEAR_ELD_ON_LOGIN) !== 1 && (await isSameDevice(reply))
  if (!isLastDriver) await dropWorkOfLastDriver()
  await dropSnapshot(person)

  const login: Settings = {
    USERID: String(person),
    USER_KEY: textOf(reply.USERKEY),
    PERSON_ID: person,
    COMPANY_ID: wholeOf(reply.CompanyID),
    DOT_INSPECT_UNLOCK_CODE: textOf(reply.DOTInspectionUnlockCode),
    HOME_TIMEZONE: NOT_CHOSEN,
  }
  // Of a driver who only had to sign in again, the server may not have heard the latest.
  if (!isLastDriver || !holdsHisLog) login.CURRENT_DUTY = dutyOf(reply)
  await storeSettings(login)
  restoreState(login)
  if (!holdsHisLog) await dropLog()
  await loadMemorySnapShot()
}

async function isSameDevice({ LoginDeviceDetails }: Reply): Promise<boolean> {
  try {
    const { uuid } = JSON.parse(textOf(LoginDeviceDetails))
    return uuid === (await phone.device.details()).uniqueId
  } catch {
    return false
  }
}

/** Nobody starts in driving. */
const dutyOf = ({ CurrentActivity }: Reply): Duty =>
  ([SLEEPER, ON_DUTY] as const).find((duty) => duty === wholeOf(CurrentActivity)) ?? OFF_DUTY
