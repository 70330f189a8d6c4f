/*
 * Sends support tickets from the `tickets` table through the shared `uploader`, which is given the
 * rows, the request and the check of the answer. A row is deleted only after the answer has named
 * its timestamp. `ticketsQueue` lists the table among the queues that the upload cycle looks
 * through.
 */
import { db } from '../../config/db.ts'
import { SAVE_SUPPORT_TICKET } from '../../core/commands.ts'
import type { QueueTable } from '../../core/queues.ts'
import { SECOND } from '../../core/text/units.ts'
import type { TicketsRow } from '../../records/rows/tickets.ts'
import { wholeOf } from '../../server/fields.ts'
import { request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'

const tickets = uploader<TicketsRow>({
  spacing: () => 10 * SECOND,
  // Not limited to the signed-in driver: each row carries the `peopleid` it is sent under.
  select: () => db.read<TicketsRow>('SELECT rowid, * FROM tickets ORDER BY rowid'),
  send: ({ peopleid, timestamp, notes, snapshot }) =>
    request(SAVE_SUPPORT_TICKET, {
      PEOPLEID: peopleid,
      TIMESTAMP: timestamp,
      NOTES: notes,
      SNAPSHOT: snapshot,
    }),
  async acknowledge(row, { RECORDTIME }) {
    if (wholeOf(RECORDTIME) !== row.timestamp) return false
    const removed = await db.transact([whereUnchanged('DELETE FROM tickets', row)])
    return removed.ok
  },
})

/** Sends what drivers have written to the carrier's support. */
export const uploadTicketQueue = () => tickets.upload()

export const ticketsQueue: QueueTable = {
  table: 'tickets',
  name: 'Tickets for support',
  upload: uploadTicketQueue,
  holdsDriver: 'never',
}
