// What the US and the Canadian page have in common: the questions before an inspection is stored.
import { toRaw } from 'vue'
import { getDistText, getMetricMultiplier } from '../../config/facts/measures.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { getOdometerOffsetsFromAssetID } from '../../config/lookups/assets.ts'
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { dateAndTime } from '../../core/time/dateTexts.ts'
import { getCurrentLogDate } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { initDashBoard } from '../../papers/odometers/initDashBoard.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isCanadianForm } from './comment.ts'
import { dayOf, type InspectionForm, type InspectionOptions } from './form.ts'
import { missingItems } from './missingItems.ts'
import { openRecordPage, type RecordToStore } from './recordPage.ts'
import { saveInspection } from './saveInspection.ts'
import { POWER_UNIT, TRAILER_ALONE } from './usCheckList.ts'

const [YES, , NEVER_AGAIN] = [1, 2, 3]

/** `filled` answers with the form as it would be stored now. */
export function openInspectionPage(
  { inspTime, doneInspection, dutyRow, known }: InspectionOptions,
  form: InspectionForm,
  filled: () => InspectionForm,
) {
  let savedTheInsp: 0 | 1 = 0
  /** The start of the day asks for a certain inspection. It may be the one that the driver has begun by the menu, and the other way round. */
  const asked = { assetType: form.assetType, trip: form.trip }
  const kindOf = ({ assetType, trip }: Pick<InspectionForm, 'assetType' | 'trip'>) => [assetType, trip]
  const nothingFound = structuredClone(toRaw(form).checkList)
  /** The items stay the same ones: the tap that begins the inspection may be on one of them, and the list of defects may be open. */
  function beginAnew({ time: inspectionTime }: { time: number }): void {
    Object.assign(form, { comments: '', typedOdometer: undefined, inspectionTime })
    for (const [place, item] of form.checkList.entries()) Object.assign(item, nothingFound[place])
  }
  const record = openRecordPage({
    name: isCanadianForm(form) ? 'inspectionca' : 'inspection',
    time: inspTime,
    beginsAnew: dutyRow ? undefined : beginAnew,
    form,
    entries: ENTRIES,
    // Only the start of a duty tells which one it is, as the end of the running one moves on. A driver who inspects only
    // the truck may drop the trailer meanwhile.
    about: (written) => [
      // One that he does now may go on over midnight.
      form.isPresent || dayOf(form),
      [dutyRow?.starttime, known?.status, known?.inspectionassetid, known?.trailername],
      kindOf(asked.trip ? asked : written),
      form.resolutionPage && inspTime,
      routeData.routeTractorID,
      written.assetType !== POWER_UNIT && routeData.routeTrailerID,
    ],
    // The form waits for a driver who has only made way for another truck. After an hour he begins a new one.
    waits: HOUR,
    lapsed: (leftAt) =>
      showToast(`${dateAndTime(leftAt)}: ${text('Inspection cancelled.')}`, 'long', 'center'),
    missing: () => missingItems(filled()),
    save,
    question: ['Do you want to cancel this DVIR?', 'CANCEL DVIR'],
    discarded() {
      showToast('Inspection cancelled.', 'long', 'center')
      void note('Driver cancelled inspection')
    },
  })
  const { page } = record
  form.inspectionTime = page.time

  async function save({ made, draftGone }: RecordToStore): Promise<boolean> {
    await askForDashboard(filled())
    if (!(await hasPictures()) || !(await isSigned())) return false
    modalDisplay(text('Saving Inspection . . .'), 2 * MINUTE)
    const inspection = { ...filled(), place: form.place ?? made, signedAt: page.signedAt }
    const isStored = await saveInspection(inspection, draftGone).finally(modalHideTry)
    if (isStored) savedTheInsp = 1
    return isStored
  }

  async function hasPictures(): Promise<boolean> {
    const needed = configNumber('REQUIRED_PICS_FOR_TRACTOR')
    if (form.assetType !== POWER_UNIT || page.numPics >= needed) return true
    const message = text('You must include at least {0} pictures for your DVIR', needed)
    if ((await confirmMessage(message, 'MISSING PICTURES', ['Ok', 'Camera Not Working'])) !== 2) return false
    await note(`Save DVIR camera not working ${getCurrentLogDate()}`)
    return true
  }

  /** Whether the inspection can be stored: it is signed, or the driver wants to store it unsigned. */
  async function isSigned(): Promise<boolean> {
    if (page.signedAt || build.liteVer) return true
    const isRequired = configNumber('REQUIRE_DVIR_SIGNATURE') !== 0
    const [question, buttons] = isRequired
      ? ['You must sign the DVIR to save it. Would you like to sign it now?', ['Sign It', 'Cancel']]
      : ['You have not signed the DVIR do you still want to save it?', ['Sign It', 'Yes', 'Cancel']]
    const answer = buttons[(await confirmMessage(question, 'NOT SIGNED', buttons)) - 1]
    if (answer === 'Sign It') return record.sign()
    if (answer !== 'Yes') return false
    await note(`Save DVIR with no signature ${getCurrentLogDate()}`)
    return true
  }

  return {
    ...record,
    /** To be called when the page has left the screen. */
    close: () => doneInspection?.(savedTheInsp),
  }
}

