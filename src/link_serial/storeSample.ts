import { db } from '../config/db.ts'
import { insertInto, type SqlRow } from '../platform/storage/database.ts'
import { obdData } from '../records/engine/obdData.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { getCurrentOdometer } from '../records/route/routeData.ts'

/** Stores what the device has told of the engine, with what is known of the truck and its place. */
export async function storeSample(
  told: { obdtime: number; speed: number; rpm: number } & SqlRow,
): Promise<void> {
  const { lastOBDLinkSN: modemsn, lastVIN: vin, lastTruckDistance: dist } = obdData
  const { lat, lon, city, state, at: gpstime } = lastPosition
  const place = { lat, lon, city, state, gpstime }
  await db.transact([
    insertInto('obddata', { ...told, modemsn, vin, dist, ...place, odometer: getCurrentOdometer() }),
  ])
}
