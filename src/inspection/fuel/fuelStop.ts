import { reactive } from 'vue'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { cleanReason, withoutQuotes } from '../../core/text/texts.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { refusalTexts } from '../../engine/motion/formPage.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { readDashboard } from '../../papers/odometers/readDashboard.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { FUEL } from '../../records/log/elogRow.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { openTruckChoice, truckOfRoute } from '../maintenance/truckChoice.ts'
import { openRecordPage, type RecordToStore } from '../record/recordPage.ts'
import { assetRecordStored } from '../record/saveInspection.ts'
import { currentID, storeVehicleRecord } from '../record/storeVehicleRecord.ts'

/** The type of a fuel purchase among the records about vehicles. */
const FUEL_PURCHASE = 1
const SHORTEST_NOTES = 4

const emptyPurchase = () => ({
  ...truckOfRoute(),
  gallons: '' as number | '',
  fuelCost: '' as number | '',
  fuelNotes: '',
})

/** The page for a purchase of fuel. It waits until it is stored, however often the driver leaves it. */
export function openFuelStop() {
  const form = reactive(emptyPurchase())
  const { truckAssetName, odometer, selectTruck: pickTruck } = openTruckChoice(form, milesAtPump)
  const record = openRecordPage({
    name: 'assets',
    beginsAnew: () => void Object.assign(form, emptyPurchase()),
    alwaysWaits: true,
    form,
    // He may finish it in another truck.
    about: () => undefined,
    missing: missingItems,
    save: saveAssets,
  })

  const isRoutesTruck = () => form.truckID === routeData.routeTractorID
  /** The truck may roll on before the driver saves, or he may save in another one. */
  function milesAtPump(): number {
    const { truck, odometer } = record.page.made
    if (form.truckID === truck && odometer) return odometer
    return isRoutesTruck() ? (getCurrentOdometer() ?? 0) : 0
  }
  const engineMiles = () =>
    form.typedOdometer === undefined ? milesAtPump() : typedFromDash(form.typedOdometer || 0, form.truckID)

  async function selectTruck(): Promise<void> {
    if (!(await pickTruck()) || routeData.routeTractorID > 0) return
    takeTruck(form.truckID)
    void saveRouteDetails()
  }

  function missingItems() {
    const { length } = form.fuelNotes.trim()
    return refusalTexts({
      truck: !truckAssetName.value && 'Missing Asset selection',
      gallons: !(Number(form.gallons) > 0) && 'Missing # of Gallons',
      notes: length > 0 && length < SHORTEST_NOTES && 'Invalid Fuel Notes, must be 4 or more characters',
    })
  }

  async function saveAssets(record: RecordToStore): Promise<boolean> {
    if (mustWait()) return false
    const { time, made } = record
    const purchase = {
      assetid: await currentID(form.truckID),
      type: FUEL_PURCHASE,
      fuelgallons: Number(form.gallons),
      odometer: engineMiles(),
      logtime: time,
      fuelcost: Number(form.fuelCost),
      notes: cleanReason(form.fuelNotes),
      routeid: routeData.RouteID,
    }
    const outcome = await storeVehicleRecord(purchase, {
      ...record,
      inLog: { time, plan: () => ({ ...NO_CHANGE, inserts: [fuelEvent(purchase, made)] }) },
    })
    if (outcome === 'failed') {
      void saveEldEdits('Insert failed for FuelLog', { type: AUDIT_NOTE })
      await showMessage('There was a problem saving the fuel log.', 'NOT STORED', 'Ok')
    }
    if (outcome !== 'stored') return false

    void saveEldEdits(noteOf(purchase, made), { type: AUDIT_NOTE })
    if (isRoutesTruck()) readDashboard(purchase.odometer)
    assetRecordStored.emit()
    showToast('Your fuel stop was saved.', 'long', 'center')
    return true
  }

  return { ...record, form, truckAssetName, selectTruck, odometer }
}

type Purchase = Record<
  'assetid' | 'fuelgallons' | 'odometer' | 'logtime' | 'fuelcost' | 'routeid',
  number
> & {
  notes: string
}
type Made = RecordToStore['made']

function fuelEvent({ logtime, assetid, odometer }: Purchase, { lat, lon, ...town }: Made) {
  const time = wholeSeconds(logtime)
  const [city, state] = [town.city, town.state].map((name) => withoutQuotes(name).trim())
  const place = { lat: String(lat), lon: String(lon), city, state }
  return newRow({ status: FUEL, starttime: time, endtime: time, ...place, odometer, assetid })
}

const noteOf = (purchase: Purchase, { lat, lon }: Made) => {
  const { assetid, routeid, fuelcost, odometer, fuelgallons, notes, logtime } = purchase
  return [
    `User created a fuel log for AssetID = ${assetid} and RouteID = ${routeid}`,
    ...[lat, lon, fuelcost, odometer, fuelgallons, notes, formatDate(logtime, 'YYYY-MM-DD HH:mm:ss')],
  ].join(', ')
}
