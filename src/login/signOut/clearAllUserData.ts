import { clearSignIn, setLoginStatus } from '../../config/signIn.ts'
import { NOT_CHOSEN } from '../../records/app/timezoneList.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { waiveUnsent } from './unsent.ts'

/**
 * What the driver leaves on the phone is his when he comes back: his log, his duty, and all that the carrier hasn't
 * taken. So `PERSON_ID` stays, as do the settings that guard the log. False when the phone didn't take it: then nothing has
 * changed.
 */
export async function clearAllUserData(): Promise<boolean> {
  const statements = [
    // The job clock's rows go nowhere.
    { sql: 'DELETE FROM clocklog' },
    { sql: 'DELETE FROM ecu' },
    ...waiveUnsent(),
  ]
  const isStored = await clearSignIn(statements, {
    SPECIAL_MOVE_TYPE: NO_MOVE,
    TAKING_BREAK: 0,
    USER_EMAIL: '',
    SEND_EMAIL_LIST: '',
    PELLOW_DRIVER_MAP: '',
    DOT_INSPECT_UNLOCK_CODE: '',
    HOME_TIMEZONE: NOT_CHOSEN,
    AZ_TIME_ZONE: 0,
  })
  if (isStored) setLoginStatus(false)
  return isStored
}
