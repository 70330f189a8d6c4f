import { loadGpsPtsDayFromFile, saveGpsPtsToFile } from '../backup/backupFiles.ts'
import { kavrinAdmin } from '../config/facts/diagnostics.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import { settingsLoaded } from '../config/store/loadSettings.ts'
import { dayDelta } from '../core/clock.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { showErrorsWhile } from '../core/screen/uncaughtErrors.ts'
import { followShownDay, setDayKnowledge, trackMissing } from '../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../elog/events/eldEvents.ts'
import { stopMotionTest } from '../engine/motionTest.ts'
import {
  isOutsideShortHaul100Exemption,
  isOutsideShortHaulNonCDL150Exemption,
} from '../hos/exemptions/exemptions.ts'
import { holdRulesWhile, setTrackLoader } from '../hos/violations.ts'
import { followLanguage } from '../i18n/language.ts'
import { followBreak } from '../jobs/breakStop.ts'
import { getJobs } from '../jobs/jobSync.ts'
import { beginRouteDay, endRouteDay } from '../jobs/routeDays.ts'
import { becameCoDriver } from '../location/coDriver.ts'
import { startRapidPing } from '../location/pings.ts'
import { getCountryForTime, getPtsForDate, readTrack } from '../location/pointList.ts'
import { jobListWanted, pairingWished } from '../location/postReply.ts'
import { locationFailed, restartBgGeo } from '../location/tracker.ts'
import { updateManifestFromSummary } from '../manifest/missingDays.ts'
import { refreshCitiesLater } from '../places/cityServer.ts'
import { isClockBehind } from '../recording/clock/trustedClock.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { saveManualMove } from '../recording/moves/specialMove.ts'
import { setLocationError } from '../recording/popup/locationError.ts'
import { breakTaken } from '../recording/popup/restBreak.ts'
import { startRecording } from '../recording/start.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { NO_MOVE } from '../records/log/duty.ts'
import { roadside } from '../records/log/roadside.ts'
import { routeData } from '../records/work/routeData.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startUploads } from '../upload/start.ts'

/** Lower parts publish news and ask for functions: here they meet the parts that stand above them. */
export function connectParts(): void {
  showErrorsWhile(kavrinAdmin)
  followLanguage(
    () => configText('CURRENT_LANGUAGE'),
    () => roadside.startedRecap,
  )
  setDayKnowledge({
    countryAt: getCountryForTime,
    isInsideShortHaul100: () => !isOutsideShortHaul100Exemption().isOutside,
    isInsideNonCDL150: () => !isOutsideShortHaulNonCDL150Exemption().isOutside,
  })
  holdRulesWhile(isClockBehind)
  setTrackLoader(readTrack)
  trackMissing.on(({ day }) => getPtsForDate(day).then(() => loadGpsPtsDayFromFile(day)))
  followShownDay()
  startRecording()
  startUploads()
  refreshCitiesLater()
  hearNews()
  hearPositions()
}

function hearNews(): void {
  settingsLoaded.on(({ endedInInspection }) => {
    const note = 'App was killed while in Roadside Inspection'
    if (endedInInspection) void saveEldEdits(note, { type: AUDIT_NOTE })
    if (configText('LAST_MODEM_ADDRESS')) notBuilt('disconnectBLE')
    notBuilt('getMaxDiagLive')
  })
  snapshotRestored.on(() => {
    if (!configText('MY_VIN_LIST')) void setConfigSettingsStr('MY_VIN_LIST', routeData.driverEnteredVin)
    notBuilt('setupJobListAll')
  })
  settingsApplied.on(({ occasion, positionService, rapidPing, engineSamples }) => {
    if (positionService) void restartBgGeo()
    if (rapidPing) startRapidPing()
    if (engineSamples) notBuilt('startUploadEcu')
    if (occasion === 'start') notBuilt('connect to lastIosBLEAddr when it comes near')
    notBuilt('startJitsi')
  })
  breakTaken.on(followBreak)
  dayClocked.on((clocked) => clocked === 'out' && endRouteDay())
  dayBegan.on(({ day }) => {
    void beginRouteDay(day)
    updateManifestFromSummary()
    void saveGpsPtsToFile(dayDelta(day, -1))
  })
}

/** Where the phone is, and what the carrier answers to it. */
function hearPositions(): void {
  locationFailed.on(setLocationError)
  jobListWanted.on(getJobs)
  pairingWished.on((wish) => {
    Object.assign(tabletPair, wish)
    notBuilt('saveTabletPairFile')
  })
  becameCoDriver.on(() => {
    void saveManualMove(NO_MOVE)
    stopMotionTest()
    notBuilt('closeObd')
    notBuilt('stopIOSix')
  })
}
