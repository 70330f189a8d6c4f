import { db } from '../../config/db.ts'
import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { uploadSendQueue } from '../../upload/sendQueue/sendQueue.ts'
import type { DayRange } from '../load/load.ts'

/** The server hands the file on, or makes it itself. */
export const FILE = 2
export const RANGE = 3

type QueueRow = DayRange & { type: typeof FILE | typeof RANGE; body: string }

/** Once it is stored it goes by itself, however long the phone has no network. */
export async function queueForOfficer({
  type,
  body,
  firstDay,
  lastDay,
}: QueueRow): Promise<'queued' | 'failed'> {
  const stored = await db.write(
    `INSERT INTO sendqueue (type, timesent, lat, lon, id, itemdate, email, cc, body, startdate, enddate)
     VALUES (?, ?, ?, ?, 0, 0, '', 0, ?, ?, ?)`,
    [type, Date.now(), getLastLAT(), getLastLON(), body, firstDay, lastDay],
  )
  if (!stored.ok) return 'failed'
  uploads.sendQItems++
  void uploadSendQueue()
  return 'queued'
}
