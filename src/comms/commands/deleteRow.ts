import { configText, storeSettingsWith } from '../../config/settings.ts'
import { allQueues } from '../../core/queues.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { turns } from '../../platform/turns.ts'

const JOB_CLOCK = { supportNumber: 5, table: 'clocklog' }

/** More than a carrier's support sends in a day. */
const REMEMBERED = 50

const inTurn = turns()

/**
 * Takes a row that is stuck out of its queue. Once for a message: the next row gets a deleted one's number, and a later
 * answer may bring the message again.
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
