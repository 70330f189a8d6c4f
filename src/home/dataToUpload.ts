import { db } from '../config/db.ts'

/** Finished clock records, positions and signatures are still on the phone when the app closes. */
const WAITING = [
  "SELECT 1 FROM clocklog WHERE clockout IS NOT NULL AND clockout <> '' LIMIT 1",
  "SELECT 1 FROM clockdaylog WHERE clockout IS NOT NULL AND clockout <> '' LIMIT 1",
  'SELECT 1 FROM gpslog LIMIT 1',
  'SELECT 1 FROM signature LIMIT 1',
]

/** Whether anything still waits for the server. A table that can't be read counts as empty. */
export async function checkForDataToUpload(): Promise<boolean> {
  const found = await Promise.all(WAITING.map((sql) => db.read(sql)))
  return found.some((rows) => rows.length > 0)
}
