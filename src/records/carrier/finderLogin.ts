// The administrator who pairs trucks while no driver is signed in. Written by login/ only.
import { record } from '../../core/record.ts'

export const finderLogin = record(() => ({
  peopleID: 0,
  userKey: '',
  companyID: 0,
  /** Written to each tablet that the administrator pairs (`tabletPair`). 0 if his carrier sets none. */
  pingMinutes: 0,
  connectLoggedOut: 0,
}))
