import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { routeData } from '../../records/route/routeData.ts'
import { routeStored } from '../saveRouteDetails.ts'

/**
 * Stores how the dashboard of the route's truck differs from its engine, in miles: it shows 412,300 while the engine tells 411,900. If both
 * are equal, the difference ends.
 */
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
  routeStored.emit()
}
