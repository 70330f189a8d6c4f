import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_LOGOUT } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { bgGeoStop } from '../../location/tracker.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { commonFields, exchange, type Reply } from '../../server/request.ts'
import { formOf } from '../../server/requestForms.ts'
import { closeApp } from '../nextRun/closeApp.ts'
import { storeLoginCredentials } from '../partner/storeLoginCredentials.ts'
import { clearAllUserData } from './clearAllUserData.ts'

/**
 * Signs the driver out and ends the app. If the app is killed meanwhile, he is either signed in or signed out, nothing between.
 * False if the phone can't store the sign-out: then he is still signed in, and the carrier hears of no sign-out.
 */
export async function shutItDown(): Promise<boolean> {
  await storeJobState()
  const report = await logoutReport()
  if (!(await clearAllUserData())) return false
  // The position service runs without the app: it must stop, or it would go on posting in the driver's name.
  await Promise.all([reportLogout(report), bgGeoStop(), storeLoginCredentials('')])
  await closeApp()
  return true
}

/** Taken before the sign-out, as it names the driver, whom the phone has forgotten by the time it is sent. */
const logoutReport = async (): Promise<Reply> => ({
  ...(await commonFields(formOf(SET_LOGOUT).common)),
  LAT: lastPosition.lat,
  LON: lastPosition.lon,
  DEVICE_DETAILS: JSON.stringify(await deviceDetails()),
})

/** Sent once. If it is lost, the carrier asks the driver at his next login whether he moves over from this phone. */
async function reportLogout(report: Reply): Promise<void> {
  const reply = await exchange(SET_LOGOUT, report)
  if (!reply.ok) deviceLog('CATCH: FAILED TO REPORT LOGOUT.')
}
