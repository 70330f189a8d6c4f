import { keepOfficesVersion } from '../../backup/log/saveLog.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { fromJson, isEmptyObj } from '../../core/values.ts'
import { isOnEarth } from '../../engine/fields.ts'
import { nearestPoint } from '../../hos/track.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'
import { nameLocation } from '../../places/locationText.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'
import { numberOf, objectOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'

const { after } = ownTimers()

type Place = { lat: number; lon: number }

/** The most that a position's time may differ from the start of the row that gets it. */
const NEAR = 5 * MINUTE

/**
 * Keeps the office's version of a log day until the driver accepts or refuses it on the log page. The office doesn't know
 * where the driver was, so each row gets the nearest position that the phone knows.
 */
export async function keepOfficeChange(text: string): Promise<void> {
  const driver = getPeopleID()
  const told = text.split('\n').map((line) => objectOf(fromJson(line)))
  const [logdate, sessionid] = [wholeOf(told[0].logdate), wholeOf(told[0].sessionid)]
  if (logdate <= 0) return

  const near = await Promise.all(told.filter((row) => !isEmptyObj(row)).map(withOwnPlace))
  const rows = await Promise.all(near.map(withNextPlace).map(withTown))
  const lines = rows.map((row) => `${JSON.stringify(row)}\n`)
  await store(driver, `${formatDate(logdate, 'YYYYMMDD')}-${sessionid}-${logdate}.txt`, lines.join(''))
}

/** The office sends its version only once. If the phone can't store it, it tries again each minute. */
async function store(driver: number, name: string, text: string): Promise<void> {
  if (driver !== getPeopleID()) return
  if (await keepOfficesVersion(name, text)) return checkForOfficeRequests()
  after(`change ${name}`, MINUTE, () => void store(driver, name, text))
}

const hasPlace = ({ lat, lon }: Reply) => wholeOf(lat) !== 0 && wholeOf(lon) !== 0

async function withOwnPlace(row: Reply): Promise<Reply> {
  if (hasPlace(row)) return row
  const start = numberOf(row.starttime)
  const point = nearestPoint(gpsList.points, start)
  const isNear = point && Math.abs(point.ts - start) < NEAR
  const place = isNear ? { lat: point.lat, lon: point.lon } : await engineRecordPlace(start)
  return { ...row, ...place }
}

async function engineRecordPlace(start: number): Promise<Place | undefined> {
  const records = await db.read<Pick<PeriodicRow, 'iosixstr'>>(
    'SELECT iosixstr FROM periodic WHERE transtime > ? AND transtime < ? ORDER BY transtime',
    [start - NEAR, Math.min(start + NEAR, Date.now())],
  )
  if (records.length === 0) return undefined
  // The middle record is the nearest: the device writes one about every minute.
  const { lat, lon } = engineReading(records[Math.floor(records.length / 2)])
  return lat * lon !== 0 && isOnEarth(lat, lon) ? { lat, lon } : undefined
}

function withNextPlace(row: Reply, place: number, rows: Reply[]): Reply {
  if (hasPlace(row)) return row
  const next = rows.slice(place + 1).find(hasPlace)
  return next ? { ...row, lat: next.lat, lon: next.lon } : row
}

async function withTown(row: Reply): Promise<Reply> {
  if (!hasPlace(row)) return row
  return { ...row, citydist: (await nameLocation(numberOf(row.lat), numberOf(row.lon))).direction }
}
