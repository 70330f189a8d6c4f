// A device without satellites doesn't know the date. It counts the seconds since it got power. Its records are stored without a time
// (`NO_TIME`) until the phone knows the real time of one of these seconds.
import { db } from '../../config/db.ts'
import { isUsingV1 } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { POWER_ON } from '../../records/rows/engine/enginetrans.ts'
import { truckOfDevice } from '../engineRows.ts'
import { whole } from '../fields.ts'
import { NO_TIME } from '../iosix/history/historyRecord.ts'

const MOST_OVERTAKING = 100

type Waiting = { rowid: number; histtime: number; recordtime: number }
/** `poweredAt`: the real time of the device's second 0. */
export type DeviceClock = { poweredAt: number; isFirstGeneration: boolean; now: number }

const realTime = ({ histtime }: Waiting, { poweredAt }: DeviceClock) => poweredAt + histtime * SECOND

/**
 * The rows whose time can be told. `rows` come newest first, so their seconds fall. Where they rise, as in 40, 20, 900, the device had got
 * power anew: the 900 were counted from an earlier start, whose time nobody knows.
 */
export function placeable<Row extends Waiting>(rows: Row[], clock: DeviceClock): Row[] {
  const rise = rows.findIndex((row, index) => index > 0 && row.histtime > rows[index - 1].histtime)
  if (!clock.isFirstGeneration) return rise < 0 ? rows : rows.slice(0, rise)
  if (rise >= 0) return []
  return rows.filter((row) => realTime(row, clock) <= Math.min(row.recordtime, clock.now) + MINUTE)
}

/** Gives the waiting rows of the linked device's truck their times, and removes those that can have none. */
export async function processRelativeTimeStamps(): Promise<void> {
  const { realTimeStamp, seqTimeStamp } = engineLink
  if (!realTimeStamp) return
  const poweredAt = realTimeStamp - seqTimeStamp * SECOND
  const clock = { poweredAt, isFirstGeneration: isUsingV1(), now: Date.now() }
  const truck = truckOfDevice()
  await placeTransitions(truck, clock)
  await placePeriodic(truck, clock)
  await removeFutureRows(truck, clock)
}

/** Call it when the device has got power, and counts from 0 again. Rows that still wait would get wrong times: they are deleted. */
export async function dropWaitingRows(truck: number): Promise<boolean> {
  const dropped = await db.transact(
    ['periodic', 'enginetrans'].map((table) => ({
      sql: `DELETE FROM ${table} WHERE assetid = ? AND transtime = ${NO_TIME}`,
      values: [truck],
    })),
  )
  return dropped.ok
}

const WAITING = `transtime = ${NO_TIME} AND assetid = ? ORDER BY recordtime DESC, rowid DESC`
/** Tests `NO_TIME` again: another run may have dated these rows meanwhile. */
const LISTED = `transtime = ${NO_TIME} AND rowid IN (SELECT value FROM json_each(?))`
const listOf = (rows: Waiting[]) => JSON.stringify(rows.map(({ rowid }) => rowid))

async function placeTransitions(truck: number, clock: DeviceClock): Promise<void> {
  const rows = await db.read<Waiting & { type: number }>(
    `SELECT rowid, histtime, recordtime, type FROM enginetrans WHERE ${WAITING}`,
    [truck],
  )
  if (rows.length === 0) return
  const placed = placeable(rows, clock)
  const stored = await db.transact([
    {
      sql: `UPDATE enginetrans SET transtime = ? + histtime * ${SECOND}, vin = coalesce(nullif(vin, ''), ?) WHERE ${LISTED}`,
      values: [clock.poweredAt, obdData.lastVIN, listOf(placed)],
    },
    { sql: `DELETE FROM enginetrans WHERE ${LISTED}`, values: [listOf(rows)] },
  ])
  if (!stored.ok || stored.value[0].rowsAffected === 0) return
  for (const row of placed) if (row.type === POWER_ON) await notePowerOn(realTime(row, clock))
}

/** The device writes its record a minute after it got power. */
export const notePowerOn = (at: number) =>
  saveEldEdits(`ELD Plugin Powered On at ${formatDate(at - MINUTE, 'YYYY-MM-DD HH:mm')}`, {
    type: APP_EVENT,
    logDate: at,
  })

type WaitingRecord = Waiting & { iosixstr: string }

/**
 * Puts the rows into the order in which the device made them. A record that got lost on the air is stored after later ones. By its smaller
 * seconds, the device would seem to have got power anew.
 */
function asRecorded(newestFirst: WaitingRecord[]): WaitingRecord[] {
  const ordered: WaitingRecord[] = []
  for (const row of newestFirst.toReversed())
    ordered.splice(ordered.findLastIndex((other) => !isOvertakenBy(row, other)) + 1, 0, row)
  return ordered.reverse()
}

const numberOf = ({ iosixstr }: WaitingRecord) => whole(iosixstr.split(',')[12])

/**
 * Whether `other` was made after `row`, by their numbers. After 65535 comes 0. Numbers that are more than 100 apart tell nothing: they come
 * from another device, or from one that was emptied meanwhile.
 */
function isOvertakenBy(row: WaitingRecord, other: WaitingRecord): boolean {
  const ahead = (numberOf(other) - numberOf(row)) & 0xffff
  return ahead > 0 && ahead <= MOST_OVERTAKING
}

async function placePeriodic(truck: number, clock: DeviceClock): Promise<void> {
  const rows = await db.read<WaitingRecord>(
    `SELECT rowid, histtime, recordtime, iosixstr FROM periodic WHERE uploaded = 0 AND ${WAITING}`,
    [truck],
  )
  if (rows.length === 0) return
  await db.transact([
    {
      sql: `UPDATE periodic SET transtime = ? + histtime * ${SECOND} WHERE ${LISTED}`,
      values: [clock.poweredAt, listOf(placeable(asRecorded(rows), clock))],
    },
    { sql: `DELETE FROM periodic WHERE ${LISTED}`, values: [listOf(rows)] },
  ])
}

/**
 * Finds records that are dated later than they were stored, which can't be. Those that are older than the present time (?2) are spared: the
 * phone's clock was behind when they were stored.
 */
const IS_AHEAD = `assetid = ?1 AND transtime > max(recordtime, ?2) + ${30 * SECOND}`

async function removeFutureRows(truck: number, { isFirstGeneration, now }: DeviceClock): Promise<void> {
  // While the phone's clock is behind, a record of this moment seems to lie in the future.
  if (now < configNumber('NEWEST_LOG_MINUTE')) return
  if (isFirstGeneration)
    await db.write(`DELETE FROM periodic WHERE uploaded = 0 AND ${IS_AHEAD}`, [truck, now])
  const oldest = `SELECT rowid FROM enginetrans WHERE transtime <> ${NO_TIME} ORDER BY recordtime LIMIT 100`
  await db.write(`DELETE FROM enginetrans WHERE ${IS_AHEAD} AND rowid IN (${oldest})`, [truck, now])
}
