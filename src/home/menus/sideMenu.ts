/*
 * Builds the driver's side menu and holds the actions that start from it. `sideMenu` puts the menu
 * together anew at each call from settings, the duty, the engine device and the phone, so its
 * entries fit the moment it is built. Many entries lead straight to other modules, while syncing,
 * resending logs, the firmware update, the quick setup and logging out run here. Those are chains
 * whose order matters, such as queueing rows before an upload is asked for, or recording Off Duty
 * before signing out.
 */
import { goToMessages } from '../../comms/messages/goToMessages.ts'
import { openTicket } from '../../comms/tickets/openTicket.ts'
import { hasMapButton, isThereWebLinks } from '../../config/facts/appFacts.ts'
import { kavrinAdmin } from '../../config/facts/diagnostics.ts'
import { isIoSixFamily } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { isStartClockTimeSet } from '../../config/signIn.ts'
import { cycleName } from '../../core/cycles.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { goToRecap } from '../../editor/officer/goToRecap.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { cameraAccess, testCamera } from '../../inspection/pictures/cameraAccess.ts'
import { isUpdating } from '../../link_wifi_ble/firmware/session.ts'
import { openDeviceCheckPage } from '../../link_wifi_ble/wifi/setUpHelp.ts'
import { wifiControl } from '../../link_wifi_ble/wifi/wifiControl.ts'
import { makeWayForInternet } from '../../link_wifi_ble/wifiTurns.ts'
import { logOut as signOut } from '../../login/signOut/logOut.ts'
import { startMyDay } from '../../login/startDay/startMyDay.ts'
import { phone } from '../../platform/phone.ts'
import { setCurrentDuty } from '../../recording/dutyChange.ts'
import { lte } from '../../records/carrier/lte.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { syncNow } from '../../upload/syncNow.ts'
import { addNewElog, goToELogPage, toggleDayClockIn } from '../logPages.ts'
import {
  getPastRoutes,
  goToInspection,
  goToRouteDetails,
  goToUnscheduledStop,
  openPage,
  showClockIn,
  showClockOut,
  showMap,
} from '../navigation.ts'
import { sync } from '../pages/syncPage.ts'
import type { Menu, MenuEntry } from './menuEntry.ts'
import { toggleMenu } from './menus.ts'
import { showLog } from './toolsMenu.ts'

const { after } = ownTimers()

/** First what a driver needs every day; the rest stands in folded groups. */
export const sideMenu = (): Menu => ({
  title: lte.driverName || text('Menu'),
  note: text(cycleName(configNumber('CYCLE')) ?? 'Exempt from the rules'),
  groups: [
    { entries: daily() },
    { name: 'More for the Day', entries: nowAndThen() },
    { name: 'Phone and Engine Device', entries: phoneAndTruck() },
    { name: 'Help and Account', entries: helpAndAccount() },
    { entries: [{ name: 'Log Out', act: logOut }] },
  ],
})

/**
 * The menu has closed by the time `act` runs, so `toggleMenu('tools')` opens the tools and doesn't
 * close anything. The arrow around `goToELogPage` keeps an argument of the caller from being taken
 * for its options.
 */
const daily = (): MenuEntry[] => [
  { name: 'Log', act: () => goToELogPage() },
  { name: 'Tools', act: () => toggleMenu('tools') },
  { name: 'Inspect Logs', note: text('for an officer'), act: inspectLogs },
  { name: 'Start My Day', act: startMyDay },
  { name: 'Manifest', act: goToRouteDetails },
  { name: 'Inspection', act: goToInspection },
  { name: 'Unscheduled Stop', act: () => goToUnscheduledStop() },
  { name: 'Fuel Stop', act: () => openPage('assets') },
  ...(hasMapButton() ? [{ name: 'Map', act: showMap }] : []),
  { name: 'Messages', note: messageCount(), act: goToMessages },
]

/**
 * `showLog` opens the log page unless it is open already, and `goToRecap` runs only after that.
 */
const inspectLogs = () => showLog().then(goToRecap)

/**
 * Three waiting messages give 3, and none leaves the note empty rather than showing a 0.
 */
const messageCount = () => (officeMessages.messagesWaiting > 0 ? String(officeMessages.messagesWaiting) : '')

/**
 * Only the name of the day's entry changes, since `toggleDayClockIn` opens the same choice of duty
 * both ways. The job's entry changes its action as well.
 */
