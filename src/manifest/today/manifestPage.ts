import { companyHasFobs, plainVin } from '../../config/lookups/assets.ts'
import { selectVin } from '../../config/lookups/pickers.ts'
import { takeCoDriver } from '../../config/lookups/routePapers.ts'
import { takeTrailer, takeTruck } from '../../config/lookups/routeVehicle.ts'
import { build } from '../../core/build.ts'
import { isPageOpen, popPage } from '../../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { scanBarcode } from '../../core/screen/scanBarcode.ts'
import { SECOND } from '../../core/text/units.ts'
import { validateVin } from '../../core/text/validation.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { openForm, refusalTexts } from '../../engine/motion/formPage.ts'
import { text } from '../../i18n/text.ts'
import { trailerNamed } from '../../jobs/made/trailers.ts'
import { forgetChanges } from '../../papers/changedByCarrier.ts'
import { openManifestOdometers } from '../../papers/odometers/manifestOdometers.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getActiveJobs, getAssetList } from '../../server/lists/companyLists.ts'
import { syncWanted } from '../../server/syncWanted.ts'
import { backwards } from '../fields/odometerOrder.ts'
import { pickCoDriver, pickTrailer, pickTruck } from '../fields/pickers.ts'
import { typedOver } from '../fields/typedOver.ts'
import { closeManifest } from './closeManifest.ts'
import { giveDeviceTime } from './deviceTime.ts'
import { changeTruck, editManifest, NO_TRAILER } from './editManifest.ts'
import { isOwnTrailer, known, saveManifest } from './saveManifest.ts'
import { openTruckFinder } from './truckFinder.ts'

/**
 * Today's truck, trailer, co-driver and document. What the driver picks from a list counts at once; what he types counts
 * when he leaves the page with "Done".
 */
export function openManifest() {
  // Even if truck and trailer stay the same, this fills empty plates and VINs from the carrier's list.
  if (!build.liteVer) takeTruck(tabletPair.assetID || routeData.routeTractorID)
  takeTrailer(routeData.routeTrailerID)
  forgetChanges()
  void getAssetList()
  void getActiveJobs()
  if (!routeData.RouteID) void leaveWithoutRoute()

  const { typed, shown, fieldOf, forget } = typedOver(known)
  const odometers = openManifestOdometers()
  const finder = openTruckFinder(useTruck)
  const endDeviceTime = giveDeviceTime()
  if (companyHasFobs() && !build.liteVer) finder.findTrucks({ inBackground: true })

  function useTruck(truck: number): void {
    forget('truckLicense', 'driverEnteredVin', 'truckNumber')
    changeTruck(truck)
  }

  /** If the driver picks another truck, his trailer stays with the old one. It is there if he picks that again: the other may have been a slip. */
  const trailers = new Map<number, typeof NO_TRAILER>()
  async function selectTruck(): Promise<void> {
    const truck = await pickTruck(routeData.routeTractorID)
    if (truck === undefined || truck === routeData.routeTractorID) return
    finder.stop()
    forget('truckLicense', 'driverEnteredVin', 'truckNumber', 'trailerName', 'trailerLicense', 'trailerVin')
    trailers.set(routeData.routeTractorID, { ...routeData })
    changeTruck(truck, trailers.get(truck) ?? NO_TRAILER)
  }

  async function selectTrailer(): Promise<void> {
    const trailer = await pickTrailer(routeData.routeTrailerID)
    if (!trailer) return
    typed.trailerName = trailer.AN
    changeTrailername()
  }

  /** Another trailer has another plate and VIN. */
  function changeTrailername(): void {
    const trailer = trailerNamed(shown('trailerName'))
    Object.assign(typed, { trailerLicense: trailer?.LP ?? '', trailerVin: trailer?.VIN ?? '' })
  }

  async function selectCoDriver(): Promise<void> {
    const coDriver = await pickCoDriver()
    if (coDriver === undefined || coDriver === routeData.routeCoDriverID) return
    editManifest(() => takeCoDriver(coDriver))
  }

  async function chooseVin(): Promise<void> {
    const vin = await selectVin()
    if (vin !== undefined) typed.driverEnteredVin = vin
  }

  async function barcodeScanTrackingID(): Promise<void> {
    syncWanted.emit({ quiet: true, force: true })
    const scanned = await scanBarcode()
    if (scanned !== undefined) typed.routeTrackingID = scanned
  }

  /** Only what the driver has typed is checked: a VIN from the carrier's list isn't doubted. */
  const missing = () =>
    refusalTexts({
      driverEnteredVin:
        !!typed.driverEnteredVin &&
        !validateVin(plainVin(typed.driverEnteredVin)) &&
        'You have entered an invalid vehicle VIN',
      trailerName:
        isOwnTrailer(typed.trailerName) && 'You cannot choose the same asset for both Tractor and Trailer',
      endOdometer:
        entersOdometers(todayMidnight()) && backwards(shown('startOdometer'), shown('endOdometer')),
    })

  async function save(): Promise<boolean> {
    modalDisplay(text('Saving . . .'), 10 * SECOND)
    return saveManifest(typed).finally(modalHideTry)
  }

  return {
    ...openForm({
      name: isPageOpen('routedetails-lite') ? 'routedetails-lite' : 'routedetails',
      form: typed,
      about: () => [todayMidnight(), routeData.routeTractorID],
      missing,
      save,
    }),
    odometers,
    finder,
    fieldOf,
    selectTruck,
    selectTrailer,
    changeTrailername,
    selectCoDriver,
    chooseVin,
    barcodeScanTrackingID,
    close() {
      finder.stop()
      endDeviceTime()
      closeManifest()
    },
  }
}

/** Seldom needed: the day's route is there half a minute after the app's start, also without a network. */
async function leaveWithoutRoute(): Promise<void> {
  await popPage()
  await showMessage('There is no route loaded.', 'ROUTE DETAILS', 'Ok')
}
