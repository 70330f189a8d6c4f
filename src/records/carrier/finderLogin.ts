// The administrator who pairs trucks while no driver is signed in. Written by login/ only.
import { record } from '../../core/record.ts'

export const finderLogin = record(() => ({
  peopleID: 0,
  userKey: '',
  companyID: 0,
  /** What a tablet that he pairs is told; 0 where his carrier says nothing. */
  pingMinutes: 0,
  connectLoggedOut: 0,
}))