const nowAndThen = (): MenuEntry[] => [
  { name: 'Another Log Day', act: addNewElog },
  { name: duty.dayClockedIn ? 'Clock Out for the Day' : 'Clock In for the Day', act: toggleDayClockIn },
  isStartClockTimeSet()
    ? { name: 'Clock Out of the Job', act: showClockOut }
    : { name: 'Clock Into a Job', act: showClockIn },
  { name: 'Locations', act: () => openPage('managelocations') },
  { name: 'Scan Load', act: () => openPage('scanload') },
  { name: 'Billing Timer', act: () => openPage('billingtimer') },
  { name: 'Dash Cam', act: () => openPage('dashcam') },
]

/**
 * An entry that doesn't apply is spread in as an empty list, so it leaves no gap in the group.
 */
const phoneAndTruck = (): MenuEntry[] => [
  { name: 'Sync', act: showSync },
  { name: 'Send Logs Again', act: resendLogs },
  ...(isIoSixFamily() ? engineDevice : []),
  // The tank talks over Bluetooth serial, which an iPhone lacks.
  ...(phone.bluetoothSerial ? [{ name: 'Additive Tank', act: () => openPage('doser') }] : []),
  ...(cameraAccess.cameraReady ? [] : [{ name: 'Initialize Camera', act: testCamera }]),
  { name: 'Quick Setup', act: quickStartELD },
  { name: 'App Maintenance', act: () => openPage('appmaintenance') },
  ...(kavrinAdmin() ? [{ name: 'Test Screens', act: () => openPage('test2') }] : []),
]

const engineDevice: MenuEntry[] = [
  { name: 'Check Engine Device', act: openDeviceCheckPage },
  { name: 'Update Firmware', act: manuallyUpdateIoSixFirmware },
]

/** Switches the phone's Wi-Fi off first: the update page switches it on again, free to join the device's network. */
async function manuallyUpdateIoSixFirmware(): Promise<void> {
  // Stands before the Wi-Fi is touched, so a driver who has to wait keeps his connection.
  if (mustWait()) return
  // An update that already runs may be using the Wi-Fi.
  if (!isUpdating()) await wifiControl.setWifiEnabled(false)
  // Opens with an update running, too; then only the switching off is left out.
  await pushPage('fwupdate')
}

const helpAndAccount = (): MenuEntry[] => [
  // The same as the "?" in a page's header, which has no room for it in large type.
  { name: 'Open a Help Ticket', act: openTicket },
  { name: 'Videos', act: () => openPage('trainingvideo') },
  ...(isThereWebLinks() ? [{ name: 'Carrier Details', act: () => openPage('weblinks') }] : []),
  { name: 'Account Details', act: getPastRoutes },
  { name: 'About', act: () => openPage('about') },
]

async function showSync(): Promise<void> {
  // Not awaited, so that the page opens at once while the phone changes networks.
  void makeWayForInternet()
  // The phone needs some seconds to leave the engine device's Wi-Fi.
  after('synchronisation', 5 * SECOND, () => syncNow({ force: true }))
  // Counts from the tap, about five seconds before `syncNow` runs, and is set before the page
  // opens so that it finds this start and not an earlier one.
  sync.begunAt = Date.now()
  await pushPage('sync')
}

/**
 * Days before today, which comes on top: on 10 June the logs from 27 May on are sent, 15 days in
 * all.
 */
const RESENT_DAYS = 14

export async function resendLogs(): Promise<void> {
  showToast('The logs of the last two weeks will be sent again.')
  const today = todayMidnight()
  // Has to end before the upload is asked for, or the upload could start while rows still count as
  // sent.
  await queueAgain(dayDelta(today, -RESENT_DAYS), today)
  logUploadWanted.emit({ source: 'Force From resendLogs Command' })
}

async function quickStartELD(): Promise<void> {
  modalDisplay('Loading Quick Start . . .', 25 * SECOND)
  await loadMobileSettings({ force: true })
  modalHideTry()
  await openPage('quicksetup')
}

/**
 * Buttons count from 1 in the order of `buttons`, so 2 is Cancel.
 */
const LEAVES = 1

/** A driver who is at work is asked first, and goes off duty. */
export async function logOut(): Promise<void> {
  // Without a running working day nothing is asked, and the way leads straight to `signOut`.
  if (duty.dayClockedIn) {
    const { button } = await modalShowMessage({
      title: 'LOGOUT',
      msg: 'You are not off duty. If you continue you will be placed off duty and logged out. Do you want to logout?',
      buttons: ['Go Off-Duty and LOG OUT', 'Cancel'],
    })
    // The truck may have set off while the question was open.
    if (button !== LEAVES || mustWait()) return
    // Duty and note are stored while the driver is still signed in, since both belong in his log.
    // `signOut` therefore comes last.
    await setCurrentDuty(OFF_DUTY)
    const now = formatDate(Date.now(), 'HH:mm:ss')
    await saveEldEdits(`Setting duty status to Off-Duty for driver logout ${now}`, { type: AUDIT_NOTE })
  }
  await signOut()
}
