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
 * The driver leaves the phone, and the app begins anew without him. Killed anywhere in it, he is still signed in or gone.
 * False when the phone can't store that he has left: then he hasn't, and nobody hears that he has.
 */
export async function shutItDown(): Promise<boolean> {
  await storeJobState()
  const report = await logoutReport()
  if (!(await clearAllUserData())) return false
  // The position service would go on posting in his name.
  await Promise.all([reportLogout(report), bgGeoStop(), storeLoginCredentials('')])
  await closeApp()
  return true
}

/** In the name of whom the phone has forgotten when it goes. */
const logoutReport = async (): Promise<Reply> => ({
  ...(await commonFields(formOf(SET_LOGOUT).common)),
  LAT: lastPosition.lat,
  LON: lastPosition.lon,
  DEVICE_DETAILS: JSON.stringify(await deviceDetails()),
})

/** Told once: a carrier that doesn't hear it asks at the driver's next login. */
async function reportLogout(report: Reply): Promise<void> {
  const told = await exchange(SET_LOGOUT, report)
  if (!told.ok) deviceLog('CATCH: FAILED TO REPORT LOGOUT.')
}
