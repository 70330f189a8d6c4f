/*
 * Lets the driver answer for unidentified drives: add one or several to his log, reject one, or
 * take a rejection back. `openDriveReview` gives the page its state and its actions, which share
 * one lock so that no two run at once. Each action asks or notes first, then stores the answer
 * through `assignDrive` or `decision`, and then brings the shared list in `unassignedDriving` up
 * to date, by a new search or in place. `endDriveReview` searches once more when the page closes.
 */
import { reactive } from 'vue'
import { db } from '../../config/db.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { covered, modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { AUDIT_NOTE, eldEdit, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { tractorOf } from '../../recording/unidentified/missedDriving.ts'
import { getMissingDrivingRecsFromServer } from '../../recording/unidentified/serverRecords.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import {
  REJECTED,
  setDrives,
  type UnassignedDrive,
  unassignedDriving,
} from '../../records/log/unassignedDriving.ts'
import { showDay } from '../page/days/steps.ts'
import { type Assigned, assignDrive, timesOf } from './assignDriveTime.ts'
import { decision } from './decisions.ts'

const WISH = 'unidentified driving'

/** Identifies a drive, also after the list has been fetched again. */
export const keyOf = ({ assetid, startTime }: UnassignedDrive) => `${assetid} ${startTime}`

/** Looks for drives again: the recent ones or all, as the driver has opened the page. */
const findAnew = () => getUnassignedDrivingFromLocal({ allData: unassignedDriving.unassignedType })

export function openDriveReview() {
  const page = reactive({ uDriveSelected: [] as string[], isBusy: false })

  const answering = oneAtATime(page)

  async function acceptMultipleUDrive({ all = false } = {}): Promise<void> {
    // Picked before the question, so the days it names are those of the drives that are then
    // assigned.
    const drives = unassignedDriving.drives.filter(
      (drive) => all || page.uDriveSelected.includes(keyOf(drive)),
    )
    // Several drives may fall on one day. Each day is named, unlocked and judged once.
    const days = [...new Set(drives.map(({ DRIVEDAY }) => DRIVEDAY))]
    if ((await confirmMessage(questionOf(days, all), 'ADD DRIVE TIME', ['Add Drive Time', 'Cancel'])) !== 1)
      return
    try {
      // Must come first: `assignDrive` refuses a certified day with "locked" and stores nothing.
      await unlock(days)
      const outcomes = await assignAll(drives)
      for (const day of days) await getViolations(day, { force: true })
      modalShowTry('Updating . . .')
      await findAnew()
      page.uDriveSelected = []
      modalHideTry()
      // The outcomes are a set, so ten drives that failed alike give one message. The covering
      // note is taken away before, as a message may wait for the driver.
      for (const outcome of outcomes) if (outcome !== 'other truck') await tellUnstored(outcome, WISH)
    } finally {
      modalHideTry()
    }
  }

  return {
    page,
    assignDriveTime: answering(assignDriveTime),
    acceptMultipleUDrive: answering(acceptMultipleUDrive),
    rejectDrive: answering(rejectDrive),
    // While an answer is being stored, the page stays open.
    exitUnassignedDrive: () => void (page.isBusy || popPage()),
  }
}

/** Runs whenever the page closes. */
export async function endDriveReview(): Promise<void> {
  unassignedDriving.busyGettingUnassignedDriving = false
  await covered('Updating . . .', findAnew)
}

async function tell(outcome: Assigned): Promise<void> {
  if (outcome === 'changed') return void showToast('Unidentified driving assigned.', 'long')
  if (outcome !== 'other truck') return tellUnstored(outcome, WISH)
  const vehicle = text(getVehicleType()).toLowerCase()
  await showMessage(
    text('A different {0} was being driven on this date.', vehicle),
    'UNIDENTIFIED DRIVING',
    'Close',
  )
}

async function assignDriveTime(drive: UnassignedDrive): Promise<void> {
  const question = 'Are you sure you want to add this drive time to your log?'
  if ((await confirmMessage(question, 'ADD DRIVE TIME', ['Yes', 'No'])) !== 1) return
  const { startTime, endTime, DRIVEDAY } = drive
  const note = `Add drive time to the log ${formatDate(startTime, 'MM/DD/YYYY HH:mm')} to ${formatDate(endTime, 'MM/DD/YYYY HH:mm')}`
  await saveEldEdits(note, { type: AUDIT_NOTE })
  // Comes before the log is changed, because showing another day closes the open panel, which may
  // still store something.
  await showDay(DRIVEDAY)
  const outcome = await assignDrive(drive)
  if (outcome === 'changed') await getViolations(DRIVEDAY, { force: true })
  // After "unchanged" and "other truck" the answer is stored all the same, so the list has to be
  // read again. "locked" and "failed" have stored nothing.
  if (outcome !== 'locked' && outcome !== 'failed') await findAnew()
  await tell(outcome)
  if (outcome === 'locked') await popPage()
}

const ADDS =
  'This process can take 5 - 10 minutes in some cases. Are you sure you want to add this drive time to your log(s)? The following logs will be uncertified and the selected drive time will be added to them.'

function questionOf(days: number[], all: boolean): string {
  const warning = all ? `${text('ACCEPTING ALL UNIDENTIFIED DRIVE TIME!! ARE YOU SURE?')} ` : ''
  const list = days.map((day) => formatDate(day, 'MM/DD/YYYY')).join(', ')
  return `${warning}${text(ADDS)} ${list}`
}

async function unlock(days: number[]): Promise<void> {
  modalShowTry('Unlocking Logs . . .')
  for (const day of days) if (await checkElogLock(day)) await unLockELog(day, { quiet: true })
}

/**
 * One after the other, not in parallel: two drives of one day change the same log, and the second
 * must find the rows that the first has left.
 */
async function assignAll(drives: UnassignedDrive[]): Promise<Set<Assigned>> {
  const outcomes = new Set<Assigned>()
  for (const [index, drive] of drives.entries()) {
    modalShowTry(text('Assigning Driving . . . {0} of {1}', index + 1, drives.length))
    outcomes.add(await assignDrive(drive))
  }
  return outcomes
}

/** Rejects a drive. If it is rejected already, takes that back. */
async function rejectDrive(drive: UnassignedDrive): Promise<void> {
  const { DRIVEDAY } = drive
  await showDay(DRIVEDAY)
  const isRestored = drive.reviewed === REJECTED
  // A drive with asset 0 names no truck, so the tractor of that day stands in. If there is none
  // either, the server isn't asked.
  const truck = drive.assetid || tractorOf(DRIVEDAY)
  // Not awaited: the rejection doesn't depend on the server's records.
  if (!isRestored && truck) void getMissingDrivingRecsFromServer(truck, DRIVEDAY, { getAllRecords: true })

  const reviewed = isRestored ? undefined : REJECTED
  const note = `${isRestored ? 'Restore' : 'Rejected'} Unidentified Driving Record for ${timesOf(drive)}`
  // The note and the answer are stored together or not at all.
  const statements = [eldEdit(note, { logDate: DRIVEDAY }), ...decision(drive, reviewed)]
  if (!(await db.transact(statements)).ok) return tellUnstored('failed', WISH)
  // Replaced in place, without a new search. The key finds the drive even if the list has been
  // fetched again and holds other objects. After a failure this isn't reached, so the list goes on
  // showing the stored answer.
  setDrives(
    unassignedDriving.drives.map((other) => (keyOf(other) === keyOf(drive) ? { ...other, reviewed } : other)),
  )
  showToast(`Unidentified Driving ${isRestored ? 'Restored' : 'Rejected'}.`, 'long')
}
