import { convertOdometerToCountry, convertOdometerToMiles } from '../../config/facts/measures.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { remember } from '../../config/lookups/pickers.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { nameCoDriver, takePapers, type WrittenPapers } from '../../config/lookups/routePapers.ts'
import { takeTrailer } from '../../config/lookups/routeVehicle.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { cleanEntry, onLines } from '../../core/text/texts.ts'
import { VIN_LENGTH } from '../../core/text/validation.ts'
import { storeTrailer, trailerNamed } from '../../jobs/made/trailers.ts'
import { tellNotStored } from '../../jobs/tellNotStored.ts'
import { routeData } from '../../records/route/routeData.ts'
import { editManifest } from './editManifest.ts'

/** What the page shows. The odometers are in the driver's units. */
type Entries = WrittenPapers & {
  CoDriverName: string
  trailerName: string
  startOdometer: number
  endOdometer: number
}

/** The route has a place for one trailer. If there are two, their names stand in `lteTrailerNumber`. */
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

/** The carrier may list the truck itself as a trailer, too: then the driver may not choose it as one. */
export const isOwnTrailer = (names?: string): boolean =>
  cleanEntry(names)
    .split(',')
    .some((name) => name !== '' && trailerNamed(name.trim())?.ID === routeData.routeTractorID)

/** Takes what the driver has typed into today's manifest. False when the phone couldn't store it. */
export async function saveManifest(typed: Partial<Entries>): Promise<boolean> {
  const { trailerName, startOdometer, endOdometer, CoDriverName, ...papers } = typed
  const names = cleanEntry(trailerName)
  const trailers = trailerName === undefined ? undefined : await storeTrailer(names)
  if (trailerName !== undefined && !trailers) {
    tellNotStored()
    return false
  }

  editManifest(() => {
    if (trailers) {
      takeTrailer(trailers[0] ?? 0)
      takePapers({ lteTrailerNumber: trailers.length > 1 ? names : '' })
    }
    takePapers(papers)
    if (CoDriverName !== undefined) nameCoDriver(CoDriverName)
    if (startOdometer !== undefined)
      setOdometers({ startOdometerAOBRD: convertOdometerToMiles(Number(startOdometer)) })
    if (endOdometer !== undefined)
      setOdometers({ endOdometerAOBRD: convertOdometerToMiles(Number(endOdometer)) })
  })
  rememberVehicle()
  return true
}

/** Remembers plate and VIN, to offer them when the driver is asked for them next time. */
function rememberVehicle(): void {
  const { truckLicense, driverEnteredVin } = routeData
  if (truckLicense) void setConfigSettingsStr('LAST_TRUCK_LICENSE', truckLicense)
  if (driverEnteredVin.length === VIN_LENGTH) void remember('MY_VIN_LIST', driverEnteredVin)
}
