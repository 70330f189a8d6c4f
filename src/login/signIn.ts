import { appType } from '../config/facts/appType.ts'
import { codeOf, type UnreadDuty } from '../config/facts/dutySince.ts'
import { configNumber, type Settings, setConfigSettingsStr, storeSettingsWith } from '../config/settings.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { restoreState } from '../config/snapshot/restoreState.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { driversFirstSettings, dutyAfterAbsence } from '../config/store/settleSettings.ts'
import { popPage } from '../core/screen/pages/pageStack.ts'
import { modalDisplay } from '../core/screen/prompts/busy.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { LAST_SIGNATURE, OFFICIALS_SIGNATURE } from '../core/screen/tempFiles.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { text } from '../i18n/text.ts'
import { phone } from '../platform/phone.ts'
import { startingDuty } from '../recording/day/dutyAfterSignIn.ts'
import { type HomeTimeZone, NOT_CHOSEN, timezoneList } from '../records/app/timezoneList.ts'
import { NO_MOVE } from '../records/log/duty.ts'
import { isOn, textOf, wholeOf } from '../server/fields.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { type Reply, setApiTimeout } from '../server/request.ts'
import { downloadLog } from '../upload/log/logDownload.ts'
import { updatePendingUpload } from '../upload/uploadGauge.ts'
import { beginWork, welcome } from './beginWork.ts'
import { settleLastRun } from './kept/keptLog.ts'
import { dropSnapshot, exchangeWork } from './kept/lastDriver.ts'
import type { Kept } from './kept/lastRun.ts'
import { restorePositions } from './kept/restorePositions.ts'
import { sendWaitingDays } from './kept/sendWaitingDays.ts'
import { selectYourTimeZone, useSelectedTimeZone } from './zone/homeTimeZone.ts'

/** Without a `zone`, the driver is asked for his home terminal's time zone, unless the phone remembers it. */
type ZoneChoice = { remembersZone: boolean; zone?: HomeTimeZone }

/** Signs the driver in with the server's answer. Resolves when he can work, or is on the login page again. */
export async function signInWith(
  reply: Reply,
  { remembersZone, zone: known }: ZoneChoice,
): Promise<'signed in' | 'no zone' | 'not stored'> {
  const kept = await settleLastRun(reply)

  // The driver's key is stored after this question. If the app ends before, he signs in again.
  const remembered = remembersZone && kept.settings === 'stand' ? zoneOfLastLogin() : undefined
  const zone = known ?? remembered ?? (await selectYourTimeZone())
  if (!zone) return 'no zone'

  setApiTimeout(reply.API_TIMEOUT)
  if (!(await storeLogin(reply, kept))) return 'not stored'
  await useSelectedTimeZone(zone)
  await setConfigSettingsStr('REMEMBER_TIME_ZONE_ON_LOGIN', remembersZone ? zone.ID : 0)
  // Else the home page would say, until the next upload, that the carrier lacks two weeks of the log.
  await updatePendingUpload()
  await popPage()
  void loadMobileSettings({ force: true })
  await welcome(reply)
  modalDisplay(text('{0} Data Loading - 0% complete', appType()), MINUTE)
  showToast('Restoring Log Data.', 'long', 'center')
  await beginWork(restoreLog(), MINUTE)
  await fillEldGaps(todayMidnight(), { force: true })
  await storeJobState('forced')
  // A driver who has never agreed to the terms of use is new, and has no positions yet.
  if (isOn(reply.AGREEMENT)) void restorePositions()
  return 'signed in'
}

async function restoreLog(): Promise<void> {
  await sendWaitingDays('In Startup')
  await downloadLog()
}

const zoneOfLastLogin = () =>
  timezoneList.find(({ ID }) => ID === configNumber('REMEMBER_TIME_ZONE_ON_LOGIN'))

/** False if the phone can't store the sign-in. Then nobody is signed in, and the last driver's unsent work is untouched. */
async function storeLogin(reply: Reply, kept: Kept): Promise<boolean> {
  const person = wholeOf(reply.PeopleID)
  const isNext = kept.settings === 'begin anew'
  // Signatures of the last driver and of his safety official. The next driver must not sign with them.
  if (isNext) await Promise.all([LAST_SIGNATURE, OFFICIALS_SIGNATURE].map(phone.files.remove))
  await dropSnapshot(reply)

  const work = isNext ? await exchangeWork(person) : undefined
  if (isNext && !work) return false
  const login: Settings = {
    ...(work ? { ...driversFirstSettings(), AWAITS_OWN_SETTINGS: 1, ...work.settings } : {}),
    USERID: String(person),
    USER_KEY: textOf(reply.USERKEY),
    USER_KEY_OF: String(person),
    KEY_REVOKED: 0,
    PERSON_ID: person,
    COMPANY_ID: wholeOf(reply.CompanyID),
    DOT_INSPECT_UNLOCK_CODE: textOf(reply.DOTInspectionUnlockCode),
    AGREED_TO_TERMS: wholeOf(reply.AGREEMENT),
    HOME_TIMEZONE: NOT_CHOSEN,
    // An officer's view ends with a sign-in: whoever knows the password needs no unlock code.
    CURRENTLY_IN_INSPECT_MODE: 0,
    // The time since the sign-out doesn't count as work.
    ...(kept.duty === 'goes on' ? dutyAfterAbsence(configNumber) : dutyToldBy(reply, kept.duty)),
    LAST_TIME_IN_APP: Date.now(),
  }
  const stored = await storeSettingsWith(work?.statements ?? [], login)
  if (!stored.ok) return false
  restoreState(login)
  await loadMemorySnapShot()
  return true
}

/** The duty that the carrier has last heard of, until the driver's log has come. */
const dutyToldBy = ({ CurrentActivity }: Reply, unread: UnreadDuty): Settings => ({
  CURRENT_DUTY: startingDuty(wholeOf(CurrentActivity)),
  CURRENT_DUTY_SINCE: codeOf(unread),
  CURRENT_DUTY_COUNTS_AS: -1,
  CHOSEN_DUTY: startingDuty(wholeOf(CurrentActivity)),
  SPECIAL_MOVE_TYPE: NO_MOVE,
  TAKING_BREAK: 0,
})
