// The position service counts the way itself, from the odometer that it was last told.
import { countsOn } from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount } from '../../config/lookups/routeOdometers.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { KM_CONV } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'

export const gpsOdometer = record(() => ({
  gpsOdometerIntialized: false,
  /** Whose way it counts; 0 for no truck in particular. */
  countsForTruck: 0,
}))

/** Tells it the route's odometer: once, unless forced. */
export async function setGpsOdometer(forceInit?: 'forced'): Promise<void> {
  if (!phone.backgroundPosition) return
  if (forceInit) gpsOdometer.gpsOdometerIntialized = false
  const miles = getCurrentOdometer()
  if (!gpsOdometer.gpsOdometerIntialized && miles !== null) await initialize(miles, 'setGpsOdometer')
}

/** Tells it an odometer that the driver has entered. */
export async function setGpsOdometerValue(miles: number | null): Promise<void> {
  if (miles) await initialize(miles, 'setGpsOdometerValue')
}

/** While the engine of the route's truck tells no odometer, the service's count is the route's. */
export function takeGpsOdometer(meters: number): void {
  if (doesEngineCount()) return
  if (countsForOtherTruck()) {
    void tellGpsOdometer(getCurrentOdometer() ?? 0, 'another truck')
    return
  }
  gpsOdometer.countsForTruck = routeData.routeTractorID
  const miles = Math.round(meters / (KM_CONV * 1000))
  const known = getCurrentOdometer() ?? 0
  // Nobody drives backwards, or that far: the service hasn't been told this odometer yet.
  if (miles < known || (known > 0 && !countsOn(known, miles))) void setGpsOdometer('forced')
  else if (miles > 0) countTo(miles)
}

/** After a restart it has counted on for the truck of that time. */
export function countsFor(truck: number): void {
  gpsOdometer.countsForTruck ||= truck
}

const countsForOtherTruck = () =>
  gpsOdometer.countsForTruck > 0 && gpsOdometer.countsForTruck !== routeData.routeTractorID

async function initialize(miles: number, operation: string): Promise<void> {
  const isTold = await tellGpsOdometer(miles, operation)
  if (isTold && miles !== 0) gpsOdometer.gpsOdometerIntialized = true
}

/** False when the service may count on from an older one. */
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
