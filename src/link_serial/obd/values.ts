// Takes what an adapter tells of the truck into the engine's record and the day's route.

import { isAdjustEngineOdometer } from '../../config/facts/engineDevice.ts'
import { noteSettings } from '../../config/settings.ts'
import { refreshPostExtras } from '../../engine/signsOfLife.ts'
import { tellRoute } from '../../engine/values/readings.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import type { PostExtras } from '../../location/serviceOptions.ts'
import { deviceSpoke, hearing } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { takeEngineSpeed } from '../engineSpeed.ts'
import { storeSample } from '../storeSample.ts'
import type { Reply } from './reply.ts'

export function takeReading(reply: Reply): void {
  if (reply.kind === 'other') return
  deviceSpoke()
  if (reply.kind === 'speed') takeEngineSpeed(reply.value)
  else if (reply.kind === 'rpm') obdData.lastTruckRpm = reply.value
  else if (reply.kind === 'vin') takeVin(reply.value)
  else if (reply.kind === 'distance') takeDistance(reply.value)
}

function takeVin(vin: string): void {
  // Another truck has another odometer, which is unknown so far: -1, as the carrier would reckon miles from a 0.
  if (vin && vin !== obdData.lastVIN) Object.assign(obdData, { lastTruckDistance: -1, lastVIN: vin })
  routeSaveWished.emit()
}

/**
 * Takes a higher reading. A lower one is taken as another truck's if it is below the route's odometer, too. Where the route counts by the
 * dashboard, it must also be the engine's own total (`isTotal`).
 */
export function takeDistance(miles: number, { readAt = Date.now(), isTotal = false } = {}): void {
  obdData.odometerBroadcasting = true
  obdData.lastTruckDistanceTimeStamp = readAt
  const isAdjusted = isAdjustEngineOdometer()
  const isBelowRoute = Math.max(routeData.routeODStart ?? 0, routeData.routeODEnd ?? 0) > miles
  if (miles > obdData.lastTruckDistance || ((isTotal || !isAdjusted) && isBelowRoute)) {
    refreshPostExtras(odometerExtras(readAt))
    obdData.lastTruckDistance = miles
  }
  noteSettings({ LAST_TRUCK_DISTANCE: obdData.lastTruckDistance })
  const odometer = isAdjusted ? dashboardOdometer() : obdData.lastTruckDistance
  tellRoute(odometer)
}

function odometerExtras(readAt: number): PostExtras {
  const odometer = getCurrentOdometer()
  const known = odometer && {
    obdodometer: odometer,
    obdodometertime: readAt,
    obdassetid: routeData.routeTractorID,
  }
  return { currentduty: duty.currentDuty, ...known }
}

/** What the dashboard shows now: the reading that the driver has told, and the engine's miles since. 0 while unknown. */
function dashboardOdometer(): number {
  const { currDistance: engineThen, currMileage: dashboardThen } = routeData
  const driven = obdData.lastTruckDistance - (engineThen ?? 0)
  return engineThen && driven > 0 ? Math.round((dashboardThen ?? 0) + driven) : 0
}

/** Stores all that is known by now, whether it is new or not. */
export const storeValues = () =>
  storeSample({ obdtime: hearing.spokeAt, speed: obdData.lastTruckSpeed, rpm: obdData.lastTruckRpm })
