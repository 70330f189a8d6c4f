// An inspection becomes three things: a row of the log, an entry of the day's summary, and a record for the carrier's
// workshop.
import { build } from '../../core/build.ts'
import { cleanKeepCRLF, cleanReason } from '../../core/text/texts.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { covers, type DayPlan, type Span, tellsTime } from '../../elog/rows/dayRows.ts'
import { truckAt } from '../../elog/rows/dutyRow.ts'
import { isSameEvent } from '../../elog/rows/heard.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { type DayInspection, isEntryOf } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, INSPECTIONS } from '../../records/log/elogRow.ts'
import type { CanadianCheckItem, UsCheckItem } from '../../records/route/inspection.ts'
import { commentOf, isCanadianForm } from './comment.ts'
import { countNeedsAttention, defectsOf, inspectedItems } from './defects.ts'
import type { InspectionForm, Place } from './form.ts'
import { TRAILER_ALONE } from './usCheckList.ts'

/** A complete form with the ids of its vehicles, and all else that the rows need. */
export type ReadyInspection = {
  form: InspectionForm
  assetID: number
  /** The trailer on a Canadian form; 0 for none. */
  trailerID: number
  /** The entries that the day's summary has already. */
  summaryEntries: DayInspection[]
  place: Place
  routeTractorID: number
  routeID: number
  trailerLicense: string
}

/**
 * The status of the inspection's row in the log. A US form's `trip` is 2 before the trip and 3 after it: 6 and 7 for a truck, 8 and 9 for a
 * trailer. A Canadian form's is 1 and 2: 101 and 102.
 */
export function statusOf(form: InspectionForm): number {
  const trip = form.trip ?? 0
  if (isCanadianForm(form)) return trip + 100
  return trip + (form.assetType === TRAILER_ALONE ? 6 : 4)
}

/**
 * The duty at the time of the inspection. That time is cut to whole seconds, so a duty that began in the same second
 * counts, too. On a day without duties it is the minute of the inspection.
 */
function dutyOf(rows: ElogRow[], { dutyRow, inspectionTime }: InspectionForm): Span {
  return (
    dutyRow ??
    rows.filter(tellsTime).findLast(({ starttime }) => starttime < inspectionTime + SECOND) ?? {
      starttime: inspectionTime,
      endtime: inspectionTime + MINUTE,
    }
  )
}

/**
 * Plans the row of an inspection, which covers the duty in which it was made; if that still runs, until now. A second
 * inspection of the same vehicle in the time of that row replaces the first, unless its trailer was another one.
 */
export function planInspection(rows: ElogRow[], ready: ReadyInspection): DayPlan {
  const { form, assetID, trailerID, summaryEntries, place } = ready
  const status = statusOf(form)
  const duty = dutyOf(rows, form)
  const over = rows.filter((row) => INSPECTIONS.includes(row.status) && covers(row, duty))
  // The server tells two inspections of one duty apart by their ends.
  const endtime = over.length > 0 ? Math.max(...over.map((row) => row.endtime)) + MINUTE : duty.endtime
  // In the lite edition all trailers have one id. Only the names that the driver types tell them apart.
  const typed = (name = '') => (build.liteVer ? cleanReason(name) : '')
  const isOfTrailer = (row: ElogRow) => {
    const { AssetID2, TrailerName } = summaryEntries.find(isEntryOf(row)) ?? {}
    return (AssetID2 || trailerID) === trailerID && typed(TrailerName) === typed(form.trailerAssetNameLite)
  }
  const isSecond = (row: ElogRow) =>
    row.status === status &&
    row.inspectionassetid === assetID &&
    isOfTrailer(row) &&
    row.starttime === duty.starttime &&
    form.inspectionTime < row.endtime
  const isReplaced = (row: ElogRow) =>
    isSecond(row) || (form.replaces !== undefined && isSameEvent(row, form.replaces))

  const row = newRow({
    status,
    starttime: duty.starttime,
    endtime,
    inspectiontime: String(form.inspectionTime),
    inspectionassetid: assetID,
    assetid: form.isPresent ? ready.routeTractorID : truckAt(rows, duty.starttime),
    odometer: form.inspectOD ?? 0,
    defects: String(countNeedsAttention(form)),
    lat: String(place.lat),
    lon: String(place.lon),
    city: place.city,
    state: place.state,
  })
  return { ...NO_CHANGE, inserts: [row], deletes: form.resolutionPage ? [] : rows.filter(isReplaced) }
}

export function summaryEntry({ form, assetID, trailerID, place }: ReadyInspection): DayInspection {
  const ofCanada = { AssetID2: trailerID, DefectList: defectsOf(form).map(({ ID }) => ID) }
  return {
    InspTime: form.inspectionTime,
    DutyStatus: statusOf(form),
    AssetID: assetID,
    AssetType: form.assetType ?? 0,
    ODReading: form.inspectOD ?? 0,
    Defects: countNeedsAttention(form),
    Comment: commentOf(form),
    TrailerName: form.trailerAssetNameLite,
    Location: `${place.city}, ${place.state}`,
    Lat: String(place.lat),
    Lon: String(place.lon),
    ...(isCanadianForm(form) && ofCanada),
  }
}

export function assetRecord(ready: ReadyInspection) {
  const { form, place } = ready
  const isCanadian = isCanadianForm(form)
  return {
    assetid: ready.assetID,
    ...(isCanadian && { assetid2: ready.trailerID || null }),
    type: isCanadian ? statusOf(form) : (form.trip ?? 0),
    odometer: form.inspectOD ?? 0,
    logtime: form.inspectionTime,
    routeid: ready.routeID || null,
    inspectitems: inspectitems(form, place),
    pictureid: '',
    dvirsigtime: form.signedAt,
    trailername: cleanReason(form.trailerAssetNameLite),
    trailerlicense: cleanReason(ready.trailerLicense),
  }
}

/** The carrier's server reads this text by just these names. The comment loses what the server doesn't take, as its colons. */
const inspectitems = (form: InspectionForm, { city, state }: Place) =>
  JSON.stringify({
    checkList: inspectedItems(form).map(checked),
    comments: cleanKeepCRLF(commentOf(form)),
    postInspection: form.postInspection,
    trip: form.trip,
    ...(city && { inspectionLoc: `${city}, ${state}` }),
  })

const checked = (item: UsCheckItem | CanadianCheckItem) =>
  'dbfield' in item
    ? { ok: Number(item.ok), dbfield: item.dbfield }
    : { ok: Number(item.ok), ID: item.ID, defectLevel: item.defectLevel }
