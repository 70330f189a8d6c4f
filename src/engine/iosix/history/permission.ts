// The device's stored records count for the route's truck. So they are fetched only from the device that sits in that truck.
import { isEngineOfRoute } from '../../../config/lookups/whoseEngine.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { routeData } from '../../../records/route/routeData.ts'

export const mayPullHistory = () =>
  tabletPair.assetID !== 0 || (routeData.routeTractorID !== 0 && isEngineOfRoute())
