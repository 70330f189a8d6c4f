// What a login does with the log that the phone still holds of the driver.
import { db } from '../../config/db.ts'
import {
  configNumber,
  configText,
  type Settings,
  setConfigSettingsStr,
  storeSettings,
} from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { LONGEST_ABSENCE } from '../../config/store/settleSettings.ts'
import { addToString, isInList } from '../../core/lists.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import type { DayChange } from '../../elog/changeDay.ts'
import { dropLog, dropStaleDays } from '../../elog/wholeDays.ts'
import { phone } from '../../platform/phone.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { type Duty, type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { numberOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { doubtLogs } from '../../upload/log/joinedLog.ts'
import { dropOldRoutes } from './lastDriver.ts'

/**
 * Before a login is sent. Once the server has accepted one, it takes this phone for the driver's, and tells no later
 * login that he has worked elsewhere: after one that didn't finish, any log that is kept here may be out of date.
 * False when the phone can't keep that in mind.
 */
export async function noteLoginBegun(): Promise<boolean> {
  if (configNumber('LOGIN_UNFINISHED') === 1) {
    const kept = await db.read<Pick<ElogRow, 'peopleid'>>(
      'SELECT DISTINCT peopleid FROM elog WHERE peopleid > 0',
    )
    await doubtLogs(kept.map(({ peopleid }) => peopleid))
  }
  return setConfigSettingsStr('LOGIN_UNFINISHED', 1)
}

/** The server has let nobody in, or the phone has acted on what it said. */
export const noteLoginEnded = () => setConfigSettingsStr('LOGIN_UNFINISHED', 0)

/** If he has worked elsewhere, what the phone knows of his days would go to the server over the newer ones. */
export async function settleKeptLog(reply: Reply): Promise<void> {
  await rememberDeviceId()
  if (!isSameDevice(reply)) await dropOldRoutes(wholeOf(reply.PeopleID))
  if (isOutOfDate(reply)) {
    await dropLogOf(wholeOf(reply.PeopleID), isCleared(reply) ? dropLog : dropStaleDays)
    if (isLastDriver(reply)) await storeSettings(beginsWith(wholeOf(reply.CurrentActivity)))
  }
  await noteLoginEnded()
}

const isCleared = (reply: Reply) => numberOf(reply.CLEAR_ELD_ON_LOGIN) === 1
const isOutOfDate = (reply: Reply) => isCleared(reply) || !isSameDevice(reply)

/** What stays of it, or is begun anew, goes up only with the server's copy. */
async function dropLogOf(person: number, drop: () => Promise<DayChange>): Promise<void> {
  const kept = await db.tryRead('SELECT 1 FROM elog WHERE peopleid = ? LIMIT 1', [person])
  if (kept.ok && kept.value.length === 0) return
  await doubtLogs([person])
  // The last backup is then all that is left of what the server never got: the next one is written beside it.
  await storeSettings({ LOG_BACKUPS_TODAY: '' })
  setPeopleID(person)
  await drop()
  setPeopleID(-1)
}

export const isLastDriver = ({ PeopleID }: Reply) => wholeOf(PeopleID) === configNumber('PERSON_ID')

const LAST_DUTY = `SELECT status, endtime, uploaded FROM elog WHERE peopleid = ? AND status BETWEEN 0 AND 3
  ORDER BY starttime DESC LIMIT 1`

/** Of a driver who takes the phone over from another one. The server may not have heard his latest. */
export async function dutyOfNextDriver(reply: Reply): Promise<Settings> {
  const told = wholeOf(reply.CurrentActivity)
  if (isOutOfDate(reply)) return beginsWith(told)
  const person = wholeOf(reply.PeopleID)
  const [last] = await db.read<Pick<ElogRow, 'status' | 'endtime' | 'uploaded'>>(LAST_DUTY, [person])
  if (!last) return beginsWith(told)
  const wasAbsent = last.status > SLEEPER && Date.now() - last.endtime > LONGEST_ABSENCE
  if (wasAbsent) return { ...beginsWith(OFF_DUTY), CURRENT_DUTY_SINCE: last.endtime }
  return beginsWith(last.uploaded === 0 ? last.status : told)
}

/** Nobody starts in driving. */
export const beginsWith = (status: number): Settings => ({
  CURRENT_DUTY: ([SLEEPER, ON_DUTY] satisfies Duty[]).find((duty) => duty === status) ?? OFF_DUTY,
  // Nobody knows what he did between the end of his log and now.
  CURRENT_DUTY_SINCE: roundLastMin(Date.now()),
  SPECIAL_MOVE_TYPE: NO_MOVE,
  TAKING_BREAK: 0,
  WAITING_DUTY_CHANGES: '',
})

/** A browser can lose its id and keep the log, which must not go as another device's. */
async function rememberDeviceId(): Promise<void> {
  const { uniqueId } = await phone.device.details()
  await setConfigSettingsStr('OWN_DEVICE_IDS', addToString(configText('OWN_DEVICE_IDS'), uniqueId))
}

function isSameDevice({ LoginDeviceDetails }: Reply): boolean {
  try {
    const { uuid } = JSON.parse(textOf(LoginDeviceDetails))
    return isInList(configText('OWN_DEVICE_IDS'), uuid)
  } catch {
    return false
  }
}
