import { saveTrack } from '../../backup/positions/saveTrack.ts'
import { deviceLogWishes } from '../../core/deviceLog.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { closePage, pushPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { getLanguageStr, text } from '../../i18n/text.ts'
import { retryPicsNow } from '../../inspection/pictures/pictureUpload.ts'
import { stopTimer } from '../../jobs/billing/billingTimer.ts'
import { dumpTables } from '../../jobs/sync/deviceLog/dumpTables.ts'
import { WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { keepRouteTimes, uploadPastRouteTimes } from '../../jobs/times/pastRouteTimes.ts'
import { giveWifiToDevice, giveWifiToInternet } from '../../link_wifi_ble/wifiTurns.ts'
import { endRouteDay, knownVisits, routeOf, setVisits } from '../../location/stops/routeDay.ts'
import { endVisit } from '../../location/stops/visits.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { isClockBehind } from '../../recording/clock/trustedClock.ts'
import { clockDeviceOut, closeLeftClock } from '../../recording/day/dayClock.ts'
import { setCurrentDuty } from '../../recording/dutyChange.ts'
import { startUpdateElog, stopUpdateElog } from '../../recording/minute/minuteUpdate.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { coverLastDays } from '../../recording/unidentified/coverage.ts'
import { appState } from '../../records/app/appState.ts'
import { logout } from '../../records/app/logout.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { chooseServers } from '../../server/hosts/serverChoice.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { isProfileUntold } from '../../server/settings/settingsRequest.ts'
import { uploadPeriodicRecords } from '../../upload/engine/periodic.ts'
import { uploadEngineSamples } from '../../upload/engine/samples.ts'
import { runBackgroundUpload } from '../../upload/uploadCycle.ts'
import { isEnding } from '../nextRun/restartOnWish.ts'
import { isKeyRejected, leaveWithoutKey } from './rejectedKey.ts'
import { shutItDown } from './shutItDown.ts'
import { NOT_STORED, waitingTexts } from './texts.ts'
import { countUnsent, LAST_CHECK, mayLeave } from './unsent.ts'

/** The office's order to sign the driver out. `kind`: as the order has it; 2 waives some records. */
export type ForcedLogOut = { kind: number }

const BETWEEN_CHECKS = 4 * SECOND
/** A photo that failed is tried again after a minute, which is too late here: every fifth check tries it at once. */
const CHECKS_PER_PHOTO = 5
/** Time for what still follows the last change: a town's name may come, and alter the log. */
const SETTLES_WITHIN = 4500
/** Time for the driver to read what stays on the phone unsent. */
const READ_WITHIN = 10 * SECOND

const TRY_AGAIN = 'Attempting to upload to server. Make sure you have a data connection and try again.'

/**
 * Sends all that waits, and signs the driver out. Resolves when the app ends, or when the driver stays signed in: he has tapped
 * "Stay signed in", or something that must be sent couldn't be. A second call during a sign-out does nothing.
 */
export async function logOut(forced?: ForcedLogOut): Promise<void> {
  if (isEnding()) return
  appState.logoutInProcess = true
  Object.assign(logout, { recCount: {}, isCalledOff: false })
  let outcome: Outcome = 'not stored'
  try {
    await Promise.all([pushPage('logoutstatus'), endWork(forced)])
    outcome = await leave(forced?.kind)
  } finally {
    if (outcome !== 'gone') await stay(outcome)
  }
}

let endWait: () => void = () => undefined

const nextCheck = () =>
  new Promise<void>((begin) => {
    endWait = begin
    void wait(BETWEEN_CHECKS).then(begin)
  })

/** "Stay signed in": ends the wait for the carrier at once. */
export function callLogOutOff(): void {
  logout.isCalledOff = true
  endWait()
}

type Outcome = 'gone' | 'called off' | 'not sent' | 'not stored'

async function leave(kind?: number): Promise<Outcome> {
  const sent = await sendAll(kind)
  if (sent === 'called off') return sent
  if (!(await storeAllHeld())) return 'not stored'
  if (sent === 'not sent') return sent
  if (sent === 'sent') return (await shutItDown()) ? 'gone' : 'not stored'
  appState.shuttingDown = true
  await wait(timeToRead())
  return (await leaveWithoutKey()) ? 'gone' : 'not stored'
}

/** Ends the working day, and stores all that this changes. Only then can unsent records be counted. */
async function endWork(forced?: ForcedLogOut): Promise<void> {
  if (forced && duty.currentDuty !== OFF_DUTY) await goOffDuty()
  // With the phone's clock behind, the day would end at a wrong time. It stays open, which keeps the driver signed in.
  if (!isClockBehind()) {
    await clockDeviceOut()
    await Promise.all([closeLeftClock(Date.now()), stopTimer()])
  }
  // The driver has driven on since he clocked out. While nobody is signed in, his truck stands on at this stop.
  const here = knownVisits().at(-1)
  if (here && !here.left && typeof here.place === 'number') endRouteDay()
  setVisits(knownVisits().map((visit) => (visit.place === 'start' ? visit : endVisit(visit, Date.now()))))
  await coverLastDays()
  stopUpdateElog()
  // Includes the odometer, which has grown since it was last stored.
  await Promise.all([storeAllHeld(), saveTrack(), saveRouteDetails()])
  deviceLogWishes.isDumpWanted = true
}

async function goOffDuty(): Promise<void> {
  const now = formatDate(Date.now(), 'HH:mm:ss')
  const note = `Setting duty status to Off-Duty for automatic logout ${now}`
  await Promise.all([saveEldEdits(note, { type: AUDIT_NOTE }), setCurrentDuty(OFF_DUTY)])
  void uploadEngineSamples({ force: true })
}

/** `key rejected`: the driver has signed in on another phone, and the carrier takes nothing more from this one. */
async function sendAll(kind?: number): Promise<'sent' | 'not sent' | 'called off' | 'key rejected'> {
  let isRejected = false
  const askForKey = async () => {
    isRejected ||= await isKeyRejected()
  }
  for (let check = 0; check <= LAST_CHECK && !isRejected; check++) {
    // The phone may be on the engine device's own Wi-Fi, which leads to no server.
    void giveWifiToInternet()
    if (check % CHECKS_PER_PHOTO === 0) await retryPicsNow()
    upload()
    void askForKey()
    if (await isDone(check, kind)) return 'sent'
    await nextCheck()
    if (logout.isCalledOff) return 'called off'
    void chooseServers()
  }
  return isRejected ? 'key rejected' : 'not sent'
}

function upload(): void {
  void runBackgroundUpload({ force: true, jobs: WHOLE_LIST })
  void uploadPeriodicRecords({ force: true })
  void uploadPastRouteTimes()
  // The request for the settings also takes the driver's profile along.
  if (isProfileUntold()) void loadMobileSettings()
}

async function isDone(check: number, kind?: number): Promise<boolean> {
  const isSent = async () => {
    // The carrier may have named a stop only now, at which the driver has been. Nothing computes the times again after the day is certified.
    await keepRouteTimes(routeOf(todayMidnight()))
    const unsent = await countUnsent()
    logout.recCount = unsent
    return !logout.isCalledOff && mayLeave(unsent, check, kind)
  }
  if (!(await isSent())) return false
  appState.shuttingDown = true
  await wait(timeToRead())
  appState.shuttingDown = await isSent()
  return appState.shuttingDown
}

const timeToRead = () =>
  Object.values(logout.recCount).some((count) => count > 0) ? READ_WITHIN : SETTLES_WITHIN

/** The driver stays signed in, off duty. Log and engine link run again. */
async function stay(why: Exclude<Outcome, 'gone'>): Promise<void> {
  Object.assign(appState, { logoutInProcess: false, shuttingDown: false })
  void dumpTables()
  void startUpdateElog()
  void giveWifiToDevice()
  await closePage('logoutstatus')
  if (why === 'called off') return
  await showMessage(why === 'not sent' ? whatWaits() : NOT_STORED, 'LOG OUT', 'Ok')
  // With a wrong clock, a better connection wouldn't help.
  if (isClockBehind()) void tellUnstored('no time')
}

const whatWaits = () =>
  `${getLanguageStr(TRY_AGAIN)} ${text('You are still signed in. Still on this phone: {0}.', waitingTexts(logout.recCount).join(', '))}`
