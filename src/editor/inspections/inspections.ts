/*
 * Adds, shows, removes, replaces and resolves inspections of the shown day. Adding, showing and
 * resolving do nothing while the motion gate holds. New inspections go through one shared page,
 * whose options carry the time, the duty they belong to and what is already known. The details
 * panel gets removal and replacement as callbacks, and both ask for confirmation before they act.
 * Removal changes the log first and the day's summary after it.
 */
import { getVehicleType, isCanadian } from '../../config/facts/ruleChoices.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { todayMidnight, wholeSeconds } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { eldEdit, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isSameEvent } from '../../elog/rows/heard.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import type { InspectionOptions } from '../../inspection/record/form.ts'
import { getELDSummary } from '../../papers/summaries/daySummaries.ts'
import { eLogData, type InspectionItem, type LogItem } from '../../records/log/eLogData.ts'
import { isEntryOf, storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import {
  CANADIAN_POST_TRIP,
  CANADIAN_PRE_TRIP,
  type ElogRow,
  TRUCK_POST_TRIP,
  TRUCK_PRE_TRIP,
} from '../../records/log/elogRow.ts'
import { editDay } from '../exemptions/editDay.ts'
import { closePanel, showPanel } from '../panels.ts'
import { dvirTime, resolutionTime } from './dvirTime.ts'
import InspectionDetails from './InspectionDetails.vue'

const TITLE = 'MODIFY INSPECTIONS'

const spanOf = ({ startTime, endTime }: LogItem) => ({ starttime: startTime, endtime: endTime })
/**
 * The given options are spread last, so a title of the caller's own wins over "DVIR".
 */
const openInspection = (options: InspectionOptions & Record<string, unknown>) =>
  pushPage(isCanadian() ? 'inspectionca' : 'inspection', { title: 'DVIR', ...options })

export async function inspectionForLog(row: LogItem): Promise<void> {
  if (mustWait()) return
  const day = eLogData.currentLogDate
  // Both conditions are needed, because the last duty of a past day is over. Only the last one of
  // today still runs.
  const isRunning = day === todayMidnight() && eLogData.items.at(-1)?.startTime === row.startTime
  const { lat, lon, city, state } = row
  // That of the running duty is the one that the menu opens.
  if (isRunning) await openInspection({ inspTime: wholeSeconds(Date.now()) })
  else
    await openInspection({
      inspTime: dvirTime(row, eLogData.elogInspItems),
      dutyRow: spanOf(row),
      known: { lat, lon, city, state },
    })
}

/** Opens an inspection of the shown day. The driver can remove or replace it there. */
export async function showInspectionDetails(inspection: InspectionItem, row: LogItem): Promise<void> {
  if (mustWait()) return
  // A resolution that was entered on another phone comes with the carrier's summaries.
  void getELDSummary().then(() => getTruckLogData())
  // Fixed when the panel opens, so that both buttons act on this day even if another one is shown
  // by then.
  const day = eLogData.currentLogDate
  await showPanel({
    view: InspectionDetails,
    props: {
      inspection,
      remove: () => removeInspection(day, inspection),
      replace: () => replaceInspection(day, inspection, row),
    },
  })
}

/** From the log and from the day's summary, unless the log refuses. */
async function removeInspection(day: number, inspection: InspectionItem): Promise<void> {
  if (!(await agrees('Are you sure you want to remove this inspection?'))) return
  await closePanel()
  // The plan works on the rows that editDay hands in, so the inspection is found by isSameEvent
  // and not by object identity.
  const plan = (rows: ElogRow[]) => ({
    ...NO_CHANGE,
    deletes: rows.filter((row) => isSameEvent(row, inspection.row)),
  })
  const alongside = [eldEdit(textOf('Removed', inspection, vehicleOf(inspection)), { logDate: day })]
  // The log goes first. If it refuses, the summary keeps its entry and the two still agree.
  if (!(await editDay(day, plan, { alongside }))) return
  const isEntry = isEntryOf(inspection.row)
  // A day without a summary counts as one without inspections, so an empty list is stored.
  const entries = summaryOf(day)?.Inspections ?? []
  storeELDSummary(day, { Inspections: entries.filter((entry) => !isEntry(entry)) })
}

async function replaceInspection(day: number, inspection: InspectionItem, row: LogItem): Promise<void> {
  if (!(await agrees('Are you sure you want to replace this inspection?'))) return
  await closePanel()
  // Nothing is deleted at this point: the old inspection only goes along as known, and leaving the
  // page without saving keeps it. The new one is dated now, while dutyRow ties it to the duty of
  // the old one.
  await openInspection({
    inspTime: wholeSeconds(Date.now()),
    dutyRow: spanOf(row),
    known: inspection,
    // The page reports back here whether it saved. The note goes to the day for which the panel
    // was opened, and a discarded inspection leaves none.
    doneInspection(savedTheInsp) {
      const text = textOf('Replaced', inspection, inspection.trailername || vehicleOf(inspection))
      if (savedTheInsp) void saveEldEdits(text, { logDate: day })
    },
  })
}

const agrees = async (question: string) => (await confirmMessage(question, TITLE, ['Yes', 'No'])) === 1

/**
 * The status decides. The two truck inspections take the configured vehicle type, the two Canadian
 * ones cover truck and trailer together, and whatever remains counts as a trailer's.
 */
function vehicleOf({ status }: InspectionItem): string {
  if ([TRUCK_PRE_TRIP, TRUCK_POST_TRIP].includes(status)) return getVehicleType()
  return [CANADIAN_PRE_TRIP, CANADIAN_POST_TRIP].includes(status) ? 'Tractor/Trailer' : 'Trailer'
}

const textOf = (what: string, { startTime }: InspectionItem, vehicle: string) =>
  `${what} asset inspection at ${formatDate(startTime, 'MM/DD/YYYY HH:mm')} for asset ${vehicle}`

/** In Canada defects can be resolved one after the other, each by an inspection of its own. Elsewhere all at once. */
export const mayResolve = ({ defects, resolution }: InspectionItem) =>
  defects > 0 && (isCanadian() || !resolution)

/** Opens the page on which an inspection's defects are resolved. */
export async function fieldMaintResolution(inspection: InspectionItem, row: LogItem): Promise<void> {
  if (!mayResolve(inspection) || mustWait()) return
  // The inspection's own log row is renamed here, because the parameter called row is the duty
  // around it.
  const { row: mended, inspectionTime } = inspection
  // A Canadian resolution is an inspection itself and needs a free instant: after one at 6:00:00
  // it gets 6:00:10, and the next gets 6:00:20. Elsewhere the resolving page needs only the row.
  if (isCanadian())
    await openInspection({
      title: 'DVIR Resolution',
      inspTime: resolutionTime(inspectionTime, eLogData.elogInspItems),
      dutyRow: spanOf(row),
      mended,
    })
  else await pushPage('fieldmaint', { mended })
}
