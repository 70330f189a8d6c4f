// What a login does with the log that the phone still holds of the driver.
import { db } from '../../config/db.ts'
import { configNumber, configText, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { addToString, isInList } from '../../core/lists.ts'
import { fromJson } from '../../core/values.ts'
import { doubtLogs, holdsLog, isLogInDoubt } from '../../elog/joinedLog.ts'
import { dropLog } from '../../elog/wholeDays.ts'
import { expectOwnChanges } from '../../papers/changedByCarrier.ts'
import { letWordsGrowOld } from '../../papers/words.ts'
import { phone } from '../../platform/phone.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { isOn, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { type Kept, keptOf, type LastRun } from './lastRun.ts'
import { reviseWaitingRoutes } from './waitingRoutes.ts'

/** Value of `LOGIN_UNFINISHED` during a login that follows an unfinished one. */
const AGAIN = 2

/**
 * Call before each login. The server tells only the first login here that the driver has worked on another phone. If the app
 * is killed during that login, the next one doesn't hear of it: so after an unfinished login, every log on this phone counts
 * as possibly outdated. False if the phone can't store that a login has begun.
 */
export async function noteLoginBegun(): Promise<boolean> {
  const isUnfinished = configNumber('LOGIN_UNFINISHED') > 0
  if (isUnfinished) {
    const kept = await db.read<Pick<ElogRow, 'peopleid'>>(
      'SELECT DISTINCT peopleid FROM elog WHERE peopleid > 0',
    )
    await doubtLogs(kept.map(({ peopleid }) => peopleid))
  }
  return setConfigSettingsStr('LOGIN_UNFINISHED', isUnfinished ? AGAIN : 1)
}

/** The server has refused the login, or all that it said of the driver's other phone is stored. */
export const noteLoginEnded = () => setConfigSettingsStr('LOGIN_UNFINISHED', 0)

/** Decides what of the last run still counts. Call before any question to the driver: only this answer tells of his other phone. */
export async function settleLastRun(reply: Reply): Promise<Kept> {
  await rememberDeviceId()
  const person = wholeOf(reply.PeopleID)
  const kept = keptOf({
    wasHis: person === configNumber('PERSON_ID'),
    lastPhone: lastPhoneOf(reply),
    isLogInDoubt: isLogInDoubt(person) || !(await holdsLog(person)),
    isLogRecalled: isOn(reply.CLEAR_ELD_ON_LOGIN),
  })
  if (kept.route !== 'stands') {
    await letWordsGrowOld(person)
    await reviseWaitingRoutes(person, kept.route)
    await expectOwnChanges()
  }
  if (kept.log !== 'stands') await doubtLogs([person])
  if (kept.log === 'is dropped') await dropLogOf(person)
  await noteLoginEnded()
  return kept
}

async function dropLogOf(person: number): Promise<void> {
  // The last backup may hold rows that the server never got. Without this list, the next backup takes a new file.
  await storeSettings({ LOG_BACKUPS_TODAY: '' })
  // `dropLog` deletes the log of the signed-in driver, and nobody is signed in yet.
  setPeopleID(person)
  await dropLog()
  setPeopleID(-1)
}

/** A browser may give itself a new id and still hold the log. With all of its ids in a list, the phone recognizes itself. */
async function rememberDeviceId(): Promise<void> {
  const { uniqueId } = await phone.device.details()
  await setConfigSettingsStr('OWN_DEVICE_IDS', addToString(configText('OWN_DEVICE_IDS'), uniqueId))
}

function lastPhoneOf({ LoginDeviceDetails }: Reply): LastRun['lastPhone'] {
  if (!LoginDeviceDetails) return 'none'
  const { uuid } = objectOf(fromJson(textOf(LoginDeviceDetails)))
  if (!isInList(configText('OWN_DEVICE_IDS'), textOf(uuid))) return 'another one'
  return configNumber('LOGIN_UNFINISHED') === AGAIN ? 'unknown' : 'this one'
}
