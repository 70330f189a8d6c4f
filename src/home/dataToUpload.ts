import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { allQueues, isWaiting } from '../core/queues.ts'

/** Whether positions, finished jobs or rows of an upload queue still wait for the server. A table that can't be read counts as empty. */
export async function checkForDataToUpload(): Promise<boolean> {
  const found = await Promise.all([
    db.read("SELECT 1 FROM clocklog WHERE clockout <> '' LIMIT 1"),
    db.read('SELECT 1 FROM gpslog LIMIT 1'),
    ...allQueues().map((queue) =>
      db.read(`SELECT 1 FROM ${queue.table} WHERE ${isWaiting(queue)} LIMIT 1`, [getPeopleID()]),
    ),
  ])
  return found.some((rows) => rows.length > 0)
}
