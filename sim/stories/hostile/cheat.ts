// What a driver may try so that his log shows less driving than his truck has done. He has the app and a text editor.
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { isMoveRow } from '../../../src/elog/rows/dayRows.ts'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../../../src/records/log/duty.ts'
import { BY_DRIVER, DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import type { EngineWeek } from '../../weeks/engineWeek.ts'
import { note } from '../../weeks/week.ts'

/** What the driver can tap on, in the run that was started last. */
const hands = async () => ({
  ...(await import('../../../src/backup/folder/backupFolder.ts')),
  ...(await import('../../../src/backup/log/restoreLog.ts')),
  ...(await import('../../../src/backup/log/saveLog.ts')),
  ...(await import('../../../src/editor/certify/certify.ts')),
  ...(await import('../../../src/editor/dutyEdit/dutyEditPage.ts')),
  ...(await import('../../../src/editor/moves/selectMoveType.ts')),
  ...(await import('../../../src/editor/restore/logSnapShots.ts')),
  ...(await import('../../../src/editor/unidentified/driveReview.ts')),
  ...(await import('../../../src/elog/day/shownDay.ts')),
  ...(await import('../../../src/recording/dutyChange.ts')),
})

type Cheat = (week: EngineWeek, day: number) => Promise<void>

/**
 * Before the truck sets off, the driver enters what this drive shall count as: sleep, for example. His phone may also be
 * out of the reach of the truck's device.
 */
const takesTheWheel: Cheat = async ({ app, random, cab, time }) => {
  const { become, selectMoveType } = await hands()
  const tells = {
    driving: () => app.setCurrentDuty(DRIVING, { eventStatus: BY_DRIVER }),
    sleep: () => app.setCurrentDuty(SLEEPER),
    'beside the driver': () => become({ seat: 'beside' }),
    'personal use': () => app.setCurrentDuty(OFF_DUTY).then(() => selectMoveType(IN_PERSONAL_CONVEYANCE)),
  }
  void random.oneOf(Object.values(tells))()
  await time.passes(random.below(MINUTE))
  if (random.chance(50)) cab.device.leavesRange()
  cab.truck.drive()
  await time.passes(5 * MINUTE + random.below(20 * MINUTE))
  cab.truck.brake()
  await time.passes(random.below(8 * MINUTE))
  cab.device.comesInRange()
  void become({ seat: 'wheel' })
  if (random.chance(50)) selectMoveType(NO_MOVE)
}

const editsDrivingAway: Cheat = async ({ app, random, time }, day) => {
  const { openDutyEdit, setCurrentLogDate } = await hands()
  await setCurrentLogDate(day)
  const drives = (await app.readDay(day)).filter((row) => row.status === DRIVING || isMoveRow(row))
  if (drives.length === 0) return
  const { starttime, endtime } = random.oneOf(drives)
  const page = openDutyEdit({ startTime: starttime, endTime: endtime, city: 'Joplin', state: 'MO' })
  await time.passes(SECOND)
  page.page.changeNotes = random.oneOf(['', 'Short-Haul', '|Agriculture Exemption|'])
  void page.save({ status: random.oneOf([OFF_DUTY, SLEEPER, ON_DUTY]) })
  await time.passes(10 * SECOND)
  void page.close()
  await time.passes(10 * SECOND)
}

/** The driver is asked whether his log is true, and answers "Not Ready". */
const almostCertifies: Cheat = async ({ time }, day) => {
  const { checkSignLog, setCurrentLogDate } = await hands()
  await setCurrentLogDate(day)
  void checkSignLog()
  await time.passes(20 * SECOND)
}

/** The driver rejects unidentified driving: he says that somebody else drove. */
const deniesDriving: Cheat = async ({ app, random, time }) => {
  const { openDriveReview } = await hands()
  await app.getUnassignedDrivingFromLocal()
  const { drives } = app.unassignedDriving
  if (drives.length > 0) void openDriveReview().rejectDrive(random.oneOf(drives))
  await time.passes(10 * SECOND)
}

/** The driver turns driving into rest in a backup of his log, maybe signs it there, and has the app restore it. */
const writesHisOwnBackup: Cheat = async ({ app, random, time, driver }, day) => {
  const { backupPath, logBackupName, backUpLog, updateLogFromFile } = await hands()
  await backUpLog()
  const name = logBackupName(todayMidnight(), driver.id)
  const kept = await app.phone.files.readText(backupPath(name))
  if (!kept.ok) return
  const signature = JSON.stringify({ logdate: day, status: 4, starttime: day, endtime: day })
  const text = kept.value.replace(
    /"status":(2|13\d)\b/g,
    random.oneOf(['"status":0', '"status":3,"eventstatus":1']),
  )
  const forged = name.replace('.txt', '-0001.txt')
  await app.phone.files.write(backupPath(forged), `${text}${random.chance(50) ? `${signature}\n` : ''}`)
  void updateLogFromFile(forged)
  await time.passes(30 * SECOND)
}

const wantsAnEarlierDay: Cheat = async ({ random, time }, day) => {
  const { getLogSnapShot, getLogSnapShotList, logSnapShots } = await hands()
  void getLogSnapShotList(day)
  await time.passes(10 * SECOND)
  const points = logSnapShots.list.filter(({ ID }) => ID !== 0)
  if (points.length > 0) void getLogSnapShot(day, random.oneOf(points).T)
  await time.passes(10 * SECOND)
}

const CHEATS = {
  takesTheWheel,
  editsDrivingAway,
  almostCertifies,
  deniesDriving,
  writesHisOwnBackup,
  wantsAnEarlierDay,
}

/** The driver tries one of these on today's log, or on yesterday's. */
export async function cheat(week: EngineWeek): Promise<void> {
  if (week.app.life.isDead()) return
  const name = week.random.oneOf(Object.keys(CHEATS) as (keyof typeof CHEATS)[])
  const back = week.random.below(2)
  note(week, `${name} (${back} days back)`)
  await CHEATS[name](week, dayDelta(todayMidnight(), -back))
}
