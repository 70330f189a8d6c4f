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
import { leaveRoutes } from './lastDriver.ts'
import { type Kept, keptOf, type LastRun } from './lastRun.ts'

/** What `LOGIN_UNFINISHED` holds while a login follows one that didn't finish. */
const AGAIN = 2

/**
 * Before a login is sent. Once the server has accepted one, it takes this phone for the driver's, and tells no later
 * login that he has worked elsewhere: after one that didn't finish, any log that is kept here may be out of date.
 * False when the phone can't keep that in mind.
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

/** The server has let nobody in, or the phone has acted on what it said. */
export const noteLoginEnded = () => setConfigSettingsStr('LOGIN_UNFINISHED', 0)

/** Settled before he is asked anything: the carrier tells only this login that he has worked elsewhere. */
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
    await leaveRoutes(person, kept.route)
    await expectOwnChanges()
  }
  if (kept.log !== 'stands') await doubtLogs([person])
  if (kept.log === 'is dropped') await dropLogOf(person)
  await noteLoginEnded()
  return kept
}

async function dropLogOf(person: number): Promise<void> {
  // The last backup is then all that is left of what the server never got: the next one is written beside it.
  await storeSettings({ LOG_BACKUPS_TODAY: '' })
  setPeopleID(person)
  await dropLog()
  setPeopleID(-1)
}

/** A browser can lose its id and keep the log, which must not go as another device's. */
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
