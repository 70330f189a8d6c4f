// The driver's way, as the carrier has it: for a new phone, and for days that the phone's own track no longer holds.

import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { GET_DAY_GPS_FROM_SERVER, RESTORE_GPS_FROM_SERVER } from '../core/commands.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { modalHideTry, modalShowTry } from '../core/screen/prompts/busy.ts'
import { SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { formatDate, reFormatDateToISO } from '../core/time/dateTexts.ts'
import { text } from '../i18n/text.ts'
import { getPtsForDate } from '../location/track/pointList.ts'
import { saveGisPts, type TrackPosition } from '../location/track/savePosition.ts'
import { phone } from '../platform/phone.ts'
import { numberOf, numberOrNull, textOf, wholeOf } from '../server/fields.ts'
import { request } from '../server/request.ts'

/** The server tells how many are left. With so few it has sent them along. */
const REST = 100

/** Brings the driver's positions from before the first one that the phone has. */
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

/** Now for an empty track; undefined for one that can't be read. */
async function oldestOf(driver: number): Promise<number | undefined> {
  const sql = 'SELECT MIN(timestamp) AS oldest FROM gpslog WHERE peopleid = ?'
  const read = await db.tryRead<{ oldest: string | null }>(sql, [driver])
  return read.ok ? Number(read.value[0].oldest) || Date.now() : undefined
}

/** Where to go on from; undefined when there is no more. */
async function restoreBefore(before: number): Promise<number | undefined> {
  const reply = await request(RESTORE_GPS_FROM_SERVER, { MIN_GPS_TIME: before })
  if (!reply.ok) return undefined
  const positions = readTrack(textOf(reply.value.GPS))
  const remaining = positions.length === 0 ? 0 : wholeOf(reply.value.GPS_RECS_REMAINING)
  modalShowTry(text('Loading {0} GPS recs from the cloud . . .', remaining))
  await saveGisPts(positions)
  // The positions may all be such that the track refuses them: what the server told counts, not what was stored.
  const oldest = Math.min(...positions.map(({ time }) => time))
  return remaining > REST && oldest < before ? oldest : undefined
}

/** Ends with the first blank line. */
function readTrack(text: string): TrackPosition[] {
  const lines = text.split('\r')
  const end = lines.findIndex((line) => !line.trim())
  return lines.slice(0, end < 0 ? undefined : end).flatMap(readPosition)
}

/** Time on the home terminal's clock, latitude, longitude, speed, bearing. */
function readPosition(line: string): TrackPosition[] {
  const [date, latitude, longitude, speed, bearing] = line.split(',')
  const [time, lat, lon] = [reFormatDateToISO(date.trim()), numberOrNull(latitude), numberOrNull(longitude)]
  if (time === undefined || lat === null || lon === null) return []
  const rest = { source: 'R', accuracy: 0, assetid: 0 }
  return [{ time, lat, lon, speed: numberOf(speed), bearing: numberOf(bearing), ...rest }]
}

/** Brings one log day's positions into its backup file. What the phone has stays when the server has nothing. */
export async function restoreGPSDayFromServer(day: number, person = getPeopleID()): Promise<void> {
  if (!checkConnection()) return
  const span = { START_GPS_TIME: day, END_GPS_TIME: dayDelta(day, 1) - SECOND }
  const reply = await request(GET_DAY_GPS_FROM_SERVER, { PEOPLEID: person, ...span })
  const positions = reply.ok ? textOf(reply.value.GPSRECS) : ''
  if (!positions.trim()) return
  await phone.files.write(
    `storage/hosbackupdata/gpspts-oneday-${person}-${formatDate(day, 20)}.txt`,
    positions,
  )
}
