import { reactive } from 'vue'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { instantOf } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'

const DAYS = 'SELECT logdate FROM elog WHERE peopleid = ? GROUP BY logdate ORDER BY MIN(starttime)'
const UNSENT = 'SELECT * FROM periodic WHERE uploaded = 0 ORDER BY recordtime LIMIT 500'
const UNPROCESSED = `SELECT * FROM hist WHERE ifnull(processed, '') IN ('', 0) AND odometer > 0 AND speed >= 0
  AND (obdtime BETWEEN ?1 AND ?1 + ?3 OR obdtime > ?2) ORDER BY rowid LIMIT 100`

const PERIODIC = 'peopleid, assetid, histtime, transtime, recordtime, iosixstr, vin'
const HIST = 'rowid, rectime, plugintype, vin, speed, odometer, dist, ignition, obdtime'

type Row = Record<string, unknown>
const shown = (name: string, value: unknown) =>
  /time$/.test(name) ? formatDate(Number(value), 'MM/DD/YYYY HH:mm:ss') : value
const linesOf = (columns: string, rows: Row[]) =>
  rows.map((row) =>
    columns
      .split(', ')
      .map((name) => shown(name, row[name]))
      .join(', '),
  )

/** A text of three lists: the driver's log days, the engine records that wait for the server, and those not yet processed. */
export async function readRecords(): Promise<string[]> {
  const days = await db.read<{ logdate: number }>(DAYS, [getPeopleID()])
  const periodic = await db.read<Row>(UNSENT)
  const devicesFirstDay = instantOf({ year: 2016, month: 10, day: 9 })
  const hist = await db.read<Row>(UNPROCESSED, [devicesFirstDay, Date.now() - DAY_UNIX, DAY_UNIX])
  deviceLog(Object.keys(periodic[0] ?? {}).join('|'))
  deviceLog(periodic.map((row) => Object.values(row).join('|')).join('\n'))

  const history = hist.length > 0 ? [HIST, ...linesOf(HIST, hist)] : []
  if (hist.length > 0) deviceLog(history.join('\n'))
  return [
    ...days.map(({ logdate }) => formatDate(logdate, 'YYYY-MM-DD HH:mm:ss')),
    PERIODIC,
    ...linesOf(PERIODIC, periodic),
    ...history,
  ]
}

export function openRecordDump() {
  const page = reactive({ lines: [] as string[] })
  void readRecords().then((lines) => (page.lines = lines))

  /** Deletes only what has been sent. The engine device has no copy any more of the records that the carrier still lacks. */
  async function clearSentRecords(): Promise<void> {
    const question = 'Delete the engine records that have been sent from this phone?'
    if ((await confirmMessage(question, 'ENGINE RECORDS', ['Delete', 'Cancel'])) !== 1) return
    const cleared = await db.write('DELETE FROM periodic WHERE uploaded = 1')
    if (cleared.ok) page.lines = await readRecords()
  }

  return { page, clearSentRecords }
}
