// The phone's position service has an odometer of its own. The app sets it, and the service counts on by its positions.
import { countsOn } from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount } from '../../config/lookups/routeOdometers.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'

export const gpsOdometer = record(() => ({
  gpsOdometerIntialized: false,
  /** The truck whose odometer the service counts; 0 if it was told none. */
  countsForTruck: 0,
  correctedAt: 0,
}))

/** Sets the service's odometer to the route's: once in a run, unless `forced`. */
export async function setGpsOdometer(forceInit?: 'forced'): Promise<void> {
  if (!phone.backgroundPosition) return
  if (forceInit) gpsOdometer.gpsOdometerIntialized = false
  const miles = getCurrentOdometer()
  if (!gpsOdometer.gpsOdometerIntialized && miles !== null) await initialize(miles, 'setGpsOdometer')
}

/**
 * Call it whenever an engine has told its odometer. The service never counts quite as the engine does, so every 2 minutes it is set right.
 * While it counts the route's miles itself, it would lose a part of a mile each time.
 */
export function correctGpsOdometer(): void {
  if (!doesEngineCount() || !isDue(gpsOdometer.correctedAt, 2 * MINUTE)) return
  gpsOdometer.correctedAt = Date.now()
  void setGpsOdometer('forced')
}

/** Sets the service's odometer to what the driver has entered. */
export async function setGpsOdometerValue(miles: number | null): Promise<void> {
  if (miles) await initialize(miles, 'setGpsOdometerValue')
}

/** The service's odometer has come: it becomes the route's, unless the truck's engine tells one. */
export function takeGpsOdometer(meters: number): void {
  if (doesEngineCount()) return
  if (countsForOtherTruck()) {
    void tellGpsOdometer(getCurrentOdometer() ?? 0, 'another truck')
    return
  }
  gpsOdometer.countsForTruck = routeData.routeTractorID
  const miles = Math.round(meters / (KM_CONV * 1000))
  const known = getCurrentOdometer() ?? 0
  // The truck can't have driven backwards, or that far. So the service still counts from an older odometer, and gets the route's.
  if (miles < known || (known > 0 && !countsOn(known, miles))) void setGpsOdometer('forced')
  else if (miles > 0) countTo(miles)
}

/**
 * Call it with the former `truck` when the route gets another one. After a restart, the app doesn't know for which truck the service
 * counts: it was the former one.
 */
export function gpsOdometerCountsFor(truck: number): void {
  gpsOdometer.countsForTruck ||= truck
}

const countsForOtherTruck = () =>
  gpsOdometer.countsForTruck > 0 && gpsOdometer.countsForTruck !== routeData.routeTractorID

async function initialize(miles: number, operation: string): Promise<void> {
  const isTold = await tellGpsOdometer(miles, operation)
  if (isTold && miles !== 0) gpsOdometer.gpsOdometerIntialized = true
}

/** Sets the service's odometer. False if it failed: the service may count on from an older one. */
export async function tellGpsOdometer(miles: number, operation: string): Promise<boolean> {
  if (!phone.backgroundPosition) return false
  const truck = routeData.routeTractorID
  try {
    await phone.backgroundPosition.setOdometer(miles * KM_CONV * 1000)
    gpsOdometer.countsForTruck = truck
    return true
  } catch {
    deviceLog(
      `${operation}: Set odometer failed to fetch current location.  Odometer was successfully applied though`,
    )
    return false
  }
}
