import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { translate } from '../../core/text/translate.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock, removeLogSignOff } from '../../elog/certification.ts'
import { daysToCertify, missingCerts } from '../../elog/day/missingCerts.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { eLogData } from '../../records/log/eLogData.ts'

/** The last log day that needs no certification: the one on which the driver agreed to the terms of use. */
const termsDay = () =>
  appState.agreedToTerms ? setToMidnightTz(appState.agreedToTerms) : dayDelta(todayMidnight(), -15)

/** The days of `daysToCertify` after the terms of use, the oldest first. Empty if the log can't be read. */
export const checkUncertifiedLogs = async (): Promise<number[]> =>
  ((await daysToCertify()) ?? []).map(({ day }) => day).filter((day) => day > termsDay())

/** The log day that the driver must certify before he goes on duty, if there is one. */
export async function keepUpWithCert(): Promise<number | undefined> {
  if (eLogData.currentLogDate < termsDay()) return undefined
  return (await checkUncertifiedLogs()).at(-1)
}

/**
 * Makes sure that today's log can take a new duty. If today is certified, the driver is asked whether to open it: he goes off duty at
 * 17:00 and answers at 17:05, and the new duty counts from 17:00 on (`at`). Undefined if he declines.
 */
export async function openToday(): Promise<{ at?: number } | undefined> {
  const at = Date.now()
  if (await checkForCertToday()) return {}
  const isOpened = (await unLockELog(todayMidnight(), { why: CERTIFIED_LOG })) === 'unlocked'
  return isOpened ? { at } : undefined
}

/** Whether today's log is open. A driver who has certified today has finished his day. */
export const checkForCertToday = async () => !(await checkElogLock(todayMidnight()))

export const CERTIFIED_LOG = 'You cannot modify a log that has been certified.'

const UNLOCK = 'Do you want to unlock this log? Doing so will remove the previous approval.'

/** Takes a log day's certification back, if the driver agrees. `why` stands before the question; `quiet` leaves the question out. */
export async function unLockELog(
  day = eLogData.currentLogDate,
  { quiet = false, why = '' } = {},
): Promise<'unlocked' | 'declined' | 'moving' | 'failed'> {
  if (mustWait()) return 'moving'
  const question = `${translate(why)} ${translate(UNLOCK)}`.trim()
  if (!quiet && (await confirmMessage(question, 'UNLOCK LOG', ['Yes', 'No'])) !== 1) return 'declined'

  const note = eldEdit(`Unlock log for ${formatDate(day, 'MM/DD/YYYY')}`, { type: AUDIT_NOTE })
  if ((await removeLogSignOff(day, { alongside: [note] })) === 'failed') return 'failed'
  await missingCerts()
  return 'unlocked'
}

/** One signature for several log days, as a data URL. Empty if the driver leaves without signing. */
export async function signMultipleLogs(): Promise<string> {
  const signature = await askForSignature({
    sigJobContact: lte.driverName,
    elogSignature: true,
    doNotSave: true,
  })
  return signature?.dataURL ?? ''
}
