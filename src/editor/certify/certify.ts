/*
 * Takes one log day from the driver's request to a signed and locked log, or back again. A locked
 * day goes to `takeBack`; for another, gaps are filled and violations computed, the facts about
 * the day are gathered, and the first obstacle found picks a handler from `LEAD_ON`. A day without
 * an obstacle goes on to the statement, the signature and `certifyDay`. The form for required
 * information starts the whole run again once it is saved, so later obstacles still come up.
 * `agreesTo` and `tellRefusal` serve the certification of several days as well.
 */
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { modalHideTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { daysAgo } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { missingCerts } from '../../elog/day/missingCerts.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { disableViolationProcessing } from '../../hos/violations.ts'
import { uploadSignature } from '../../inspection/signature/signatureUpload.ts'
import { papersOf } from '../../papers/declared.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { minutesUnassigned, openUnassignedDriving } from '../../recording/unidentified/review.ts'
import { findUnidentifiedDriving } from '../../recording/unidentified/unidentifiedDriving.ts'
import { lte } from '../../records/carrier/lte.ts'
import { certification } from '../../records/log/certification.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, SLEEPER } from '../../records/log/elogRow.ts'
import { editMissingDuty } from '../duty/editDuty.ts'
import { askForInformation } from './askForInformation.ts'
import { bringUpToDate, type Certified, certifyDay, STATEMENT } from './certifyDay.ts'
import { vehicleOf } from './dayVehicle.ts'
import { type DayToCertify, lacking, type Obstacle, obstacleTo } from './obstacles.ts'
import { isTodayOpen, restOfToday, wholeDay } from './wholeDay.ts'

/** The carrier's summaries reach back this far. */
const RECENT_DAYS = 14

const work = record(() => ({ isBusy: false }))

/** The button "Certify Log": certifies the shown day, or takes its certification back. */
export const checkSignLog = () => begin(currentLogDate())

/**
 * The day is an argument, not read inside: the form for required information restarts with the day
 * it was opened for, whichever day is shown by then.
 */
const begin = oneAtATime(work)((day: number) => {
  modalHideTry()
  return toggleSignLog(day)
})

async function toggleSignLog(day: number): Promise<void> {
  if (mustWait()) return
  // A locked day leaves here, which keeps `bringUpToDate` to days that aren't certified, as it
  // demands.
  if (await checkElogLock(day)) return takeBack(day)
  // Awaited before the day is read, so that the obstacles are judged on rows whose gaps have been
  // filled.
  await bringUpToDate(day)
  const obstacle = obstacleTo(await dayToCertify(day), certification)
  if (obstacle) await LEAD_ON[obstacle](day)
  else await askToCertify(day)
}

async function takeBack(day: number): Promise<void> {
  // Noted before the question: the office wants to know of the wish, even if the driver then answers No.
  void saveEldEdits(`Un-Certifying Log for ${formatDate(day, 'MM/DD/YYYY')}`, { logDate: day })
  // Only 'failed' brings up a message. Any other answer ends the run quietly.
  if ((await unLockELog(day)) === 'failed') await tellUnstored('failed', 'edit')
}

/**
 * Gathers what `obstacleTo` judges, so that the rules themselves need no database. A missing
 * odometer becomes 0, which counts as not entered; `odometers` as a whole is undefined if the
 * driver needn't enter them, and then their check is skipped.
 */
async function dayToCertify(day: number): Promise<DayToCertify> {
  const rows = await readDay(day)
  const { startOdometer, endOdometer } = papersOf(day)
  // With any setting but 1 the drives aren't looked up and count as 0 minutes, which is never
  // above what `obstacleTo` tolerates.
  const mustResolve = configNumber('REQUIRE_UNASSIGNED_DRIVE_CHECK_ON_CERTIFY') === 1
  // The driver may have changed the day since the drives were last listed.
  if (mustResolve) await findUnidentifiedDriving()
  return {
    unidentifiedDriving: mustResolve ? minutesUnassigned(day) : 0,
    isAtWork: duty.currentDuty > SLEEPER && isTodayOpen(rows, day),
    isWhole: wholeDay(rows, day) !== undefined,
    isOld: daysAgo(day) > RECENT_DAYS,
    hasDriven: rows.some(({ status }) => status === DRIVING),
    vehicle: vehicleOf(day),
    odometers: entersOdometers(day) ? { start: startOdometer ?? 0, end: endOdometer ?? 0 } : undefined,
  }
}

/** Leads the driver to what he must settle before he can certify. */
const LEAD_ON: Record<Obstacle, (day: number) => Promise<void>> = {
  // The page for the drives opens after the message has been answered. Certifying doesn't resume
  // by itself: the driver has to ask for it again.
  async 'unidentified driving'() {
    const message =
      'You have unidentified driving time on this date. You must resolve it before you can certify the log.'
    await showMessage(message, 'CERTIFY LOG', 'Ok')
    await openUnassignedDriving()
  },
  'at work': () => showMessage("You must be off duty to certify today's log.", 'INCOMPLETE LOG', 'Close'),
  async 'missing duty'() {
    await tellRefusal('incomplete')
    await editMissingDuty()
  },
  'required information': (day) =>
    askForInformation(day, {
      ...lacking(vehicleOf(day), certification),
      review: certification.requireViolationCheckOnCertify,
      // Starts from the beginning instead of going straight to the signature: the values just
      // entered are checked again, and the odometers, which `obstacleTo` looks at last, get their
      // turn.
      completed: () => begin(day),
    }),
  // Comes up when either value is 0 or the start is above the end: 410000 to 411000 passes, 9 to 8
  // doesn't.
  odometers: () => showMessage('Must enter starting and ending odometer', 'INVALID ODOMETER', 'Continue'),
}

async function askToCertify(day: number): Promise<void> {
  disableViolationProcessing(true)
  try {
    if (await agreesTo(STATEMENT)) await signLog(day)
  } finally {
    // Also reached when the driver declines or signing throws. Without the `finally`, violation
    // processing would stay disabled afterwards.
    disableViolationProcessing(false)
  }
}

/**
 * Buttons count from 1, so anything but 'I Agree' is a no.
 */
export async function agreesTo(msg: string): Promise<boolean> {
  const prompt = { title: 'Certify Driver Record', msg, buttons: ['I Agree', 'Not Ready'] }
  return (await modalShowMessage(prompt)).button === 1
}

/** Certifies a log day, and answers with the driver's signature. Undefined if it isn't certified, as when he left without signing. */
export async function signLog(day = currentLogDate()): Promise<string | undefined> {
  // Read again although `toggleSignLog` has looked at the day: the log may have changed while the
  // statement was open, and a caller may come here directly.
  const rows = await readDay(day)
  // Spares the driver a signature for a day with a gap. The answer isn't kept: `certifyDay`
  // completes the rows anew when it locks them.
  if (!wholeDay(rows, day)) return tellRefusal('incomplete')
  // Certifying today writes a rest up to midnight, time that hasn't passed yet, so the driver must
  // agree to that first.
  if (isTodayOpen(rows, day) && !(await agreesToRest())) return undefined
  const signature = await askForSignature({ sigJobContact: lte.driverName, elogSignature: true })
  if (!signature) return undefined

  const outcome = await certifyDay(day, signature)
  // Here 'locked' is a refusal, too: this signature didn't certify the day. The run over several
  // days treats it as done instead.
  if (outcome !== 'changed') return tellRefusal(outcome)
  deviceLog('Log has been signed')
  // Neither call is awaited, so the caller gets the signature without waiting for the upload or
  // the new list of open days.
  void uploadSignature()
  void missingCerts()
  return signature.dataURL
}

/**
 * The name comes from the same function that gives `wholeDay` the status it writes, so the driver
 * agrees to what is stored: 'sleeping' if he sleeps, else 'off duty'.
 */
async function agreesToRest(): Promise<boolean> {
  const message = `The remainder of your log will be set to ${restOfToday().name}.`
  return (await confirmMessage(message, 'CERTIFY LOG', ['Certify', 'Not Ready'])) === 1
}

export type Uncertified = Exclude<Certified, 'changed'>

/**
 * Answers undefined in each case, so that `signLog` can return the call itself as its "not
 * certified".
 */
export async function tellRefusal(why: Uncertified): Promise<undefined> {
  if (why !== 'incomplete') await tellUnstored(why, 'signature')
  else await showMessage('You must complete your log before you can sign it.', 'INCOMPLETE LOG', 'Close')
}
