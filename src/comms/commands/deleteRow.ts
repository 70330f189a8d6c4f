import { configText, storeSettingsWith } from '../../config/settings.ts'
import { allQueues } from '../../core/queues.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { turns } from '../../platform/turns.ts'

const JOB_CLOCK = { supportNumber: 5, table: 'clocklog' }

/** Numbers of messages. A carrier's support sends fewer in a day. */
const REMEMBERED = 50

const inTurn = turns()

/**
 * Deletes a row that blocks its upload queue. Each message does it once: the server may send message 7 ("delete row 12")
 * again, and by then a new row may have got the number 12.
 */
export async function deleteStuckRow(table: string | undefined, row = '', message = 0): Promise<void> {
  const name = [...allQueues(), JOB_CLOCK].find(({ supportNumber }) => supportNumber === Number(table))?.table
  if (!name || !/^\d+$/.test(row) || messagesDone().includes(message)) return
  await inTurn(async () => {
    const deletion = { sql: `DELETE FROM ${name} WHERE rowid = ?`, values: [Number(row)] }
    const done = [...messagesDone(), message].filter(Boolean).slice(-REMEMBERED)
    const removed = await storeSettingsWith([deletion], { ROW_DELETIONS_DONE: done.join() })
    const isGone = removed.ok && removed.value[0].rowsAffected > 0
    const record = `Record number ${row} from ${name}`
    await saveEldEdits(isGone ? `Removed ${record}` : `Remove ${record} Failed`, { type: AUDIT_NOTE })
  })
}

const messagesDone = () => configText('ROW_DELETIONS_DONE').split(',').filter(Boolean).map(Number)
