import { notBuilt } from '../../core/notBuilt.ts'
import type { Location } from '../../records/carrier/referenceLists.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

export type AddedStop = {
  /** "HH:MM" of the shown day. The editions with a category work it out themselves. */
  stopTime?: string
  /** 1: a commodity's origin, or a reporting location; 0 is neither. */
  fullEmpty?: 0 | 1
}

/** Adds a location to the shown route day, on the phone at once and at the carrier as soon as it can be reached. */
export async function addToUnscheduledStop(_location: Location, _stop: AddedStop = {}): Promise<void> {
  notBuilt('addToUnscheduledStop')
}

/** Takes a stop off its route day. `quiet`: without asking the driver. */
export async function removeRouteStopAg(_item: RouteItem, _options: { quiet?: boolean } = {}): Promise<void> {
  notBuilt('removeRouteStopAg')
}

/** Sends what waits of the driver's changes to the route. */
export async function uploadUnscheduledStop(): Promise<void> {
  notBuilt('uploadUnscheduledStop')
}
