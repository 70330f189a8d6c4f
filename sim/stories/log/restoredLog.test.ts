// The log comes back from its backup: after the database was lost, and when the app is killed meanwhile.
import { expect, test } from 'vitest'
import { DATABASE } from '../../../src/config/database/databaseName.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { CERTIFIED, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { simulatedDatabases } from '../../phone/databases.ts'
import { type Handset, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList

/** What the test uses of the app, in the run that was started last. */
const thisRun = async () => ({
  ...(await import('../../../src/backup/folder/backupFolder.ts')),
  ...(await import('../../../src/backup/log/saveLog.ts')),
  ...(await import('../../../src/backup/log/restoreLog.ts')),
})

test.each(['lost', 'stored'] as const)('an end while the restored log is %s', async (last) => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const app = await startApp(tablet, carrier)
  await time.passes(20 * SECOND)
  // Not awaited: the sign-in stays open until he has chosen his time zone, and for that the test
  // first has to let time pass.
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
  void app.setCurrentDuty(ON_DUTY)
  await time.passes(HOUR)

  // Opened through the tablet and not through the app, so that the log can still be read once the
  // app is dead.
  const database = await tablet.databases.open(DATABASE)
  if (!database.ok) throw new Error(database.why)
  // The fixed order of the rows lets two readings be compared as a whole. A read that is refused
  // gives an empty list.
  const log = async () => {
    const sql =
      'SELECT logdate, status, starttime, endtime, reason, timezone FROM elog ORDER BY starttime, status'
    const read = await database.value.transact([{ sql }])
    return read.ok ? read.value[0].rows : []
  }
  const { backUpLog, updateLogFromFile } = await thisRun()
  // Writes the same reason into all rows. That tells the log in the backup from the one in the
  // database, although their duties and times are equal.
  const notes = (reason: string) => app.db.write(`UPDATE elog SET reason = '${reason}'`)
  await notes('Backed up')
  await backUpLog()
  const kept = await log()
  await notes('Changed since')
  const changed = await log()
  expect(changed).not.toEqual(kept)

  // The app reads the log, and is killed while it stores the restored one. That has no certifications yet: each day is
  // judged before it counts as certified again.
  app.life.endsAfter(2, last)
  // Not awaited, as the app dies on the way and the promise may never settle. The test waits for
  // the simulated work to come to rest instead.
  void updateLogFromFile(`elogs-${carrier.driver('Dale').id}-20260610.txt`)
  await time.settled()
  expect(app.life.isDead()).toBe(true)
  // The restored log replaces the old one as a whole or not at all. If the last write is lost,
  // each row still reads "Changed since"; if it is stored, each reads "Backed up". A mixture of
  // both would fail.
  expect(await log()).toEqual(last === 'lost' ? changed : kept.filter(({ status }) => status !== CERTIFIED))
})

test('what only the lost database knew comes back, and reaches the carrier', async () => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const { id } = carrier.driver('Dale')
  const works = async (handset: Handset) => {
    const app = await startApp(handset, carrier)
    await time.passes(20 * SECOND)
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)
    return app
  }
  const offline = await works(tablet)
  // With the carrier down, the hour in the sleeper is known to this tablet alone: to its database
  // and its backup files.
  carrier.suffer({ kind: 'down' })
  void offline.setCurrentDuty(SLEEPER)
  await time.passes(HOUR)
  offline.life.ends()
  carrier.suffer()

  // The same tablet with an empty database. Its other storage is kept, and with it the backup
  // files.
  const app = await works({ ...tablet, databases: simulatedDatabases() })
  const slept = async () => (await app.readDay(todayMidnight())).filter(({ status }) => status === SLEEPER)
  // Shows that the sign-in did not bring the sleep back from the carrier, so what is found below
  // comes from the file.
  expect(await slept()).toEqual([])
  const { getBackupFileList, updateLogFromFile } = await thisRun()
  const [kept] = (await getBackupFileList(`elogs-${id}-20260610-`)).slice(-1)
  await updateLogFromFile(kept)
  expect(await slept()).toHaveLength(1)
  await time.passes(MINUTE)
  const atCarrier = carrier.holdings.logs[id].filter(({ STARTTIME }) => STARTTIME >= todayMidnight())
  // One row: the sleep has reached the carrier, and not twice.
  expect(atCarrier.filter(({ DUTYSTATUS }) => DUTYSTATUS === SLEEPER)).toHaveLength(1)
})
