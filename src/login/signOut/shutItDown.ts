import { configNumber } from '../../config/settings.ts'
import { clearSignIn, getLastLAT, getLastLON, setLoginStatus } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SET_LOGOUT } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { bgGeoStop } from '../../location/tracker.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { exchange, type Reply } from '../../server/request.ts'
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
  await reportLogout(report)
  // It would go on posting in his name.
  await Promise.all([bgGeoStop(), storeLoginCredentials('')])
  setLoginStatus(false)
  await clearSignIn()
  await closeApp()
  return true
}

const logoutReport = async (): Promise<Reply> => ({
  LAT: getLastLAT(),
  LON: getLastLON(),
  DEVICE_DETAILS: JSON.stringify(await deviceDetails()),
  // Of his home terminal, which the settings have forgotten by then.
  DST_NOT_USED: configNumber('AZ_TIME_ZONE'),
})

/** Told once: a carrier that doesn't hear it asks at the driver's next login. */
async function reportLogout(report: Reply): Promise<void> {
  const told = await exchange(SET_LOGOUT, report)
  if (!told.ok) deviceLog('CATCH: FAILED TO REPORT LOGOUT.')
}
