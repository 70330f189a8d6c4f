import { phone } from '../../platform/phone.ts'
import { db } from '../db.ts'

/** The driver's work and his sign-in. The log, its events and the engine's history stay. */
const WORKING_TABLES = [
  'gpslog',
  'clocklog',
  'clockdaylog',
  'signature',
  'routedetails',
  'unscheduledstop',
  'picture',
  'assetlog',
  'jobratelog',
  'newassets',
  'sendqueue',
  'jobs',
  'settings',
  'ecu',
]
const DRIVERS_SECRETS = ['USER_KEY', 'DOT_INSPECT_UNLOCK_CODE']

/** When the server no longer takes this phone's credentials. The settings in memory last until the app starts again. */
export async function clearAllUserData(): Promise<void> {
  await Promise.all([
    ...WORKING_TABLES.map((table) => db.write(`DELETE FROM ${table}`)),
    ...DRIVERS_SECRETS.map((key) => phone.secrets.remove(key)),
  ])
}
