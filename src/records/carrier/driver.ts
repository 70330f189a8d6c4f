// The signed-in driver as the server names him. Written by login/ only.
import { record } from '../../core/record.ts'

export const driver = record(() => ({
  PeopleRole: '',
  /** The driver's number with the carrier. */
  DriverID: '',
}))
