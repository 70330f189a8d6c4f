// The truck and the trailer on an inspection's page.
import { computed, reactive, watch } from 'vue'
import { getAssetIDFromName, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { leftWith } from '../../config/lookups/odometerReadings.ts'
import { configNumber } from '../../config/settings.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { pickTrailer, pickTruck } from '../../manifest/fields/pickers.ts'
import { shownOnDash, typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { dayOf, type InspectionForm } from './form.ts'
import { endedDutyAt, odometerAt } from './odometerAt.ts'
import { type Previous, previousInspections } from './previousInspections.ts'
import { TRAILER_ALONE } from './usCheckList.ts'

/**
 * Fills in the truck of the form's duty, or the one of the `replaced` inspection. The driver reads and types odometers
 * as his dashboard shows them.
 */
export function openVehicles(
  form: InspectionForm,
  replaced: { truck?: number; odometer?: number | null } = {},
) {
  const { dutyRow, isPresent } = form
  const day = dayOf(form)
  const workedAt = () => dutyRow?.starttime ?? form.inspectionTime
  const truckOfDay = () => (!isPresent && summaryOf(day)?.RouteTractorID) || routeData.routeTractorID
  /** He may have had several trucks that day. */
  const truckThen = () => endedDutyAt(workedAt())?.assetid || truckOfDay()

  form.inspectionID = replaced.truck || truckThen()
  form.inspectOD = replaced.odometer ?? undefined
  const own = reactive({ pickedName: '' })

  /**
   * The odometer in miles; 0 if unknown. The engine may tell it while the page is open. A truck that the driver has left that day has the one
   * with which he left it.
   */
  const miles = () =>
    form.inspectOD ||
    (form.inspectionID === truckThen() && odometerAt(workedAt())) ||
    (isPresent && leftWith(form.inspectionID ?? 0, dayOf(form))) ||
    0

  const shownOdometer = computed({
    get(): number | '' {
      const isKnown = !entersOdometers(day) && miles() > 0
      return form.typedOdometer ?? (isKnown ? shownOnDash(miles(), form.inspectionID ?? 0) : '')
    },
    set(typed) {
      form.typedOdometer = typed
    },
  })

  /** The form as it would be stored now. */
  function filled(): InspectionForm {
    const { typedOdometer: typed } = form
    const inspectionID = form.inspectionID || routeData.routeTractorID
    const inspectOD = typed === undefined ? miles() : typed === '' ? 0 : typedFromDash(typed, inspectionID)
    return { ...form, inspectionID, inspectOD }
  }

  function takeInspected(truck: number): void {
    if (truck === form.inspectionID) return
    Object.assign(form, { inspectionID: truck, inspectOD: undefined, typedOdometer: undefined })
    own.pickedName = getAssetNameFromID(truck)
  }

  async function selectTruck(): Promise<boolean> {
    const truck = await pickTruck(form.inspectionID ?? 0)
    if (truck !== undefined) takeInspected(truck)
    return truck !== undefined
  }

  async function selectTrailer(): Promise<void> {
    form.trailerAssetName = (await pickTrailer(routeData.routeTrailerID))?.AN ?? form.trailerAssetName
  }

  const inspected = () =>
    form.assetType === TRAILER_ALONE ? getAssetIDFromName(form.trailerAssetName) : (form.inspectionID ?? 0)

  return {
    before: previousOf(inspected),
    isPresent,
    /** A new truck changes its id when the carrier gives it one, and can't be found by the old one any more. */
    truckAssetName: computed(() => getAssetNameFromID(form.inspectionID ?? 0) || own.pickedName),
    shownOdometer,
    filled,
    takeInspected,
    selectTruck,
    selectTrailer,
  }
}

/**
 * The earlier inspections of the vehicle that is being inspected. They are asked for again when the driver picks
 * another one.
 */
function previousOf(inspected: () => number) {
  const before = reactive({ vehicle: '', prevInspections: [] as Previous[] })
  watch(
    inspected,
    async (id) => {
      Object.assign(before, { vehicle: getAssetNameFromID(id), prevInspections: [] })
      const found = id > 0 ? await previousInspections(id) : []
      if (id === inspected()) before.prevInspections = found
    },
    { immediate: true, flush: 'sync' },
  )
  return before
}

export const trailerOfRoute = () =>
  configNumber('CLEAR_TRAILER') === 1 ? '' : getAssetNameFromID(routeData.routeTrailerID)
