// Fetches the driver's positions from the carrier: for a new phone, and for days whose positions the phone has deleted.

import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { BACKUP_FOLDER } from '../core/backupFolder.ts'
import { GET_DAY_GPS_FROM_SERVER, RESTORE_GPS_FROM_SERVER } from '../core/commands.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { modalHideTry, modalShowTry } from '../core/screen/prompts/busy.ts'
import { SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { formatDate, instantFromText } from '../core/time/dateTexts.ts'
import { text } from '../i18n/text.ts'
import { getPtsForDate } from '../location/track/pointList.ts'
import { saveGisPts, type TrackPosition } from '../location/track/savePosition.ts'
import { phone } from '../platform/phone.ts'
import { numberOf, numberOrNull, textOf, wholeOf } from '../server/fields.ts'
import { request } from '../server/request.ts'

/** With its positions the server tells how many there are in all. If these are no more than this, it has sent the last ones. */
const REST = 100

/** Fetches all of the driver's positions that are older than those on the phone. */
export async function restoreGPSFromServer(): Promise<void> {
  if (!checkConnection()) return
  const driver = getPeopleID()
  try {
    let before = await oldestOf(driver)
    while (before !== undefined && driver === getPeopleID()) before = await restoreBefore(before)
  } finally {
    modalHideTry()
  }
  if (driver === getPeopleID()) await getPtsForDate(todayMidnight(), { force: true })
}

/** The time of the driver's oldest position on the phone; now, if there is none. Undefined if the database can't be read. */
async function oldestOf(driver: number): Promise<number | undefined> {
  const sql = 'SELECT MIN(timestamp) AS oldest FROM gpslog WHERE peopleid = ?'
  const read = await db.tryRead<{ oldest: string | null }>(sql, [driver])
  return read.ok ? Number(read.value[0].oldest) || Date.now() : undefined
}

/**
 * Fetches some positions from before that time. Returns the time of the oldest one, to go on from there, or undefined after the last ones.
 */
async function restoreBefore(before: number): Promise<number | undefined> {
  const reply = await request(RESTORE_GPS_FROM_SERVER, { MIN_GPS_TIME: before })
  if (!reply.ok) return undefined
  const positions = readTrack(textOf(reply.value.GPS))
  const remaining = positions.length === 0 ? 0 : wholeOf(reply.value.GPS_RECS_REMAINING)
  modalShowTry(text('Loading {0} GPS recs from the cloud . . .', remaining))
  await saveGisPts(positions)
  // Taken from the reply and not from the database, as the phone may have refused to store any of them.
  const oldest = Math.min(...positions.map(({ at }) => at))
  return remaining > REST && oldest < before ? oldest : undefined
}

/** Reads one position a line. The positions end with the first blank line. */
function readTrack(text: string): TrackPosition[] {
  const lines = text.split('\r')
  const end = lines.findIndex((line) => !line.trim())
  return lines.slice(0, end < 0 ? undefined : end).flatMap(readPosition)
}

/** A line has time, latitude, longitude, speed and bearing. The time is the home terminal's. */
function readPosition(line: string): TrackPosition[] {
  const [date, latitude, longitude, speed, bearing] = line.split(',')
  const [at, lat, lon] = [instantFromText(date.trim()), numberOrNull(latitude), numberOrNull(longitude)]
  if (at === undefined || lat === null || lon === null) return []
  const way = { speedMetersPerSecond: numberOf(speed), headingDegrees: numberOf(bearing) }
  return [{ at, lat, lon, ...way, accuracyMeters: 0, source: 'R', assetid: 0 }]
}

/** Fetches the positions of a log day into the day's backup file. If the server has none, the file stays as it is. */
export async function restoreGPSDayFromServer(day: number, person = getPeopleID()): Promise<void> {
  if (!checkConnection()) return
  const span = { START_GPS_TIME: day, END_GPS_TIME: dayDelta(day, 1) - SECOND }
  const reply = await request(GET_DAY_GPS_FROM_SERVER, { PEOPLEID: person, ...span })
  const positions = reply.ok ? textOf(reply.value.GPSRECS) : ''
  if (!positions.trim()) return
  await phone.files.write(
    `storage/${BACKUP_FOLDER}/gpspts-oneday-${person}-${formatDate(day, 'YYYYMMDD')}.txt`,
    positions,
  )
}
