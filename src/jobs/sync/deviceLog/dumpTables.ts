import { db } from '../../../config/db.ts'
import { deviceLog } from '../../../core/deviceLog.ts'

const TABLES = {
  assetlog: 'ASSET LOG',
  picture: 'PICTURE LOG',
  signature: 'SIGNATURE LOG',
  routedetails: 'ROUTEDETAILS LOG',
  unscheduledstop: 'UNSCHEDULED LOG',
  sendqueue: 'SENDQUEUE LOG',
  manifestupdate: 'MANIFESTUPDATE LOG',
  newassets: 'NEWASSETS LOG',
  clocklog: 'CLOCKLOG LOG',
  clockdaylog: 'CLOCKDAYLOG LOG',
  jobratelog: 'JOBRATELOG LOG',
  newjob: 'NEWJOB LOG',
}

/** Writes into the device log whatever still waits for the server, and how long the track is. */
export async function dumpTables(): Promise<void> {
  const track = await db.tryRead<{ count: number }>('SELECT count(*) AS count FROM gpslog')
  if (track.ok) headLine('gpslog TABLE DATA', track.value[0].count)
  for (const [table, label] of Object.entries(TABLES)) {
    const rows = await db.tryRead(`SELECT rowid, * FROM ${table}`)
    if (!rows.ok) continue
    headLine(`${label} TABLE DUMP`, rows.value.length)
    for (const row of rows.value) deviceLog(JSON.stringify(row))
  }
}

export const headLine = (label: string, count: number) => deviceLog(`${label} ${'-'.repeat(38)}: (${count})`)
