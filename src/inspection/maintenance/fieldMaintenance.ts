import { reactive } from 'vue'
import { isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { calendarOf, instantOf, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { refusalTexts } from '../../engine/motion/formPage.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { storeTrailer } from '../../jobs/made/trailers.ts'
import { pickTrailer } from '../../manifest/fields/pickers.ts'
import { typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { phone } from '../../platform/phone.ts'
import { TRAILER, TRUCK } from '../../records/carrier/referenceLists.ts'
import { routeData } from '../../records/route/routeData.ts'
import { namesTrailers, ONE_TRAILER } from '../record/missingItems.ts'
import { openRecordPage, type RecordToStore } from '../record/recordPage.ts'
import { currentID, NOT_STORED, storeVehicleRecord } from '../record/storeVehicleRecord.ts'
import { openTruckChoice, truckOfRoute } from './truckChoice.ts'

/** The type of a repair among the records about vehicles. */
const REPAIR = 7
const SHORTEST_NOTES = 4
/** A field of the carrier's server, which is the same for every repair. */
const SCHEDULE_TYPE = 1

const emptyRecord = () => ({
  ...truckOfRoute(),
  assetType: isPassengerCarrying() ? TRUCK : (undefined as typeof TRUCK | typeof TRAILER | undefined),
  /** A trailer that the carrier doesn't know is created when the record is stored. */
  trailerAssetName: getAssetNameFromID(routeData.routeTrailerID),
  maintDate: todayMidnight(),
  resolution: '',
  parts: '',
  /** The mechanic's name. */
  resolvedBy: '',
})

/** The page for work that was done on a truck or trailer away from the shop. */
export function openFieldMaintenance() {
  const fldMaint = reactive(emptyRecord())
  const { truckAssetName, odometer, selectTruck } = openTruckChoice(fldMaint, () => {
    // The phone only knows where his own truck stood when he began to write.
    const { at, truck, odometer } = record.page.made
    const { assetType, truckID, maintDate } = fldMaint
    return assetType === TRUCK && truckID === truck && maintDate === setToMidnightTz(at) ? odometer : 0
  })

  async function selectTrailer(): Promise<void> {
    fldMaint.trailerAssetName = (await pickTrailer(routeData.routeTrailerID))?.AN ?? fldMaint.trailerAssetName
  }

  async function getMaintDate(): Promise<void> {
    const { maintDate } = fldMaint
    const picked = await phone.dialogs.pickDate(text('Maintenance Date'), calendarOf(maintDate)).answer
    if (picked === 'cancelled') return
    const day = instantOf(picked)
    if (day > todayMidnight()) return showMessage('Choose a day that has begun.', 'BAD TIME', 'Ok')
    fldMaint.maintDate = day
  }

  const missingItems = () =>
    refusalTexts({
      vehicle: !isVehicleNamed() && 'Missing Asset selection',
      trailer: fldMaint.assetType === TRAILER && namesTrailers(fldMaint.trailerAssetName) && ONE_TRAILER,
      odometer: !(Number(odometer.value) > 0) && 'Missing Odometer',
      notes:
        cleanReason(fldMaint.resolution).trim().length < SHORTEST_NOTES &&
        'Missing or invalid Maintenance Notes',
      mechanic: !cleanReason(fldMaint.resolvedBy).trim() && 'Missing Mechanic Name',
    })

  function isVehicleNamed(): boolean {
    if (fldMaint.assetType === TRAILER) return fldMaint.trailerAssetName.trim() !== ''
    return fldMaint.assetType === TRUCK && truckAssetName.value !== ''
  }

  /** The id of the vehicle; undefined if the phone couldn't store a new trailer. */
  const settleAsset = async (): Promise<number | undefined> =>
    fldMaint.assetType === TRAILER
      ? (await storeTrailer(fldMaint.trailerAssetName.trim()))?.[0]
      : currentID(fldMaint.truckID)

  async function saveFldMaint(record: RecordToStore): Promise<boolean> {
    if (mustWait()) return false
    const assetid = await settleAsset()
    const repair = {
      type: REPAIR,
      logtime: record.time,
      dvirsigtime: record.signedAt,
      pictureid: 0,
      resolution: cleanReason(fldMaint.resolution),
      resolvedby: cleanReason(fldMaint.resolvedBy),
      parts: cleanReason(fldMaint.parts),
      odometer: typedFromDash(Number(odometer.value), assetid ?? 0),
      scheduletype: SCHEDULE_TYPE,
      maindate: fldMaint.maintDate,
    }
    const isStored =
      assetid !== undefined && (await storeVehicleRecord({ ...repair, assetid }, record)) === 'stored'
    if (isStored) showToast('Maintenance was logged.', 'long', 'center')
    else await showMessage(NOT_STORED, 'NOT STORED', 'Ok')
    return isStored
  }

  const record = openRecordPage({
    name: 'fieldmaint2',
    signer: () => fldMaint.resolvedBy,
    form: fldMaint,
    about: () => [routeData.routeTractorID, routeData.routeTrailerID],
    beginsAnew: () => void Object.assign(fldMaint, emptyRecord()),
    missing: missingItems,
    save: saveFldMaint,
    question: ['Do you want to leave without saving your maintenance record?', 'EXIT MAINTENANCE'],
  })

  return {
    ...record,
    fldMaint,
    odometer,
    truckAssetName,
    selectTruck,
    selectTrailer,
    getMaintDate,
  }
}
