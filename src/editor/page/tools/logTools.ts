/*
 * Builds the "More" menu of the log page and holds the actions that belong to no other module.
 * dayTools and logTools filter their tables at each call, so the menu follows the settings, the
 * build and the shown day. The last entry starts or stops log tracking: it asks the driver first,
 * and a start then sets off locating, route times and uploads. Actions that open a page or panel
 * here first ask mustWait.
 */
import { isShortHaul100Exemption } from '../../../config/facts/ruleChoices.ts'
import { configNumber } from '../../../config/settings.ts'
import { getCompanyID, getRouteDetailID } from '../../../config/signIn.ts'
import { build, isShortHaulBuild } from '../../../core/build.ts'
import { openInside } from '../../../core/screen/markup/messageLink.ts'
import { pushPage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../../core/screen/prompts/messages.ts'
import { SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { text } from '../../../i18n/text.ts'
import { clockOut } from '../../../jobs/clock/jobClock.ts'
import { fetchRouteTimes } from '../../../jobs/times/routeTimes.ts'
import { bgGeoStart, getBackgroundPoint, startBackgroundLocating } from '../../../location/tracker.ts'
import { clockDeviceOut } from '../../../recording/day/dayClock.ts'
import { viewMissingDataForFMCSA } from '../../../recording/required/missingDataPage.ts'
import { openUnassignedDriving } from '../../../recording/unidentified/review.ts'
import { duty } from '../../../records/log/duty.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { stopOf } from '../../../records/route/jobList.ts'
import { getInvoicingPage } from '../../../server/hosts/addresses.ts'
import { runBackgroundUpload } from '../../../upload/uploadCycle.ts'
import DutyTimes from '../../dutyEdit/DutyTimes.vue'
import { setAllDayExempt } from '../../exemptions/agriculture.ts'
import { clearAllDay100MileExempt, setAllDay100MileExempt } from '../../exemptions/airMiles.ts'
import { certifyMultipleLogs, goToChangeRequests, goToLogSnapShots } from '../../goToPages.ts'
import { goToRecap } from '../../officer/goToRecap.ts'
import { showPanel } from '../../panels.ts'
import { isPastEdit } from '../days/steps.ts'
import { DAY_TOOLS, type LogTool } from './dayTools.ts'

const isInvoiceSystem = () => configNumber('INVOICE_SYSTEM') === 2
/**
 * Stricter than the function of the same name in dayTools.ts: the day must also be recent enough
 * to edit.
 */
const isOpen = () => !eLogData.logIsSigned && !isPastEdit()
/**
 * Shared by both claims and by their removal, so the three entries come and go together.
 */
const claimsRadius = () => isOpen() && isShortHaulBuild() && isShortHaul100Exemption()

/**
 * The order here is the order in the menu. An entry without isOffered is shown under all
 * conditions.
 */
const TOOLS: LogTool[] = [
  // First: an officer is waiting.
  { name: 'Inspect Logs', act: goToRecap },
  { name: 'Certify Multiple Logs', act: certifyMultipleLogs },
  { name: 'Edit Duty Times', act: editDutyTimes, isOffered: isOpen },
  { name: 'Restore Previous Log', act: goToLogSnapShots },
  { name: 'Log Change Requests', act: goToChangeRequests },
  { name: 'Unidentified Driving (Recent)', act: () => openUnassignedDriving() },
  { name: 'Unidentified Driving (All)', act: () => openUnassignedDriving({ allDays: true }) },
  { name: 'Missing Info', act: viewMissingDataForFMCSA },
  { name: 'Set All Day Exempt', act: setAllDayExempt, isOffered: () => isOpen() && build.agriculture },
  {
    name: 'Set All Day 100 Air Mile Exemption',
    // 0 claims the 100 air miles and 1, in the next entry, the 150 for drivers without a CDL. Both
    // go through the same function.
    act: () => setAllDay100MileExempt(0),
    isOffered: claimsRadius,
  },
  {
    name: 'Set All Day 150 Non-CDL Air Mile Exemption',
    act: () => setAllDay100MileExempt(1),
    isOffered: claimsRadius,
  },
  { name: 'Remove Manual Air Mile Exemption', act: clearAllDay100MileExempt, isOffered: claimsRadius },
  { name: 'Examples', act: seeAgExamples, isOffered: () => build.agriculture },
  { name: 'Invoices', act: goToInvoiceSys, isOffered: isInvoiceSystem },
]

/**
 * A missing condition means yes. Without the first test, entries such as "Inspect Logs" would fail
 * at the call.
 */
const offered = (tools: LogTool[]) => tools.filter(({ isOffered }) => !isOffered || isOffered())

export const dayTools = () => offered(DAY_TOOLS)

/** The other parts of "More": what the driver can do with the shown log day. */
export const logTools = (): LogTool[] => [
  ...offered(TOOLS),
  { name: duty.dayClockedIn ? 'Stop Log Tracking' : 'Start Log Tracking', act: toggleDayClockIn },
]

/** Opens a panel in which the driver enters the times that he wants to edit, instead of holding a finger on the graph. */
async function editDutyTimes(): Promise<void> {
  // While mustWait holds, a tap does nothing here.
  if (!mustWait()) await showPanel({ view: DutyTimes })
}

async function seeAgExamples(): Promise<void> {
  // The examples open with the date of the shown day, which needn't be today.
  if (!mustWait()) await pushPage('agexamples', { logDate: eLogData.currentLogDate })
}

function goToInvoiceSys(): void {
  openInside(getInvoicingPage(getCompanyID()))
}

const { after } = ownTimers()

/**
 * Both texts are passed to text() separately from the question, so each needs its own translation
 * under exactly these words.
 */
const STOPS = 'Your working day ends. Driving is still recorded, and your log stays as it is.'
const STARTS = 'Your phone notes your way and your stops again.'

/** Ends the working day, or begins to follow the driver again. A new day begins when he goes on duty. */
async function toggleDayClockIn(): Promise<void> {
  // Asked before the branch, so it holds back stopping as well as starting.
  if (mustWait()) return
  if (duty.dayClockedIn) {
    // agrees is true only for answer 1, the first button, "Yes". With another answer the driver
    // stays clocked in.
    if (await agrees('Do you want to stop the Log Tracking?', STOPS, 'STOP TRACKING')) await clockDeviceOut()
    return
  }
  // Asks for a position before the question is answered, so it isn't held up by the driver's
  // reading. It therefore runs after a "No" too.
  void getBackgroundPoint()
  if (await agrees('Do you want to start the Log Tracking?', STARTS, 'START TRACKING')) await startTracking()
}

/** Asks the driver. `outcome` tells him what a Yes does. */
const agrees = async (question: string, outcome: string, title: string) =>
  (await confirmMessage(`${text(question)} ${text(outcome)}`, title, ['Yes', 'No'])) === 1

/**
 * Locating and the first request for route times start without being awaited, so a slow one
 * doesn't hold up the rest. Clocking out of a finished stop is awaited, and the uploads are timed
 * from its end: about 1 and 6.5 seconds later. If it fails, no upload is scheduled here.
 */
async function startTracking(): Promise<void> {
  void bgGeoStart()
  startBackgroundLocating('ClockIn')
  void fetchRouteTimes()
  // Repeats the request made just above, whether or not that one has been answered by then.
  after('route times once more', 5 * SECOND, () => void fetchRouteTimes())
  // The driver may still be clocked in at a stop that he has left.
  if (stopOf(getRouteDetailID())?.ItemEnd) await clockOut()
  // The second run sends only if the phone had no network at the first one.
  for (const delay of [SECOND, 6.5 * SECOND])
    after(`upload cycle ${delay} ms after the start`, delay, () => void runBackgroundUpload())
}
