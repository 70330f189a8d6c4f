/*
 * Brings a past log day onto the page, picked from a calendar or given by the caller. If the phone
 * doesn't hold the day, the log is downloaded first, and showDay changes the shown day only after
 * that has worked, so a failed download leaves the page as it was. For days beyond the reach of
 * the arrows, the truck's positions follow in the background, and the rules are judged once more
 * with them.
 */
import { restoreTrackOf } from '../../../backup/positions/dayFiles.ts'
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { build } from '../../../core/build.ts'
import { checkConnection } from '../../../core/screen/connection.ts'
import { modalDisplay, modalHideTry } from '../../../core/screen/prompts/busy.ts'
import { modalShowMessage } from '../../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { calendarOf, dayDelta, instantOf, todayMidnight } from '../../../core/time/clock.ts'
import { isEmptyObj } from '../../../core/values.ts'
import { DAYS_KEPT } from '../../../elog/wholeDays.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { getViolations } from '../../../hos/violations.ts'
import { text } from '../../../i18n/text.ts'
import { getJobs } from '../../../jobs/sync/getJobs.ts'
import { phone } from '../../../platform/phone.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { downloadLog } from '../../../upload/log/logDownload.ts'
import { getAllManifest } from '../../../upload/manifestDownload.ts'
import { restoreGPSDayFromServer } from '../../../upload/positionDownload.ts'
import { isPastEdit, showDay } from './steps.ts'

/** The rules need the week before a day to judge it. */
const DAYS_BEFORE = 7

/** Lets the driver pick a past day from a calendar. */
export async function chooseEditDate(): Promise<void> {
  if (mustWait()) return
  const picked = await phone.dialogs.pickDate(text('Log Date'), calendarOf(Date.now())).answer
  if (picked === 'cancelled') return
  const today = todayMidnight()
  // The pick is kept within bounds: a future date becomes today, and one more than DAYS_KEPT days
  // back becomes the oldest day allowed.
  await showPastDay(Math.min(Math.max(instantOf(picked), dayDelta(today, -DAYS_KEPT)), today))
}

/** Shows a past day. If the phone no longer holds it, it is fetched from the carrier first. */
export async function showPastDay(day: number): Promise<'shown' | 'not on the device'> {
  if (!(await isHeld(day)) && !(await bringDay(day))) {
    // The connection is asked for again to tell the two causes apart: online, the carrier had
    // nothing to give; offline, nothing could be fetched.
    const refusal = checkConnection()
      ? { title: text('Log'), msg: 'The log of this day could not be loaded. Your carrier may have none.' }
      : {
          title: 'No Internet',
          msg: 'This Log is not on the device. You must be connected to the internet to download the log for editing.',
        }
    await modalShowMessage({ ...refusal, buttons: ['Ok'] })
    return 'not on the device'
  }
  await showDay(day)
  // Not awaited, so the driver sees the log at once while the track is still on its way.
  if (isPastEdit(day)) void bringTrackAndRoute(day)
  return 'shown'
}

/**
 * Days within reach of the arrows count as held without a query. An older one needs more than 7
 * distinct logged days from 7 days before it up to itself, which means all 8.
 */
const isHeld = async (day: number) => !isPastEdit(day) || (await countDays(day)) > DAYS_BEFORE

async function countDays(day: number): Promise<number> {
  // BETWEEN includes both ends, and DISTINCT counts a day with several rows once, so the result
  // lies between 0 and 8.
  const [{ count }] = await db.read<{ count: number }>(
    'SELECT COUNT(DISTINCT logdate) AS count FROM elog WHERE peopleid = ? AND logdate BETWEEN ? AND ?',
    [getPeopleID(), dayDelta(day, -DAYS_BEFORE), day],
  )
  return count
}

async function bringDay(day: number): Promise<boolean> {
  if (!checkConnection()) return false
  modalDisplay(text('Loading the log . . .'), MINUTE)
  try {
    // A manifest that is already there is used again. If there is still none after the fetch, the
    // log download isn't tried.
    if (isEmptyObj(routeData.manifest)) await getAllManifest()
    if (isEmptyObj(routeData.manifest)) return false
    await downloadLog(dayDelta(day, 1))
    // One logged day of the eight is enough here, whereas isHeld wants all eight. A day whose week
    // has gaps is therefore fetched anew each time it is opened.
    return (await countDays(day)) > 0
  } finally {
    // Takes the busy notice away after an early return or an error too.
    modalHideTry()
  }
}

/** The truck's positions of that day decide which country's rules and which exemptions apply. */
async function bringTrackAndRoute(day: number): Promise<void> {
  if (build.agriculture && checkConnection())
    void getJobs({ forceDownload: true, fullJobComm: true, sixMonths: true })
  // What the phone has comes first. Only if that restores nothing is the server asked, and then
  // the restore runs again on what has arrived.
  if (!(await restoreTrackOf(day))) {
    await restoreGPSDayFromServer(day)
    await restoreTrackOf(day)
  }
  // Has to come last: showDay has had the day judged already, but without this track.
  await getViolations(day)
}