const ENTRIES: (keyof InspectionForm)[] = [
  'assetType',
  'trip',
  'inspectionID',
  'inspectOD',
  'trailerAssetName',
  'trailerAssetNameLite',
  'comments',
  'postInspection',
  'checkList',
  'typedOdometer',
]

const note = (message: string) => saveEldEdits(message, { type: AUDIT_NOTE })

const MISMATCH =
  'There is a difference of {0} {1} between what your engine is reporting and the entry you have made from your dashboard. Would you like to set up a dashboard offset for this {2}?'

/**
 * If the driver's odometer differs from the engine's, the dashboard may count otherwise. He is asked whether the app
 * shall remember the difference.
 */
async function askForDashboard(form: InspectionForm): Promise<void> {
  const difference = differenceToEngine(form)
  const tolerated = dashboard.localMileDiffDashBoardOffset
  if (difference === undefined || tolerated === undefined || difference <= tolerated) return

  const question = text(MISMATCH, difference, text(getDistText()), getVehicleType())
  const answer = await confirmMessage(question, 'ODOMETER MISMATCH', ['Yes', 'No', "Don't Ask Me Again"])
  if (answer === YES) await initDashBoard(form.inspectOD ?? 0, obdData.lastTruckDistance)
  if (answer === NEVER_AGAIN) await setConfigSettingsStr('ASK_DASHBOARD_IN_DVIR', 0)
}

/**
 * Undefined if the two can't be compared. The engine tells its odometer only of this moment, and only for the truck of
 * the route.
 */
function differenceToEngine(form: InspectionForm): number | undefined {
  const { assetType, inspectionID = 0, inspectOD = 0, inspectionTime } = form
  const isHeard = engineHeard() === 'talks' && obdData.lastTruckDistance > 0
  const isRoutes = assetType !== TRAILER_ALONE && inspectionID === routeData.routeTractorID
  const isNow =
    eLogData.loadedDay === todayMidnight() && inspectionTime >= (eLogData.items.at(-1)?.startTime ?? 0)
  const offsets = getOdometerOffsetsFromAssetID(inspectionID)
  // If the offsets differ, the truck's dashboard has been set up already.
  const isAsked = configNumber('ASK_DASHBOARD_IN_DVIR') === 1 && offsets?.dash === offsets?.engine
  if (!isHeard || !isRoutes || !isNow || !isAsked) return undefined
  return Math.round(Math.abs(inspectOD - (routeData.routeODEnd ?? 0)) * getMetricMultiplier())
}
