// The device keeps a record until the carrier has it: before that the phone may be lost, and with it all that is known of a drive. So the
// phone remembers how far it has come with the device's records.
import { db } from '../../../config/db.ts'
import { linkedEngine, nameOf } from '../../../config/lookups/whoseEngine.ts'
import { configText, noteSettings } from '../../../config/settings.ts'
import { type Held, isBeforeNewest, numbersFrom } from './range.ts'

/**
 * The phone has all records up to the number `last`. The device may forget those up to `upTo` once the carrier has what the phone had stored
 * `by` then.
 */
type Fetched = { last: number; upTo: number; by: number }

/** Undefined for a device that is new to the phone, or holds nothing that the phone has. */
export function fetchedOf(held: Held): Fetched | undefined {
  const { device, ...fetched } = JSON.parse(configText('HISTORY_FETCHED') || '{}')
  return device === nameOf(linkedEngine()) && isBeforeNewest(fetched.last, held) ? fetched : undefined
}

export const noteFetched = (held: Held, last: number) =>
  note({ upTo: last, by: Date.now(), ...fetchedOf(held), last })

const note = (fetched: Fetched) =>
  noteSettings({ HISTORY_FETCHED: JSON.stringify({ device: nameOf(linkedEngine()), ...fetched }) })

const MOST_AT_ONCE = 50

/** The numbers of the records that the device may forget now. */
export async function numbersToForget(held: Held): Promise<number[]> {
  const fetched = fetchedOf(held)
  if (!fetched || !(await isSent(fetched.by))) return []
  const last = fetchedOf(held)?.last ?? fetched.last
  note({ last, upTo: last, by: Date.now() })
  return isBeforeNewest(fetched.upTo, held)
    ? numbersFrom(held.oldest, fetched.upTo).slice(0, MOST_AT_ONCE)
    : []
}

/** Whether the carrier has all records that the phone had stored `by` then. Those without a time can't be sent. */
async function isSent(by: number): Promise<boolean> {
  const waiting = (table: string) =>
    `SELECT 1 FROM ${table} WHERE uploaded = 0 AND transtime <> -1 AND recordtime <= ?1`
  const found = await db.tryRead(`${waiting('periodic')} UNION ALL ${waiting('enginetrans')} LIMIT 1`, [by])
  return found.ok && found.value.length === 0
}
