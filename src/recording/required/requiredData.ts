// Keeps the list of fields that the shown log day lacks for a roadside inspection.

import {
  checkMissingDataForFMCSA,
  getVehicleType,
  isPassengerCarrying,
} from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID, hasATrailer } from '../../config/lookups/assets.ts'
import { getDriverFirstLastName } from '../../config/lookups/driverName.ts'
import { configNumber, configText, isConfigTrue, noteSettings, storeSettings } from '../../config/settings.ts'
import { getCompanyName, hasDriver } from '../../config/signIn.ts'
import { areDetailsDriversOwn, build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { VIN_LENGTH } from '../../core/text/validation.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { TRAILER } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import {
  allTrailers,
  type DayInspection,
  type DaySummary,
  summaryOf,
} from '../../records/log/eldSummaryObj.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { type InspectionIssue, missingData } from '../../records/log/missingData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { carryForward } from './carryForward.ts'
import { isBlank, issuesOf, MISSING_TRAILER, type RequiredData } from './issues.ts'

const { after } = ownTimers()

export const forceRequiredFieldsCheck = () =>
  isConfigTrue('FORCE_REQUIRED_FIELDS') && !isDateAOBRD(eLogData.currentLogDate)

export function checkDataForFMCSA(): void {
  missingData.inspectionIssues = []
  if (!hasDriver() || !isProfileKnown()) return

  // While another day is being read, the list is still about the day whose rows are loaded.
  const day = eLogData.loadedDay || eLogData.currentLogDate
  const summary = summaryOf(day)
  const isToday = day === todayMidnight()
  if (build.liteVer && isToday && summary && carryForward(summary)) saveRoute()

  if (forceRequiredFieldsCheck() && configNumber('CHECK_FOR_MISSING_INFO') === 0) {
    void storeSettings({ CHECK_FOR_MISSING_INFO: 1 })
  }
  if (configNumber('CHECK_FOR_MISSING_INFO') !== 1 || missingData.skipMissingCheck) return

  const data = requiredData(summary, isToday)
  // The route may have a truck that the day's summary lacks: the route is saved again.
  if (data.hasDriving && data.manifest?.hasTruck === false) saveRoute()
  missingData.inspectionIssues = issuesOf(data)
}

/** After a sign-in the carrier's profile of the driver may still be on its way. Until then none of its fields counts as missing. */
const isProfileKnown = () =>
  !isConfigTrue('AWAITS_OWN_SETTINGS') && Boolean(build.liteVer || lte.driverName || lte.driverLicense)

/** For 15 s nothing counts as missing. The log page has just opened, and the driver's last entries may still be on their way. */
export function pauseMissingCheck(): void {
  missingData.skipMissingCheck = true
  after('pause of the missing data check', 15 * SECOND, () => {
    missingData.skipMissingCheck = false
  })
}

/** Whether the driver may not go on duty before he has filled in the missing fields. Some carriers want that. */
export function lacksRequiredData(): boolean {
  if (!isHeldBack()) return false
  // The list may be half a minute old.
  checkDataForFMCSA()
  return isHeldBack()
}

const isHeldBack = () =>
  forceRequiredFieldsCheck() && checkMissingDataForFMCSA() && missingData.inspectionIssues.some(holdsBack)

/** A missing trailer holds no driver back: he may have none. */
const holdsBack = ({ title }: InspectionIssue) => title !== MISSING_TRAILER

const requiredData = (summary: DaySummary | undefined, isToday: boolean): RequiredData => ({
  isLite: build.liteVer === 1,
  areDetailsOwn: areDetailsDriversOwn(),
  isToday,
  vehicle: getVehicleType(),
  name: getDriverFirstLastName(),
  companyName: getCompanyName(),
  DOTNum: carrier.DOTNum,
  DriversLicense: carrier.DriversLicense,
  hasDriving: eLogData.items.some(({ status }) => status === DRIVING),
  vins: [vinOfEngine(), routeData.driverEnteredVin],
  manifest: summary && {
    hasTruck: hasTruck(summary),
    lacksTrailer: !isPassengerCarrying() && hasATrailer(summary.RouteTractorID) && !namesTrailer(summary),
    documents: isToday ? routeData.routeTrackingID : summary.RouteTrackingID,
  },
})

/** What the truck's engine has told counts on after a restart, and while a co-driver's phone is linked to it. */
function vinOfEngine(): string {
  const truck = String(routeData.routeTractorID)
  if (obdData.lastVIN.length >= VIN_LENGTH) noteSettings({ VIN_OF_TRUCK: `${truck} ${obdData.lastVIN}` })
  const [of, vin = ''] = configText('VIN_OF_TRUCK').split(' ')
  return of === truck ? vin : ''
}

const hasTruck = ({ RouteTractorID, RouteTruckNumber }: DaySummary) =>
  build.liteVer ? routeData.truckNumber !== '' || !isBlank(RouteTruckNumber) : RouteTractorID !== 0

function namesTrailer(day: DaySummary): boolean {
  const declared = build.liteVer ? [day.LteTrailerNumber] : allTrailers(day).map(getAssetNameFromID)
  return [...declared, ...day.Inspections.map(inspectedTrailer)].some(Boolean)
}

function inspectedTrailer({ AssetID, AssetID2, AssetType, TrailerName }: DayInspection): string {
  if (AssetID2) return getAssetNameFromID(AssetID2)
  return AssetType === TRAILER ? TrailerName || getAssetNameFromID(AssetID) : ''
}

const route = record(() => ({ savedAt: 0 }))

function saveRoute(): void {
  if (!isDue(route.savedAt, 5 * MINUTE)) return
  route.savedAt = Date.now()
  routeSaveWished.emit()
}
