// The position service counts the way itself, from the odometer that it was last told.
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { KM_CONV } from '../core/units.ts'
import { phone } from '../platform/phone.ts'
import { getCurrentOdometer } from '../records/work/routeData.ts'

export const gpsOdometer = record(() => ({ gpsOdometerIntialized: false }))

/** Tells it the route's odometer: once, unless forced. */
export async function setGpsOdometer(forceInit?: 'forced'): Promise<void> {
  if (!phone.backgroundPosition) return
  if (forceInit) gpsOdometer.gpsOdometerIntialized = false
  const miles = getCurrentOdometer()
  if (!gpsOdometer.gpsOdometerIntialized && miles !== null) await tell(miles, 'setGpsOdometer')
}

/** Tells it an odometer that the driver has entered. */
export async function setGpsOdometerValue(miles: number | null): Promise<void> {
  if (miles) await tell(miles, 'setGpsOdometerValue')
}

async function tell(miles: number, operation: string): Promise<void> {
  if (!phone.backgroundPosition) return
  try {
    await phone.backgroundPosition.setOdometer(miles * KM_CONV * 1000)
    if (miles !== 0) gpsOdometer.gpsOdometerIntialized = true
  } catch {
    deviceLog(
      `${operation}: Set odometer failed to fetch current location.  Odometer was successfully applied though`,
    )
  }
}
