import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { uploadSendQueue } from '../../upload/sendQueue/sendQueue.ts'
import type { DayRange } from '../load/load.ts'

// What the server does with a row: it mails the log, hands on the file that the phone has made, or makes the file itself.
export const BY_EMAIL = 1
export const FILE = 2
export const RANGE = 3

type QueueRow = Partial<DayRange> & {
  type: typeof BY_EMAIL | typeof FILE | typeof RANGE
  body: string
  /** These three are for an e-mail: the day that the screen showed, to whom it goes, and whether the driver gets a copy. */
  day?: number
  address?: string
  copy?: boolean
}

/** Stores the row. It is sent as soon as the phone has a network. */
export async function queueForOfficer(row: QueueRow): Promise<'queued' | 'failed'> {
  const { type, body, day = 0, address = '', copy = false, firstDay = null, lastDay = null } = row
  const stored = await db.write(
    `INSERT INTO sendqueue
     (peopleid, type, timesent, lat, lon, id, itemdate, email, cc, body, startdate, enddate)
     VALUES (?, ?, ?, ?, ?, 0, ?, ?, ?, ?, ?, ?)`,
    [
      getPeopleID(),
      type,
      Date.now(),
      lastPosition.lat,
      lastPosition.lon,
      day,
      address,
      Number(copy),
      body,
      firstDay,
      lastDay,
    ],
  )
  if (!stored.ok) return 'failed'
  uploads.sendQItems++
  void uploadSendQueue()
  return 'queued'
}
