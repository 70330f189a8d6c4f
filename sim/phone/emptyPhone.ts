import { createTables } from '../../src/config/database/schema.ts'
import { openKVDDatabase } from '../../src/config/db.ts'
import { setPeopleID } from '../../src/config/signIn.ts'
import { resetRecords } from '../../src/core/record.ts'
import { usePhone } from '../../src/platform/phone.ts'
import { simulatedPhone } from './simulatedPhone.ts'

/** For tests of a part of the app: a new phone with an empty database. This `driver` is signed in; -1 is nobody. */
export async function emptyPhone(driver = 7) {
  const phone = simulatedPhone()
  usePhone(phone)
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(driver)
  return phone
}
