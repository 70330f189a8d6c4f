import { storeSettings } from '../../config/settings.ts'
import { clearSignIn, setLoginStatus } from '../../config/signIn.ts'
import { NOT_CHOSEN } from '../../records/app/timezoneList.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { waiveUnsent } from './unsent.ts'

/**
 * Ends the sign-in. The driver's log, his duty and all unsent records stay for his return, as do `PERSON_ID` and the settings
 * that protect the log. False if the phone couldn't store it: then he is still signed in.
 */
export async function clearAllUserData(): Promise<boolean> {
  const statements = [
    // Rows of the job clock are never sent.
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
    HOME_TIMEZONE: NOT_CHOSEN,
    AZ_TIME_ZONE: 0,
  })
  if (!isStored) return false
  setLoginStatus(false)
  // Secrets lie in another store. If that one is full, the driver leaves all the same: the next one's sign-in brings a code of his own.
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '' })
  return true
}
