import { db } from '../../config/db.ts'
import { fromJson } from '../../core/values.ts'
import { routeKey } from '../../jobs/vehicle/routeRows.ts'
import { routeData } from '../../records/route/routeData.ts'
import { objectOf } from '../../server/fields.ts'

const FIELDS = [
  'routeTractorID',
  'truckLicense',
  'driverEnteredVin',
  'truckNumber',
  'routeTrailerID',
  'trailerLicense',
  'trailerVin',
  'lteTrailerNumber',
  'routeCoDriverID',
  'CoDriverName',
  'routeTrackingID',
  'routeODStart',
  'routeODEnd',
] as const

/** After a start in which the app's state was lost, what the driver had entered still waits for the carrier. */
export async function takeWaitingRoute(): Promise<void> {
  const [row] = await db.read<{ routedata: string }>(
    'SELECT routedata FROM routedetails WHERE routeid = ? AND fld1 IS NULL',
    [routeKey()],
  )
  const waiting = objectOf(fromJson(row?.routedata ?? ''))
  const missing = FIELDS.filter((field) => !routeData[field] && waiting[field])
  Object.assign(routeData, Object.fromEntries(missing.map((field) => [field, waiting[field]])))
}
