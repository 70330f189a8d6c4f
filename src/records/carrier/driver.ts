// The signed-in driver as the server names him. Written by login/ only.
import { record } from '../../core/record.ts'

export const driver = record(() => ({
  PeopleRole: '',
  /** His number with the carrier. */
  DriverID: '',
}))
