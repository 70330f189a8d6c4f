import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_LOGOUT } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { bgGeoStop } from '../../location/tracker.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { exchange } from '../../server/request.ts'
import { closeApp } from '../nextRun/closeApp.ts'
import { storeLoginCredentials } from '../partner/storeLoginCredentials.ts'
import { clearAllUserData } from './clearAllUserData.ts'

/** The driver leaves the phone, and the app begins anew without him. Killed anywhere in it, he is still signed in or gone. */
export async function shutItDown(): Promise<void> {
  await reportLogout()
  // It would go on posting in his name.
  await Promise.all([bgGeoStop(), storeLoginCredentials(''), storeJobState()])
  await clearAllUserData()
  await closeApp()
}

/** Told once: a carrier that doesn't hear it asks at the driver's next login. */
async function reportLogout(): Promise<void> {
  const DEVICE_DETAILS = JSON.stringify(await deviceDetails())
  const told = await exchange(SET_LOGOUT, { LAT: getLastLAT(), LON: getLastLON(), DEVICE_DETAILS })
  if (!told.ok) deviceLog('CATCH: FAILED TO REPORT LOGOUT.')
}
