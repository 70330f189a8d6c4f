// A device's history is booked on the route's truck, so it is fetched only from the device that sits in it.
import { isEngineOfRoute } from '../../../config/lookups/whoseEngine.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { routeData } from '../../../records/route/routeData.ts'

export const mayPullHistory = () =>
  tabletPair.assetID !== 0 || (routeData.routeTractorID !== 0 && isEngineOfRoute())
