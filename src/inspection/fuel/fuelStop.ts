import { computed, reactive } from 'vue'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { cleanReason, withoutQuotes } from '../../core/text/texts.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { refusalTexts } from '../../engine/motion/formPage.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { setGpsOdometerValue } from '../../location/track/gpsOdometer.ts'
import { findTown } from '../../location/track/lastTown.ts'
import { shownOnDash, typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { FUEL } from '../../records/log/elogRow.ts'
import { fuelDraft } from '../../records/route/fuelDraft.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { currentID, storeVehicleRecord } from '../maintenance/storeVehicleRecord.ts'
import { openTruckChoice, truckOfRoute } from '../maintenance/truckChoice.ts'
import { type Attached, openRecordPage } from '../record/recordPage.ts'
import { assetRecordStored } from '../record/saveInspection.ts'

/** The type of a fuel purchase among the records about vehicles. */
const FUEL_PURCHASE = 1
const SHORTEST_NOTES = 4

/**
 * The page for a purchase of fuel. What the driver types stays there until it is stored, however often he leaves the
 * page.
 */
export function openFuelStop() {
  const truck = reactive(truckOfRoute())
  const { truckAssetName, selectTruck: pickTruck } = openTruckChoice(truck)
  void findTown()

  const own = reactive({
    /** The reading of the truck's dashboard, in the driver's unit; undefined while he leaves the field alone. */
    typedOdometer: undefined as number | '' | undefined,
  })
  const isRoutesTruck = () => truck.truckID === routeData.routeTractorID
  /** The odometer when the page was opened, at the pump. The truck may roll on before the driver saves. */
  let milesAtPump = getCurrentOdometer()
  const knownMiles = () => (isRoutesTruck() ? milesAtPump || (getCurrentOdometer() ?? 0) : 0)
  const fuelOdometer = computed<number | ''>({
    get: () => own.typedOdometer ?? (knownMiles() ? shownOnDash(knownMiles(), truck.truckID) : ''),
    set(typed) {
      own.typedOdometer = typed
    },
  })
  const engineMiles = () =>
    own.typedOdometer === undefined ? knownMiles() : typedFromDash(own.typedOdometer || 0, truck.truckID)

  async function selectTruck(): Promise<void> {
    if (!(await pickTruck()) || routeData.routeTractorID > 0) return
    takeTruck(truck.truckID)
    void saveRouteDetails()
  }

  const missingItems = () =>
    refusalTexts({
      truck: !truckAssetName.value && 'Missing Asset selection',
      gallons: !(Number(fuelDraft.gallons) > 0) && 'Missing # of Gallons',
      notes: areNotesTooShort() && 'Invalid Fuel Notes, must be 4 or more characters',
    })

  async function saveAssets({ time: fuelLogTime }: Attached): Promise<boolean> {
    if (mustWait()) return false
    const assetid = await currentID(truck.truckID)
    const odometer = engineMiles()
    const purchase = {
      assetid,
      type: FUEL_PURCHASE,
      fuelgallons: Number(fuelDraft.gallons),
      odometer,
      logtime: fuelLogTime,
      fuelcost: Number(fuelDraft.fuelCost),
      notes: cleanReason(fuelDraft.fuelNotes),
      routeid: routeData.RouteID,
    }
    const outcome = await storeVehicleRecord(purchase, {
      time: fuelLogTime,
      plan: () => ({ ...NO_CHANGE, inserts: [fuelEvent(fuelLogTime, assetid, odometer)] }),
    })
    if (outcome === 'failed') {
      void saveEldEdits('Insert failed for FuelLog', { type: AUDIT_NOTE })
      await showMessage('There was a problem saving the fuel log.', 'NOT STORED', 'Ok')
    }
    if (outcome !== 'stored') return false

    void saveEldEdits(noteOf(purchase), { type: AUDIT_NOTE })
    const isAhead = isRoutesTruck() && odometer > (getCurrentOdometer() ?? 0)
    if (isAhead && !obdData.odometerBroadcasting) void setGpsOdometerValue(odometer)
    Object.assign(fuelDraft, { gallons: '', fuelCost: '', fuelNotes: '' })
    void storeJobState()
    assetRecordStored.emit()
    showToast('Your fuel stop was saved.', 'long', 'center')
    return true
  }

  return {
    // Nothing has to wait or to be asked about: `fuelDraft` keeps what was typed.
    ...openRecordPage({
      name: 'assets',
      time: Date.now(),
      beginsAnew() {
        milesAtPump = getCurrentOdometer()
        own.typedOdometer = undefined
      },
      staysWithPhoto: true,
      form: fuelDraft,
      entries: [],
      about: () => undefined,
      missing: missingItems,
      save: saveAssets,
    }),
    truckAssetName,
    selectTruck,
    gallons: entry('gallons'),
    fuelCost: entry('fuelCost'),
    fuelNotes: entry('fuelNotes'),
    fuelOdometer,
  }
}

/** An entry of the draft, which keeps texts, for a field that may give a number. */
const entry = (name: keyof typeof fuelDraft) =>
  computed<string | number>({
    get: () => fuelDraft[name],
    set(typed) {
      fuelDraft[name] = String(typed)
    },
  })

function areNotesTooShort(): boolean {
  const { length } = fuelDraft.fuelNotes.trim()
  return length > 0 && length < SHORTEST_NOTES
}

function fuelEvent(fuelLogTime: number, assetid: number, odometer: number) {
  const time = wholeSeconds(fuelLogTime)
  const [city, state] = [lastPosition.city, lastPosition.state].map((name) => withoutQuotes(name).trim())
  return newRow({ status: FUEL, starttime: time, endtime: time, city, state, odometer, assetid })
}

type Purchase = Record<
  'assetid' | 'fuelgallons' | 'odometer' | 'logtime' | 'fuelcost' | 'routeid',
  number
> & {
  notes: string
}

const noteOf = ({ assetid, routeid, fuelcost, odometer, fuelgallons, notes, logtime }: Purchase) =>
  [
    `User created a fuel log for AssetID = ${assetid} and RouteID = ${routeid}`,
    ...[
      lastPosition.lat,
      lastPosition.lon,
      fuelcost,
      odometer,
      fuelgallons,
      notes,
      formatDate(logtime, 'YYYY-MM-DD HH:mm:ss'),
    ],
  ].join(', ')
