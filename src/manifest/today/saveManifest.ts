import { convertOdometerToMiles } from '../../config/facts/measures.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTrailer } from '../../config/lookups/routeVehicle.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { storeTrailer } from '../../jobs/made/trailers.ts'
import { tellNotStored } from '../../jobs/tellNotStored.ts'
import { setGpsOdometerValue } from '../../location/track/gpsOdometer.ts'
import { getCurrentOdometer, type RouteData, routeData } from '../../records/route/routeData.ts'
import { isBackwards } from '../fields/odometerOrder.ts'
import { cleanEntry, onLines } from '../fields/typedOver.ts'
import { editManifest } from './editManifest.ts'

const VIN_LENGTH = 17

type RouteTexts = Pick<
  RouteData,
  | 'truckLicense'
  | 'driverEnteredVin'
  | 'truckNumber'
  | 'trailerLicense'
  | 'trailerVin'
  | 'lteTrailerNumber'
  | 'CoDriverName'
  | 'routeTrackingID'
>
type Typed = RouteTexts & { trailerName: string }
type Odometers = { startOdometerAOBRD: number | ''; endOdometerAOBRD: number | '' }

/** Two trailers have one place in the route: their names stand beside it. */
export const knownTexts = (): Typed => ({
  ...routeData,
  lteTrailerNumber: onLines(routeData.lteTrailerNumber),
  trailerName: hasSeveralTrailers()
    ? routeData.lteTrailerNumber
    : getAssetNameFromID(routeData.routeTrailerID),
})

const hasSeveralTrailers = () => !build.liteVer && routeData.lteTrailerNumber.includes(',')

/** Takes what the driver has typed into today's manifest. False when he has to correct it first. */
export async function saveRouteDetails(
  { trailerName, ...texts }: Partial<Typed>,
  odometers: Odometers,
): Promise<boolean> {
  const [start, end] = [Number(odometers.startOdometerAOBRD), Number(odometers.endOdometerAOBRD)]
  const hasOdometers = entersOdometers(todayMidnight())
  if (hasOdometers && (await isBackwards(start, end))) return false
  const names = cleanEntry(trailerName)
  const trailers = trailerName === undefined ? undefined : await storeTrailer(names)
  if (trailerName !== undefined && !trailers) {
    tellNotStored()
    return false
  }
  if (trailers?.includes(routeData.routeTractorID)) {
    const message = 'You cannot choose the same asset for both Tractor and Trailer'
    await showMessage(message, 'SAME ASSET', 'Ok')
    return false
  }

  editManifest(() => {
    if (trailers) {
      takeTrailer(trailers[0] ?? 0)
      routeData.lteTrailerNumber = trailers.length > 1 ? names : ''
    }
    Object.assign(routeData, cleaned(texts))
    if (hasOdometers)
      Object.assign(routeData, {
        startOdometerAOBRD: convertOdometerToMiles(start),
        endOdometerAOBRD: convertOdometerToMiles(end),
      })
  })
  rememberVehicle()
  // The phone's own count goes on from there.
  void setGpsOdometerValue(getCurrentOdometer())
  return true
}

const cleaned = (texts: Partial<RouteTexts>) =>
  Object.fromEntries(Object.entries(texts).map(([field, value]) => [field, cleanEntry(value)]))

/** For the next time that the driver is asked for them. */
function rememberVehicle(): void {
  const { truckLicense, driverEnteredVin } = routeData
  if (truckLicense) void setConfigSettingsStr('LAST_TRUCK_LICENSE', truckLicense)
  const vins = configText('MY_VIN_LIST')
  if (driverEnteredVin.length !== VIN_LENGTH || vins.includes(driverEnteredVin)) return
  void setConfigSettingsStr('MY_VIN_LIST', vins ? `${vins};${driverEnteredVin}` : driverEnteredVin)
}
