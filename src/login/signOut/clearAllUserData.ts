import { db } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { clearSignIn, getPeopleID, setLoginStatus } from '../../config/signIn.ts'
import { NOT_CHOSEN } from '../../records/app/timezoneList.ts'
import { LAST_SERVER_ID } from '../../records/carrier/referenceLists.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { beginsWith } from '../kept/keptLog.ts'
import { IS_ANYBODYS, IS_OWN, NAMES_HIM } from './unsent.ts'

/** A stop at a location that the carrier doesn't know yet stays with that location. */
const IS_AT_KNOWN_LOCATION = `${IS_OWN} AND ifnull(jobid, 0) <= ${LAST_SERVER_ID}`

const EMPTIED = {
  clocklog: IS_ANYBODYS,
  signature: IS_OWN,
  routedetails: IS_ANYBODYS,
  unscheduledstop: IS_AT_KNOWN_LOCATION,
  picture: IS_OWN,
  assetlog: NAMES_HIM,
  jobratelog: IS_ANYBODYS,
  newassets: IS_OWN,
  ecu: IS_ANYBODYS,
  sendqueue: IS_ANYBODYS,
}

/**
 * What the driver leaves on the phone is his when he comes back: his log, and working days that the carrier hasn't taken.
 * So `PERSON_ID` stays, as do the settings that guard the log, and whatever waits for another driver.
 */
export async function clearAllUserData(): Promise<void> {
  const values = [getPeopleID()]
  const rows = Object.entries(EMPTIED).map(([table, isEmptied]) => ({
    sql: `DELETE FROM ${table} WHERE ${isEmptied}`,
    values,
  }))
  await db.transact(rows)
  await storeSettings({
    ...beginsWith(OFF_DUTY),
    USER_EMAIL: '',
    SEND_EMAIL_LIST: '',
    PELLOW_DRIVER_MAP: '',
    DOT_INSPECT_UNLOCK_CODE: '',
    HOME_TIMEZONE: NOT_CHOSEN,
    AZ_TIME_ZONE: 0,
  })
  setLoginStatus(false)
  await clearSignIn()
}
