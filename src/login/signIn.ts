import { appType } from '../config/facts/appType.ts'
import {
  configNumber,
  configText,
  type Settings,
  setConfigSettingsStr,
  storeSettings,
} from '../config/settings.ts'
import { setPeopleID } from '../config/signIn.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { restoreState } from '../config/snapshot/restoreState.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { driversFirstSettings } from '../config/store/settleSettings.ts'
import { roundLastMin, todayMidnight } from '../core/clock.ts'
import { addToString, isInList } from '../core/lists.ts'
import { modalDisplay } from '../core/screen/busy.ts'
import { showToast } from '../core/screen/messages.ts'
import { popPage } from '../core/screen/pageStack.ts'
import { MINUTE } from '../core/units.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { dropLog } from '../elog/wholeDays.ts'
import { phone } from '../platform/phone.ts'
import { NOT_CHOSEN, timezoneList } from '../records/app/timezoneList.ts'
import { NO_MOVE } from '../records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { isOn, numberOf, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { getELogData } from '../upload/log/logDownload.ts'
import { beginWork, welcome } from './beginWork.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './homeTimeZone.ts'
import { dropSnapshot, dropWorkOfLastDriver } from './lastDriver.ts'
import { restorePositions } from './restorePositions.ts'
import { sendWaitingDays } from './sendWaitingDays.ts'

/** Signs the driver in with the server's answer. Resolves when he can work, or has gone back to the login page. */
export async function signInWith(reply: Reply, { remembersZone }: { remembersZone: boolean }): Promise<void> {
  // First of all: from now on the server takes this for his device, and would tell no second login that it wasn't.
  const ownIds = await rememberDeviceId()
  if (!holdsHisLog(reply, ownIds)) await dropOldLog(reply)

  // His key is stored when he has chosen: an app that ends meanwhile asks him to sign in again.
  const zone = (remembersZone && zoneOfLastLogin()) || (await selectYourTimeZone())
  if (!zone) return

  setApiTimeout(reply.API_TIMEOUT)
  await storeLogin(reply)
  await useSelectedTimeZone(zone)
  await setConfigSettingsStr('REMEMBER_TIME_ZONE_ON_LOGIN', remembersZone ? zone.ID : 0)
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

async function restoreLog(): Promise<void> {
  await sendWaitingDays('In Startup')
  await getELogData()
}

const zoneOfLastLogin = () =>
  timezoneList.find(({ ID }) => ID === configNumber('REMEMBER_TIME_ZONE_ON_LOGIN'))

const isLastDriver = ({ PeopleID }: Reply) => wholeOf(PeopleID) === configNumber('PERSON_ID')

const holdsHisLog = (reply: Reply, ownIds: string) =>
  numberOf(reply.CLEAR_ELD_ON_LOGIN) !== 1 && isSameDevice(reply, ownIds)

/** A browser can lose its id and keep the log, which must not go as another device's. Answers with every id that it had. */
async function rememberDeviceId(): Promise<string> {
  const { uniqueId } = await phone.device.details()
  const ids = addToString(configText('OWN_DEVICE_IDS'), uniqueId)
  await setConfigSettingsStr('OWN_DEVICE_IDS', ids)
  return ids
}

/** What the phone knows of his days is out of date, and would go to the server over the newer ones. */
async function dropOldLog(reply: Reply): Promise<void> {
  setPeopleID(wholeOf(reply.PeopleID))
  await dropLog()
  setPeopleID(-1)
  if (isLastDriver(reply)) await storeSettings(dutyOnServer(reply))
}

async function storeLogin(reply: Reply): Promise<void> {
  const person = wholeOf(reply.PeopleID)
  if (!isLastDriver(reply)) await dropWorkOfLastDriver()
  await dropSnapshot(person)

  const login: Settings = {
    ...(isLastDriver(reply) ? {} : { ...driversFirstSettings(), AWAITS_OWN_SETTINGS: 1 }),
    USERID: String(person),
    USER_KEY: textOf(reply.USERKEY),
    PERSON_ID: person,
    COMPANY_ID: wholeOf(reply.CompanyID),
    DOT_INSPECT_UNLOCK_CODE: textOf(reply.DOTInspectionUnlockCode),
    AGREED_TO_TERMS: wholeOf(reply.AGREEMENT),
    HOME_TIMEZONE: NOT_CHOSEN,
    // Of a driver who only had to sign in again, the server may not have heard the latest.
    ...(isLastDriver(reply) ? {} : dutyOnServer(reply)),
  }
  await storeSettings(login)
  restoreState(login)
  await loadMemorySnapShot()
}

function isSameDevice({ LoginDeviceDetails }: Reply, ownIds: string): boolean {
  try {
    const { uuid } = JSON.parse(textOf(LoginDeviceDetails))
    return isInList(ownIds, uuid)
  } catch {
    return false
  }
}

const dutyOnServer = (reply: Reply): Settings => ({
  CURRENT_DUTY: dutyOf(reply),
  // Nobody knows what he did between the end of his log and now.
  CURRENT_DUTY_SINCE: roundLastMin(Date.now()),
  SPECIAL_MOVE_TYPE: NO_MOVE,
  TAKING_BREAK: 0,
})

/** Nobody starts in driving. */
const dutyOf = ({ CurrentActivity }: Reply): Duty =>
  ([SLEEPER, ON_DUTY] as const).find((duty) => duty === wholeOf(CurrentActivity)) ?? OFF_DUTY
