import { db } from '../../../config/db.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { allQueues } from '../../../core/queues.ts'

/** Whoever reads a device log knows these by another name. */
const NAMES: Record<string, string> = { assetlog: 'ASSET', unscheduledstop: 'UNSCHEDULED' }

/** Writes into the device log whatever still waits for the server, and how long the track is. */
export async function dumpTables(): Promise<void> {
  const track = await db.tryRead<{ count: number }>('SELECT count(*) AS count FROM gpslog')
  if (track.ok) headLine('gpslog TABLE DATA', track.value[0].count)
  for (const table of [...allQueues().map(({ table }) => table), 'clocklog']) {
    const rows = await db.tryRead(`SELECT rowid, * FROM ${table}`)
    if (!rows.ok) continue
    headLine(`${NAMES[table] ?? table.toUpperCase()} LOG TABLE DUMP`, rows.value.length)
    for (const row of rows.value) deviceLog(JSON.stringify(row))
  }
}

export const headLine = (label: string, count: number) => deviceLog(`${label} ${'-'.repeat(38)}: (${count})`)
