import { db } from '../config/db.ts'
import { getPeopleID, IS_OWN } from '../config/signIn.ts'

const IS_CLOSED = "clockout IS NOT NULL AND clockout <> ''"

/**
 * Whether finished clock records, positions or signatures still wait for the server. What was set aside for
 * another driver waits for him. A table that can't be read counts as empty.
 */
export async function checkForDataToUpload(): Promise<boolean> {
  const found = await Promise.all([
    db.read(`SELECT 1 FROM clocklog WHERE ${IS_CLOSED} LIMIT 1`),
    db.read(`SELECT 1 FROM clockdaylog WHERE ${IS_CLOSED} AND ${IS_OWN} LIMIT 1`, [getPeopleID()]),
    db.read('SELECT 1 FROM gpslog LIMIT 1'),
    db.read(`SELECT 1 FROM signature WHERE ${IS_OWN} LIMIT 1`, [getPeopleID()]),
  ])
  return found.some((rows) => rows.length > 0)
}
