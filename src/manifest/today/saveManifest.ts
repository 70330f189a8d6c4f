import { convertOdometerToCountry, convertOdometerToMiles } from '../../config/facts/measures.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTrailer } from '../../config/lookups/routeVehicle.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { storeTrailer, trailerNamed } from '../../jobs/made/trailers.ts'
import { tellNotStored } from '../../jobs/tellNotStored.ts'
import { setGpsOdometerValue } from '../../location/track/gpsOdometer.ts'
import { getCurrentOdometer, type RouteData, routeData } from '../../records/route/routeData.ts'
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
/** The odometers as the driver reads them. */
type Entries = RouteTexts & { trailerName: string; startOdometer: number; endOdometer: number }

/** Two trailers have one place in the route: their names stand beside it. */
export const known = (): Entries => ({
  ...routeData,
  startOdometer: convertOdometerToCountry(routeData.startOdometerAOBRD ?? 0),
  endOdometer: convertOdometerToCountry(routeData.endOdometerAOBRD ?? 0),
  lteTrailerNumber: onLines(routeData.lteTrailerNumber),
  trailerName: hasSeveralTrailers()
    ? routeData.lteTrailerNumber
    : getAssetNameFromID(routeData.routeTrailerID),
})

const hasSeveralTrailers = () => !build.liteVer && routeData.lteTrailerNumber.includes(',')

/** The truck itself, which the carrier may list as a trailer, too. */
export const isOwnTrailer = (names?: string): boolean =>
  cleanEntry(names)
    .split(',')
    .some((name) => name !== '' && trailerNamed(name.trim())?.ID === routeData.routeTractorID)

export const plainVin = (vin: string): string => vin.toUpperCase().replace(/[^0-9A-Z]/g, '')

/** Takes what the driver has typed into today's manifest. False when the phone couldn't store it. */
export async function saveRouteDetails(typed: Partial<Entries>): Promise<boolean> {
  const { trailerName, startOdometer, endOdometer, driverEnteredVin, ...texts } = typed
  const names = cleanEntry(trailerName)
  const trailers = trailerName === undefined ? undefined : await storeTrailer(names)
  if (trailerName !== undefined && !trailers) {
    tellNotStored()
    return false
  }

  editManifest(() => {
    if (trailers) {
      takeTrailer(trailers[0] ?? 0)
      routeData.lteTrailerNumber = trailers.length > 1 ? names : ''
    }
    Object.assign(routeData, cleaned(texts))
    if (driverEnteredVin !== undefined) routeData.driverEnteredVin = plainVin(driverEnteredVin)
    if (startOdometer !== undefined)
      routeData.startOdometerAOBRD = convertOdometerToMiles(Number(startOdometer))
    if (endOdometer !== undefined) routeData.endOdometerAOBRD = convertOdometerToMiles(Number(endOdometer))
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
