import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { routeData } from '../../records/route/routeData.ts'
import { routeStored } from '../saveRouteDetails.ts'

/** What the dashboard of the route's truck shows while its engine tells `engine`, both in miles. Equal ones end the offset. */
export async function initDashBoard(dash: number, engine: number): Promise<void> {
  const truck = routeData.routeTractorID
  const engineOffset = Math.round(engine)
  const [odometer, distance] = dash === engineOffset ? [0, 0] : [dash, engineOffset]
  const stored = await db.transact([
    { sql: 'DELETE FROM initodometer WHERE tractorid = ?', values: [truck] },
    {
      sql: 'INSERT INTO initodometer (peopleid, calcodometer, tractorid, odometer, distance) VALUES (?, 0, ?, ?, ?)',
      values: [getPeopleID(), truck, odometer, distance],
    },
  ])
  if (!stored.ok) return
  Object.assign(dashboard, { dashBoardOffset: dash, engineOffset })
  setDODAndEODForAssetID(truck, { DOD: dash, EOD: engineOffset })
  showToast('Initializing Dashboard Odometer.', 'long', 'center')
  // The carrier hears of it with what else is stored about the truck.
  routeStored.emit()
}
