// The log comes back from its backup: after the database was lost, and when the app is killed meanwhile.
import { expect, test } from 'vitest'
import { DATABASE } from '../../../src/config/database/databaseName.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import type { Database } from '../../../src/platform/storage/database.ts'
import { done, refused } from '../../../src/platform/tried.ts'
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
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
  void app.setCurrentDuty(ON_DUTY)
  await time.passes(HOUR)

  const database = await tablet.databases.open(DATABASE)
  if (!database.ok) throw new Error(database.why)
  const log = async () => {
    const sql =
      'SELECT logdate, status, starttime, endtime, reason, timezone FROM elog ORDER BY starttime, status'
    const read = await database.value.transact([{ sql }])
    return read.ok ? read.value[0].rows : []
  }
  const { backUpLog, updateLogFromFile } = await thisRun()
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
  void updateLogFromFile(`elogs-${carrier.driver('Dale').id}-20260610.txt`)
  await time.settled()
  expect(app.life.isDead()).toBe(true)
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
  carrier.suffer({ kind: 'down' })
  void offline.setCurrentDuty(SLEEPER)
  await time.passes(HOUR)
  offline.life.ends()
  carrier.suffer()

  const app = await works({ ...tablet, databases: simulatedDatabases() })
  const slept = async () => (await app.readDay(todayMidnight())).filter(({ status }) => status === SLEEPER)
  expect(await slept()).toEqual([])
  const { getBackupFileList, updateLogFromFile } = await thisRun()
  const [kept] = (await getBackupFileList(`elogs-${id}-20260610-`)).slice(-1)
  await updateLogFromFile(kept)
  expect(await slept()).toHaveLength(1)
  await time.passes(MINUTE)
  const atCarrier = carrier.holdings.logs[id].filter(({ STARTTIME }) => STARTTIME >= todayMidnight())
  expect(atCarrier.filter(({ DUTYSTATUS }) => DUTYSTATUS === SLEEPER)).toHaveLength(1)
})

/** Makes one day of a database that was set aside unreadable: every statement that meets a row of that day fails. */
function losesDay({ databases }: Handset, day: number): void {
  const { openSetAside } = databases
  databases.openSetAside = async (name) => {
    const opened = await openSetAside(name)
    if (!opened.ok) return opened
    const transact: Database['transact'] = async (statements) => {
      const tried = await opened.value.transact(statements)
      const isMet =
        tried.ok && tried.value.some(({ rows }) => rows.some((row) => row.rowid && row.logdate === day))
      return isMet ? refused('failed', 'SQLITE_CORRUPT') : tried
    }
    return done({ transact })
  }
}

test('what waited for the carrier in a database that was set aside waits in the new one, once, and its log is a backup', async () => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const { id } = carrier.driver('Dale')
  const works = async () => {
    carrier.suffer()
    const app = await startApp(tablet, carrier)
    await time.passes(20 * SECOND)
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(20 * SECOND)
    carrier.suffer({ kind: 'down' })
    return app
  }
  const arrivals = 'SELECT jobid FROM sendarrival'
  const before = await works()
  for (const jobid of [7, 8])
    await before.db.write('INSERT INTO sendarrival (peopleid, jobid) VALUES (?, ?)', [id, jobid])
  await before.db.write('INSERT INTO sendarrival (peopleid, jobid) VALUES (999, 9)')
  await before.db.write('INSERT INTO clockdaylog (peopleid, clockin) VALUES (?, ?)', [id, Date.now()])
  await before.db.write('INSERT INTO elog (peopleid, logdate, status, starttime) VALUES (?, 1, 0, 1)', [id])
  before.life.ends()
  await tablet.databases.setAside(DATABASE)
  losesDay(tablet, 1)

  const app = await works()
  await app.db.write('INSERT INTO sendarrival (peopleid, jobid) VALUES (?, 6)', [id])
  await time.passes(2 * MINUTE)
  expect(await app.db.read(arrivals)).toEqual([{ jobid: 6 }, { jobid: 7 }, { jobid: 8 }])
  // The old database had a working day without an end. The app has given it one.
  const days = 'SELECT count(*) AS days FROM clockdaylog WHERE clockout >= clockin'
  expect(await app.db.read(days)).toEqual([{ days: 1 }])
  const { getBackupFileList } = await thisRun()
  expect(await getBackupFileList(`elogs-${id}-2026`)).toContainEqual(
    expect.stringMatching(/-\d{8}-\d{6}\.txt$/),
  )
  app.life.ends()

  const next = await startApp(tablet, carrier)
  await time.passes(3 * MINUTE)
  expect(await next.db.read(arrivals)).toHaveLength(3)
})

test('hours that only a database knew that was set aside come back by one tap, and reach the carrier', async () => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const { id } = carrier.driver('Dale')
  const works = async () => {
    const app = await startApp(tablet, carrier)
    await time.passes(20 * SECOND)
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)
    return app
  }
  const offline = await works()
  carrier.suffer({ kind: 'down' })
  void offline.setCurrentDuty(SLEEPER)
  await time.passes(HOUR)
  offline.life.ends()
  await tablet.databases.setAside(DATABASE)
  carrier.suffer()

  const app = await works()
  const slept = () => carrier.holdings.logs[id].filter(({ DUTYSTATUS }) => DUTYSTATUS === SLEEPER)
  const before = slept().length
  expect(app.prompt.shown?.modalTitle).toBe('Your earlier log')
  app.modalButton(1)
  await time.passes(2 * MINUTE)
  expect(slept()).toHaveLength(before + 1)
})

test.each([
  { who: 'Renee', earlier: [] },
  { who: 'Dale', earlier: [5] },
])(
  'the routes that waited in a database that was set aside are no other driver’s, nor newer than today’s: $who',
  async ({ who, earlier }) => {
    setHomeTimeZone(-6, false)
    const time = steppedTime('2026-06-10T07:00')
    const [carrier, tablet] = [openCarrier(), newHandset()]
    const works = async (name: string) => {
      carrier.suffer()
      const app = await startApp(tablet, carrier)
      await time.passes(20 * SECOND)
      void app.signIn(carrier.driver(name))
      await time.passes(SECOND)
      app.choosesZone(CENTRAL)
      await time.passes(20 * SECOND)
      carrier.suffer({ kind: 'down' })
      return app
    }
    const before = await works('Dale')
    const { routeKey } = await import('../../../src/papers/upload/routeRows.ts')
    const insert = 'INSERT INTO routedetails (routeid, routetractorid) VALUES (?, 999)'
    for (const route of [5, routeKey()]) await before.db.write(insert, [route])
    before.life.ends()
    await tablet.databases.setAside(DATABASE)

    const app = await works(who)
    await time.passes(2 * MINUTE)
    const { routeData } = await import('../../../src/records/route/routeData.ts')
    const rows = await app.db.read('SELECT routeid, routetractorid FROM routedetails')
    const present = { routeid: routeData.RouteID, routetractorid: routeData.routeTractorID }
    expect(rows).toEqual(earlier.flatMap((routeid) => [{ routeid, routetractorid: 999 }, present]))
  },
)
