import { configText, storeSettingsWith } from '../../config/settings.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { turns } from '../../platform/turns.ts'

/** By their number in the command. */
const TABLES: Record<string, string> = {
  1: 'routedetails',
  2: 'assetlog',
  3: 'newassets',
  4: 'unscheduledstop',
  5: 'clocklog',
  6: 'clockdaylog',
  7: 'signature',
  8: 'picture',
  9: 'jobratelog',
}

/** More than a carrier's support sends in a day. */
const REMEMBERED = 50

const inTurn = turns()

/**
 * Takes a row that is stuck out of its queue. Once for a message: the next row gets a deleted one's number, and a later
 * answer may bring the message again.
 */
export async function deleteRow(table = '', row = '', message = 0): Promise<void> {
  const name = Object.hasOwn(TABLES, table) && TABLES[table]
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
