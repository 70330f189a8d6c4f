import { setCompanyID, setPeopleID, setUserID, setUserKey } from '../../src/config/signIn.ts'
import { loadSettings } from '../../src/config/store/loadSettings.ts'
import { build, buildOf, type EditionFlags } from '../../src/core/build.ts'
import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import { cancelAll } from '../../src/core/time/timers.ts'
import { emptyPhone } from '../phone/emptyPhone.ts'
import type { Carrier } from './carrier.ts'
import { COMPANY, type Driver } from './company.ts'

/**
 * For tests: a new phone with a database and this edition of the app, whose requests reach the carrier. Nobody is signed in; no notice is
 * open.
 */
export async function driverPhone(carrier: Carrier, edition: Partial<EditionFlags> = {}) {
  cancelAll()
  const phone = await emptyPhone(-1)
  // Before `loadSettings`: each edition begins with other settings.
  Object.assign(build, buildOf(edition))
  phone.http.server = (url, body) => carrier.answer(url, body)
  await phone.files.write('storage/locationpermission.dat', 'Allowed')
  await loadSettings()
  return phone
}

/** Leaves the phone as a login does. Its log days begin by the driver's home terminal. */
export function signIn({ id, key, zone }: Driver): void {
  setUserID(String(id))
  setUserKey(key)
  setPeopleID(id)
  setCompanyID(COMPANY.CompanyID)
  setHomeTimeZone(zone.standardOffset, zone.noDst)
}
