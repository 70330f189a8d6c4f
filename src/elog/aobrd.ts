import { isConfigTrue } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { lte } from '../records/carrier/lte.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'

const ALLOWED = 1
const AS_THE_CARRIER_SAYS = -1

/** Whether the older rule for recorders (AOBRD) counts for the day. Under it the driver may edit recorded driving. */
export function isDateAOBRD(day: number): boolean {
  const allowDriveUpdate = isConfigTrue('ALLOW_DRIVE_UPDATE')
  const manifest = routeData.manifest[day]
  // In the white-label build (`vexaeld`), the carrier's permission counts for every day, whatever the day's manifest says.
  if (!manifest || (build.vexaeld && allowDriveUpdate)) return allowDriveUpdate

  const { AllowDriveUpdate } = manifest
  const isAllowedNow =
    allowDriveUpdate && (AllowDriveUpdate === AS_THE_CARRIER_SAYS || day === todayMidnight())
  return AllowDriveUpdate === ALLOWED || isAllowedNow || hasOwnOdometer(manifest)
}

/** Whether the driver enters the day's first and last odometer himself, as the carrier wishes. */
export const entersOdometers = (day: number) => lte.enterOdometerAOBRD !== 0 && isDateAOBRD(day)

/** Only under the older rule does a driver enter these two, so a day that has one stays under that rule. */
const hasOwnOdometer = ({ StartOdometerAOBRD, EndOdometerAOBRD }: Manifest) =>
  Boolean(StartOdometerAOBRD || EndOdometerAOBRD)
