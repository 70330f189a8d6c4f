import { notBuilt } from '../../core/notBuilt.ts'

/** Stores the route and its vehicle as `routeData` holds them, for the carrier to get. */
export async function saveRouteDetails(): Promise<void> {
  notBuilt('saveRouteDetails')
}

export async function uploadRouteDetails(): Promise<void> {
  notBuilt('uploadRouteDetails')
}
