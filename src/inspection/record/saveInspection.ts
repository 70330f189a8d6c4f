import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTrailer, takeTruck } from '../../config/lookups/routeVehicle.ts'
import { configText, settingRows, storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { fromJson } from '../../core/values.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { currentLogDate, getTruckLogData } from '../../elog/day/shownDay.ts'
import { saveEldEdits } from '../../elog/events/eldEvents.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { storeTrailer } from '../../jobs/made/trailers.ts'
import { momentNow } from '../../location/moment.ts'
import { readDashboard } from '../../papers/odometers/readDashboard.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { getELDSummary } from '../../papers/summaries/daySummaries.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { processMidnight } from '../../recording/day/midnight.ts'
import { type DayInspection, isEntryOf, storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { CANADIAN_PRE_TRIP, TRAILER_PRE_TRIP, TRUCK_PRE_TRIP } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'
import { isCanadianForm } from './comment.ts'
import { dayOf, type InspectionForm, type Place } from './form.ts'
import {
  assetRecord,
  planInspection,
  type ReadyInspection,
  statusOf,
  summaryEntry,
} from './inspectionRows.ts'
import { storeVehicleRecord } from './storeVehicleRecord.ts'
import { TRAILER_ALONE } from './usCheckList.ts'

const { after } = ownTimers()

const NOT_STORED =
  'The phone could not store your inspection. Nothing is lost: please free some space and save it again.'

export const assetRecordStored = signal()

type Inspected = Pick<ReadyInspection, 'form' | 'assetID' | 'trailerID'>

/**
 * Stores a complete inspection in the log, in the day's summary and for the carrier. False if it isn't stored: the
 * driver has been told why.
 */
export async function saveInspection(filled: InspectionForm, draftGone: Statement[] = []): Promise<boolean> {
  // On a phone that has just woken up, today may still lack its summary. The driver's remarks are kept there.
  void processMidnight()
  const ready = await readyToStore(filled)
  if (!ready) {
    await showMessage(NOT_STORED, 'NOT STORED', 'Ok')
    return false
  }
  const day = dayOf(filled)
  const { form, assetID, trailerID, place: made, summaryEntries } = ready
  const inspected: Inspected = { form, assetID, trailerID }
  let plan = NO_CHANGE
  const outcome = await storeVehicleRecord(assetRecord(ready), {
    made,
    draftGone: [
      ...draftGone,
      ...(form.isPresent ? settingRows({ INSPECTED_VEHICLE: JSON.stringify(inspected) }) : []),
    ],
    inLog: {
      time: day,
      evenCertified: form.resolutionPage,
      plan(rows) {
        plan = planInspection(rows, ready)
        return plan
      },
      // Only the summary holds the driver's remarks, and an officer may ask for them before the carrier has them.
      async beforehand() {
        tellInSummary(day, ready)
        await storeJobState('forced')
      },
    },
  })
  if (outcome !== 'stored') storeELDSummary(day, { Inspections: summaryEntries })
  if (outcome === 'failed') await showMessage(NOT_STORED, 'NOT STORED', 'Ok')
  if (outcome !== 'stored') return false

  tellInSummary(day, ready, plan)
  // The log on the screen takes the remarks from the summary.
  if (day === currentLogDate()) await getTruckLogData()
  if (filled.isPresent) void takeVehicle(ready).then(() => storeSettings({ INSPECTED_VEHICLE: '' }))
  tellEverybody(day, plan)
  return true
}

/** Undefined if the phone couldn't store a new trailer that the driver has named. */
async function readyToStore(form: InspectionForm): Promise<ReadyInspection | undefined> {
  const name = form.trailerAssetName.trim()
  const inspectsTrailer = form.assetType === TRAILER_ALONE
  const namesTrailer = name !== '' && (inspectsTrailer || isCanadianForm(form))
  const [trailerID = 0] = (namesTrailer && (await storeTrailer(name))) || []
  if (namesTrailer && !trailerID) return undefined

  // A truck that was made on the phone may have got the carrier's id while the form was open.
  const truckID = carriersIDIn(await carriersIDs())(form.inspectionID ?? 0)
  const day = dayOf(form)
  const summary = summaryOf(day)
  const assetID = inspectsTrailer ? trailerID : truckID
  // If the app was killed while it stored this inspection, the summary may have it already.
  const isOwn = isEntryOf({
    inspectiontime: String(form.inspectionTime),
    inspectionassetid: assetID,
    status: statusOf(form),
  })
  return {
    form,
    assetID,
    trailerID,
    summaryEntries: summary?.Inspections.filter((entry) => !isOwn(entry)) ?? [],
    place: withoutApostrophes(form.place ?? momentNow()),
    routeTractorID: !inspectsTrailer && isPreTrip(form) ? truckID : routeData.routeTractorID,
    routeID: day === todayMidnight() ? routeData.RouteID : summary?.LogID || routeData.RouteID,
    trailerLicense: routeData.trailerLicense,
  }
}

const PRE_TRIPS = [TRUCK_PRE_TRIP, TRAILER_PRE_TRIP, CANADIAN_PRE_TRIP]
const isPreTrip = (form: InspectionForm) => PRE_TRIPS.includes(statusOf(form))

const withoutApostrophes = ({ city, state, ...position }: Place): Place => ({
  ...position,
  city: city.replaceAll("'", '').trim(),
  state: state.replaceAll("'", '').trim(),
})

function tellInSummary(day: number, ready: ReadyInspection, { deletes }: DayPlan = NO_CHANGE): void {
  const entry = summaryEntry(ready)
  const isReplaced = (entry: DayInspection) => deletes.some((row) => isEntryOf(row)(entry))
  storeELDSummary(day, {
    Inspections: [...ready.summaryEntries.filter((other) => !isReplaced(other)), entry],
  })
}

/**
 * After a pre-trip inspection the driver drives that vehicle today. A post-trip inspection changes nothing, as it may
 * be that of the truck he has just left.
 */
async function takeVehicle({ form, assetID, trailerID }: Inspected): Promise<void> {
  if (form.assetType === TRAILER_ALONE) {
    if (isPreTrip(form)) takeTrailer(trailerID)
  } else {
    if (isPreTrip(form)) takeTruck(assetID)
    if (assetID === routeData.routeTractorID) readDashboard(form.inspectOD ?? 0)
  }
  await saveRouteDetails()
}

/** The last run of the app may have ended between an inspection and the route that follows from it. */
export async function takeInspectedVehicle(): Promise<void> {
  const inspected = fromJson(configText('INSPECTED_VEHICLE')) as Inspected | undefined
  if (!inspected) return
  const carriersID = carriersIDIn(await carriersIDs())
  const [assetID, trailerID] = [inspected.assetID, inspected.trailerID].map(carriersID)
  if (dayOf(inspected.form) === todayMidnight()) await takeVehicle({ ...inspected, assetID, trailerID })
  await storeSettings({ INSPECTED_VEHICLE: '' })
}

function tellEverybody(day: number, { inserts: [{ starttime, inspectionassetid }] }: DayPlan): void {
  const note = `Add asset inspection at ${formatDate(starttime, 'MM/DD/YYYY HH:mm')} for asset ${getAssetNameFromID(inspectionassetid ?? 0)}`
  void saveEldEdits(note, { logDate: day })
  assetRecordStored.emit()
  // The carrier gets the inspection first, so that its summary of the day tells it, too.
  after('day summaries', 10 * SECOND, () => void getELDSummary())
  showToast('Your inspection was saved.', 'long', 'center')
}
