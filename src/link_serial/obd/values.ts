// Takes what an adapter tells of the truck into the engine's record and the day's route.

import { db } from '../../config/db.ts'
import { isAdjustEngineOdometer } from '../../config/facts/engineDevice.ts'
import { noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { refreshPostExtras } from '../../engine/signsOfLife.ts'
import { tellRoute } from '../../engine/values/readings.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import type { PostExtras } from '../../location/serviceOptions.ts'
import { setGpsOdometer } from '../../location/track/gpsOdometer.ts'
import { deviceSpoke, hearing } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { takeEngineSpeed } from '../engineSpeed.ts'
import type { Reply } from './reply.ts'

const told = record(() => ({ gpsOdometerTime: 0 }))

export function takeReading(reply: Reply): void {
  if (reply.kind === 'other') return
  deviceSpoke()
  if (reply.kind === 'speed') takeEngineSpeed(reply.value)
  else if (reply.kind === 'rpm') obdData.lastTruckRpm = reply.value
  else if (reply.kind === 'vin') takeVin(reply.value)
  else if (reply.kind === 'distance') takeDistance(reply.value)
  else if (reply.kind === 'mileage with the lamp on') void setGpsOdometer()
}

function takeVin(vin: string): void {
  // Another truck counts from elsewhere. No reading isn't 0: the carrier would reckon from that.
  if (vin && vin !== obdData.lastVIN) obdData.lastTruckDistance = -1
  obdData.lastVIN = vin
  routeSaveWished.emit()
}

/** `isSure`: also an engine whose distance the driver's dashboard doesn't show may tell less than the route's. */
export function takeDistance(miles: number, { readAt = Date.now(), isSure = false } = {}): void {
  obdData.odometerBroadcasting = true
  obdData.lastTruckDistanceTimeStamp = readAt
  const isAdjusted = isAdjustEngineOdometer()
  const isBelowRoute = Math.max(routeData.routeODStart ?? 0, routeData.routeODEnd ?? 0) > miles
  if (miles > obdData.lastTruckDistance || ((isSure || !isAdjusted) && isBelowRoute)) {
    refreshPostExtras(odometerExtras(readAt))
    obdData.lastTruckDistance = miles
  }
  noteSettings({ LAST_TRUCK_DISTANCE: obdData.lastTruckDistance })
  const odometer = isAdjusted ? dashboardOdometer() : obdData.lastTruckDistance
  tellRoute(odometer)
  tellPositionService()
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

/** It counts on when the engine is silent, and never quite as the engine does. */
function tellPositionService(): void {
  const isOld = isDue(told.gpsOdometerTime, 2 * MINUTE)
  if (isOld) told.gpsOdometerTime = Date.now()
  void setGpsOdometer(isOld ? 'forced' : undefined)
}

/** From the moment at which the driver has told what his dashboard shows. 0 is unknown. */
function dashboardOdometer(): number {
  const { currDistance, currMileage } = routeData
  const driven = obdData.lastTruckDistance - (currDistance ?? 0)
  return currDistance && driven > 0 ? Math.round((currMileage ?? 0) + driven) : 0
}

const INSERT = `INSERT INTO obddata
  (obdtime, speed, rpm, modemsn, vin, dist, lat, lon, city, state, gpstime, odometer)
  VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`

/** What is known by now, whether anything of it is new or not. */
export async function storeValues(): Promise<void> {
  const { lastTruckSpeed, lastTruckRpm, lastOBDLinkSN, lastVIN, lastTruckDistance } = obdData
  await db.write(INSERT, [
    ...[hearing.spokeAt, lastTruckSpeed, lastTruckRpm, lastOBDLinkSN, lastVIN, lastTruckDistance],
    ...[
      lastPosition.lat,
      lastPosition.lon,
      lastPosition.city,
      lastPosition.state,
      lastPosition.at,
      getCurrentOdometer(),
    ],
  ])
}
