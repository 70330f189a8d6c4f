import { watch } from 'vue'
import { backUpLog } from '../../backup/log/saveLog.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isEmptyObj } from '../../core/values.ts'
import { missingCerts } from '../../elog/day/missingCerts.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { getViolations } from '../../hos/violations.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { updateManifestFromSummary } from '../../papers/declared.ts'
import { getELDSummary } from '../../papers/summaries/daySummaries.ts'
import { clockDeviceIn } from '../../recording/day/dayClock.ts'
import { fillBlankCityStates } from '../../recording/minute/blankTowns.ts'
import { chooseCurrentDuty } from '../../recording/popup/dutyPopup.ts'
import { noteLostPosition } from '../../recording/popup/locationError.ts'
import { pauseMissingCheck } from '../../recording/required/requiredData.ts'
import { findUnidentifiedDriving } from '../../recording/unidentified/unidentifiedDriving.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { getAllManifest } from '../../upload/manifestDownload.ts'
import { checkSignLog } from '../certify/certify.ts'
import type { LogPageOptions } from '../logPage.ts'
import { selectMoveType } from '../moves/selectMoveType.ts'
import { closePanel } from '../panels.ts'
import { offerSourcesForToday } from '../sources/daySources.ts'
import { showPastDay } from './days/pastDay.ts'
import { goToTodayLog, isPastEdit, showDay } from './days/steps.ts'

const { after, cancel } = ownTimers()

const SOURCES = 'sources for today'

/** Called when the log page opens. Answers with the function that its end calls. */
export function openLogPage({ refreshELog, openPopOver, certify }: LogPageOptions) {
  // An app that is killed on this page opens it again after its next start.
  void storeSettings({ STARTING_PAGE: 'Elog' })
  void bringUpToDate()
  bringWhatIsMissing()
  if (certify) void checkSignLog()
  else if (openPopOver) void chooseCurrentDuty()

  const stopWatching = watch(currentLogDate, leaveDay, { flush: 'sync' })
  after(SOURCES, 5 * SECOND, offerSourcesForToday)

  async function leave(): Promise<void> {
    // The home page shows today, so a panel of another day must store its entries first.
    await closePanel()
    await popPage()
    if (refreshELog) after('opener of the log page', SECOND / 2, refreshELog)
  }

  function close(): void {
    cancel(SOURCES)
    stopWatching()
    void closePanel()
    if (isPastEdit()) void reloadTrack()
    void storeSettings({ STARTING_PAGE: 'Home' })
  }

  return { leave, close }
}

function leaveDay(day: number, before: number): void {
  // The day may also be changed from outside the page: then a panel of the last day is still open.
  void closePanel()
  // The track of an old day has replaced that of the last weeks in memory.
  if (isPastEdit(before) && !isPastEdit(day)) void reloadTrack()
}

const reloadTrack = () => getPtsForDate(todayMidnight(), { force: true })

async function bringUpToDate(): Promise<void> {
  if (currentLogDate() > todayMidnight()) await showDay(todayMidnight())
  else if (isPastEdit() && (await showPastDay(currentLogDate())) !== 'shown')
    await goToTodayLog({ force: true })
  await fillEldGaps(dayDelta(todayMidnight(), -1), { force: true })
  await fillEldGaps(todayMidnight(), { force: true })
  void missingCerts()
  void backUpLog()
  void getViolations(currentLogDate())
  void findUnidentifiedDriving()
}

function bringWhatIsMissing(): void {
  pauseMissingCheck()
  void checkForOfficeRequests()
  void fillBlankCityStates()
  void getELDSummary({ checkLast: true })
  updateManifestFromSummary()
  if (isEmptyObj(routeData.manifest)) void getAllManifest()
  if (referenceLists.assetList.length === 0) void getAssetList()
  if (!lastPosition.lat && !lastPosition.lon) noteLostPosition()
  if (duty.currentDuty > SLEEPER) void clockDeviceIn()
  // If the carrier has hidden the co-driver's role, the phone's driver drives. A special move isn't ended by opening the page.
  if (configNumber('HIDE_NON_CDL_MODE') !== 0 && routeData.coDriverNotDriving) selectMoveType(NO_MOVE)
}
