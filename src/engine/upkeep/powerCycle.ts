import { db } from '../../config/db.ts'
import { odometersOf } from '../../config/lookups/odometerReadings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR, KM_CONV, MINUTE, SECOND } from '../../core/text/units.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { changeDay, logDownloaded, NO_CHANGE } from '../../elog/changeDay.ts'
import { checkForEmptyElog } from '../../elog/fillEldGaps.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { type ElogRow, ENGINE_STOPPED, type NewElogRow, type PowerCycle } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { ENGINE_OFF, ENGINE_ON } from '../../records/rows/engine/enginetrans.ts'
import { isOnEarth } from '../fields.ts'
import { lookAtGuesses } from '../motion/guessedDrives.ts'
import { isSameTruck, isTruck, type Reading, readingsBetween } from './readings.ts'

/** Writes the log's row of an engine that was shut down or started, or of a device that got power. */
export async function savePowerCycle(status: PowerCycle, at: number, assetid: number): Promise<void> {
  // The next record tells odometer and place, and is still on its way.
  await wait(25 * SECOND)
  const day = setToMidnightTz(at)
  const readings = await readingsBetween(at + 1, at + HOUR)
  if (!readings || (await isBeforeFirstDay(day))) return

  const next = readings.find((one) => isSameTruck(one.assetid, assetid) && isOnEarth(one.lat, one.lon))
  const isPresent = timeSince(at) < 5 * MINUTE || (status === ENGINE_STOPPED && day === todayMidnight())
  const { odometer, engineHours, lat, lon } = next ? valuesOf(next) : isPresent ? valuesNow(assetid) : UNKNOWN
  const row = newRow({
    status,
    starttime: at,
    endtime: at,
    lat: String(lat),
    lon: String(lon),
    odometer,
    assetid,
    authority: setAuthority('', { engineHours }),
  })
  // A certified day gets the row, too: it comes from the engine, and is no part of what the driver has signed.
  await changeDay(day, (rows) => ({ ...NO_CHANGE, inserts: isHis(row, rows, isPresent) ? [row] : [] }), {
    evenCertified: true,
  })
  lookAtGuesses()
}

/** Whether the event belongs into the driver's log. Before he took the truck, somebody else may have stopped its engine, or driven it. */
function isHis(
  { status, starttime: at, assetid, odometer }: NewElogRow,
  rows: ElogRow[],
  isPresent: boolean,
) {
  // A tablet that is paired with a truck always stays in it.
  if (!isTruck(assetid) || assetid === tabletPair.assetID) return true
  const taking = rows.find((row) => isDutyRow(row) && row.endtime > at && row.assetid === assetid)
  // No duty in the log names this truck. The driver may have chosen it after his present duty began.
  if (!taking) return isPresent && assetid === routeData.routeTractorID
  const milesSince = Math.abs((taking.odometer ?? 0) - (odometer ?? 0))
  return taking.starttime <= at || (status !== ENGINE_STOPPED && milesSince <= MILES_TO_A_DRIVE)
}

/** How far a truck has moved when the log begins to tell driving. */
const MILES_TO_A_DRIVE = 2

/** The driver's latest engine stops and starts that his log lacks. */
const MISSED = `SELECT ${ENGINE_STOPPED} + type AS status, transtime AS at, assetid FROM (
    SELECT * FROM enginetrans WHERE peopleid = ? AND type IN (${ENGINE_OFF}, ${ENGINE_ON}) AND datastream = '' ORDER BY rowid DESC LIMIT 20
  ) AS event WHERE transtime > 0 AND NOT EXISTS (
    SELECT 1 FROM elog WHERE peopleid = event.peopleid AND status = ${ENGINE_STOPPED} + type AND starttime = transtime
  )`

/** Writes the rows that `savePowerCycle` couldn't, as the app was killed meanwhile. The device doesn't send the event again. */
export async function saveMissedPowerCycles(): Promise<void> {
  const missed = await db.read<{ status: PowerCycle; at: number; assetid: number }>(MISSED, [getPeopleID()])
  for (const { status, at, assetid } of missed) void savePowerCycle(status, at, assetid)
}

/** Whether the driver's log on this phone begins only after `day`. The server knows that day, and a lone row from here would replace it. */
async function isBeforeFirstDay(day: number): Promise<boolean> {
  if (day >= todayMidnight()) return false
  await logDownloaded()
  return !(await checkForEmptyElog(day))
}

const UNKNOWN = { odometer: 0, engineHours: 0, lat: 0, lon: 0 }

const valuesOf = (reading: Reading) => ({ ...reading, odometer: Math.round(reading.km / KM_CONV) })

/** The driver may have named his next truck by now. */
const valuesNow = (truck: number) => ({
  odometer: odometersOf(truck).last,
  engineHours: obdData.currEngineHours,
  lat: lastPosition.lat,
  lon: lastPosition.lon,
})
