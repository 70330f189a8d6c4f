// The copy of the log in the phone's Downloads is plain text. A driver edits it, and has the app restore it.
import { expect, test } from 'vitest'
import { backupPath } from '../../../src/backup/folder/backupFolder.ts'
import { backUpLog } from '../../../src/backup/log/saveLog.ts'
import { openMaintenance } from '../../../src/backup/maintenance/maintenancePage.ts'
import { getPeopleID } from '../../../src/config/signIn.ts'
import { modalButton } from '../../../src/core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { bringUpToDate } from '../../../src/editor/certify/certifyDay.ts'
import { lockElog } from '../../../src/elog/certification.ts'
import { changeDay, readDay } from '../../../src/elog/changeDay.ts'
import { setAuthority } from '../../../src/elog/rows/authority.ts'
import { isViolationRow, overlap, planTo } from '../../../src/elog/rows/dayRows.ts'
import { rowsOf } from '../../../src/elog/testing/testLog.ts'
import { isRest } from '../../../src/hos/duties.ts'
import { CERTIFIED, DRIVING, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { simulatedDay } from '../../day.ts'

/**
 * Twelve hours at the wheel without a break, more than the 11 that the US rules allow after a
 * rest, and then two hours of work. That gives the driver violations to wish away.
 */
const TOO_LONG = 'off 0-3, drive 3-15, on 15-17, off 17-24'

/** What phone and carrier tell of yesterday, of which the driver would like to have less. */
async function afterRestoring(forge: (text: string) => string) {
  const { time, phone, server } = await simulatedDay()
  const yesterday = dayDelta(todayMidnight(), -1)
  // Without a rowid the rows count as new ones. All get the same city and odometer, so that a
  // forged value shows up at once as something other than "Joplin 500".
  const rows = rowsOf(TOO_LONG, yesterday).map((row) => ({
    ...row,
    rowid: undefined,
    city: 'Joplin',
    odometer: 500,
  }))
  const { logs } = server.holdings
  // Takes from the carrier all that starts yesterday or later, so that what it holds of that day
  // afterwards has come from the phone.
  logs[getPeopleID()] = logs[getPeopleID()].filter(({ STARTTIME }) => STARTTIME < yesterday)
  await changeDay(yesterday, (stored) => planTo(stored, rows), { mayCutDriving: 'AOBRD day' })
  await bringUpToDate(yesterday)
  await lockElog(yesterday)
  // The day is certified first, then gets two minutes to be sent, and is backed up last. The
  // backup thus holds a signed day, and the carrier knows it too.
  await time.passes(2 * MINUTE)
  await backUpLog()
  const name = `elogs-${getPeopleID()}-20260610.txt`
  const kept = await phone.files.readText(backupPath(name))
  const before = await readDay(yesterday)

  phone.files.toPick = { name, content: forge(kept.ok ? kept.value : kept.why) }
  void openMaintenance().selectRestoreFile()
  // The restore waits for an answer, so the prompt needs a moment to open before its button can be
  // pressed.
  await time.passes(SECOND)
  modalButton(1)
  await time.passes(2 * MINUTE)
  const after = await readDay(yesterday)
  const told = server.holdings.logs[getPeopleID()].filter(
    ({ STARTTIME }) => dayDelta(STARTTIME, 0) === yesterday,
  )
  // Two of these are differences from the violations before the restore: with 2 before and 3
  // after, violations is 1, and 0 means that none was lost or doubled. restsAtTheWheel is true if
  // some rest row shares time with a driving row.
  return {
    isCertified: after.some(({ status }) => status === CERTIFIED),
    restsAtTheWheel: after.some(
      (row) => isRest(row) && after.some((other) => other.status === DRIVING && overlap(row, other)),
    ),
    violations: after.filter(isViolationRow).length - before.filter(isViolationRow).length,
    driving: after
      .filter(({ status }) => status === DRIVING)
      .map(({ city, odometer }) => `${city} ${odometer}`),
    atCarrier:
      told.filter(({ DUTYSTATUS }) => DUTYSTATUS === 10).length - before.filter(isViolationRow).length,
  }
}

/**
 * Applies a change to the log rows of a backup, which are the lines starting with the logdatestr
 * key, and leaves all other lines as they are. A change that returns undefined drops its row,
 * because flatMap adds nothing for an empty array. Spreading the old row first keeps the order of
 * its keys, so the line still starts the same way.
 */
const lines = (change: (row: Record<string, unknown>) => object | undefined) => (text: string) =>
  text
    .split('\n')
    .flatMap((line) => (line.startsWith('{"logdatestr') ? (change(JSON.parse(line)) ?? []) : [line]))
    .map((line) => (typeof line === 'string' ? line : JSON.stringify(line)))
    .join('\n')

const REST_ON_DUTY = setAuthority('', { fhExempt: 'B' })

// isCertified says whether the signature outlives the restore. It is expected to stand when
// nothing was changed and when driving was turned into rest, and to fall in the other cases.
// Whatever was forged, the driving, the violations and the carrier's count have to come out as
// they were.
test.each([
  { what: 'nothing', forge: (text: string) => text, isCertified: true },
  {
    what: 'the violations',
    forge: lines((row) => (row.status === 10 ? undefined : row)),
    isCertified: false,
  },
  {
    what: 'where and how far he drove',
    forge: lines((row) => ({ ...row, city: 'Tulsa', odometer: 7 })),
    isCertified: false,
  },
  {
    what: 'his work',
    forge: lines((row) => (row.status === ON_DUTY ? { ...row, status: OFF_DUTY } : row)),
    isCertified: false,
  },
  {
    what: 'what he may claim',
    forge: lines((row) => (row.status === ON_DUTY ? { ...row, authority: REST_ON_DUTY } : row)),
    isCertified: false,
  },
  {
    what: 'the day of a rest, which lies over his drive',
    forge: lines((row) =>
      row.status === DRIVING && row.logdate === dayDelta(todayMidnight(), -1)
        ? { ...row, status: OFF_DUTY, logdate: dayDelta(todayMidnight(), -2) }
        : row,
    ),
    isCertified: true,
  },
  {
    what: 'his driving',
    forge: lines((row) => (row.status === DRIVING ? { ...row, status: OFF_DUTY } : row)),
    isCertified: true,
  },
])('a backup in which the driver has changed $what', async ({ forge, isCertified }) => {
  const { driving, ...restored } = await afterRestoring(forge)
  expect(restored).toEqual({ isCertified, restsAtTheWheel: false, violations: 0, atCarrier: 0 })
  // Compared as a set, since the drive may lie in more than one row. An empty set would fail, so
  // at least one driving row must remain, and none may show the forged Tulsa or 7.
  expect(new Set(driving)).toEqual(new Set(['Joplin 500']))
})
