import { expect, test } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { randomFrom } from '../../sim/random.ts'
import { newLife } from '../../sim/restart/killable.ts'
import { forgetLastRun } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import type { Database } from '../platform/storage/database.ts'
import { done } from '../platform/tried.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'

type Change = { at: number; duty: Duty }

/** Starts the app anew on what is stored: nothing else is left of the run before. */
async function startApp(database: Database) {
  forgetLastRun()
  const { usePhone } = await import('../platform/phone.ts')
  const phone = simulatedPhone()
  await phone.secrets.set({ USER_KEY: 'key' })
  usePhone({ ...phone, databases: { ...phone.databases, open: async () => done(database) } })
  const { db, openKVDDatabase } = await import('../config/db.ts')
  const { createTables } = await import('../config/database/schema.ts')
  await openKVDDatabase()
  await createTables()
  if ((await db.read('SELECT 1 FROM settings')).length === 0) {
    await db.write(
      "INSERT INTO settings (cfgid, value) VALUES ('HOME_TIMEZONE', -6), ('PERSON_ID', 7), ('USERID', '7')",
    )
    await db.write('INSERT INTO elog (peopleid, logdate, status, starttime, endtime) VALUES (7, 0, 0, 0, 0)')
  }
  const { default: recording } = await import('./start.ts')
  recording.listen()
  const { loadSettings } = await import('../config/store/loadSettings.ts')
  await loadSettings()
  const { logLoading } = await import('../records/log/logLoading.ts')
  logLoading.downloadEldDay = -1
  // The hours rules have tests of their own.
  const { eLogData } = await import('../records/log/eLogData.ts')
  eLogData.currentLogDate = 0
  const { startUpdateElog } = await import('./minute/minuteUpdate.ts')
  await startUpdateElog()
  return { ...(await import('./dutyChange.ts')), ...(await import('../elog/changeDay.ts')) }
}

test.each([1, 2, 3, 4, 5, 6, 7])(
  'killed in step %i of the first change after a long sleep, the app makes no work of the sleep',
  async (transactions) => {
    const time = steppedTime('2026-06-10T08:00:20')
    const opened = await simulatedPhone().databases.open('kavrindb')
    if (!opened.ok) throw new Error('No database')
    const life = newLife()
    let app = await startApp(life.over(opened.value))
    await time.passes(2 * MINUTE)
    time.sleeps(7 * HOUR)
    const changedAt = Date.now() - 20 * SECOND
    const { storeSettings } = await import('../config/settings.ts')
    await storeSettings({ LAST_TIME_IN_APP: Date.now() })
    life.endsAfter(transactions, 'stored')
    void app.setCurrentDuty(ON_DUTY)
    await time.passes(MINUTE / 2)

    app = await startApp(opened.value)
    await time.passes(2 * MINUTE)
    const { todayMidnight } = await import('../core/time/clock.ts')
    expect(life.isDead()).toBe(true)
    expect(await app.readDay(todayMidnight())).toMatchObject([
      { status: OFF_DUTY, endtime: changedAt },
      { status: ON_DUTY, starttime: changedAt, endtime: changedAt + 3 * MINUTE },
    ])
  },
)

test('a tablet that boots with an earlier time leaves the log alone until it is set right', async () => {
  const time = steppedTime('2026-06-10T18:00:20')
  const opened = await simulatedPhone().databases.open('kavrindb')
  if (!opened.ok) throw new Error('No database')
  await (await startApp(opened.value)).setCurrentDuty(ON_DUTY)
  await time.passes(5 * MINUTE)
  const stored = () => opened.value.transact([{ sql: 'SELECT * FROM elog' }])

  time.sleeps(-3 * HOUR)
  const app = await startApp(opened.value)
  const before = await stored()
  await time.passes(5 * MINUTE)
  expect(await stored()).toMatchObject({ value: [{ rows: before.ok && before.value[0].rows }] })

  time.sleeps(3 * HOUR)
  await time.passes(2 * MINUTE)
  const { todayMidnight } = await import('../core/time/clock.ts')
  const { starttime, endtime } = (await app.readDay(todayMidnight())).at(-1)!
  expect(endtime - starttime).toBe(13 * MINUTE)
})

test.each([1, 2])(
  'an app that is killed again and again keeps what the driver was told is stored (%i)',
  async (seed) => {
    const time = steppedTime('2026-06-10T08:00:20')
    const random = randomFrom(seed)
    const opened = await simulatedPhone().databases.open('kavrindb')
    if (!opened.ok) throw new Error('No database')
    const acknowledged: Change[] = []
    let kills = 0
    let life = newLife()
    let app = await startApp(opened.value)
    const begin = Date.now()

    while (Date.now() < begin + 4 * HOUR) {
      if (life.isDead() || !life.isDoomed()) {
        kills++
        life = newLife()
        app = await startApp(life.over(opened.value))
        life.endsAfter(1 + random.below(60), random.oneOf(['stored', 'lost']))
      }
      const change = { at: Date.now(), duty: random.below(4) as Duty }
      void app
        .setCurrentDuty(change.duty)
        .then((outcome) => outcome === 'changed' && acknowledged.push(change))
      await time.passes((2 + random.below(10)) * MINUTE)
    }

    app = await startApp(opened.value)
    const { isDutyRow } = await import('../elog/rows/dayRows.ts')
    const { todayMidnight } = await import('../core/time/clock.ts')
    const log = (await app.readDay(todayMidnight())).filter(isDutyRow)
    const gaps = log.slice(1).filter((row, index) => row.starttime !== log[index].endtime)
    const lost = acknowledged.filter(
      ({ at, duty }) => log.find((row) => row.starttime <= at && at < row.endtime)?.status !== duty,
    )
    expect(kills).toBeGreaterThan(5)
    expect(acknowledged.length).toBeGreaterThan(10)
    expect({ gaps, lost }).toEqual({ gaps: [], lost: [] })
  },
)

test('who has told a full phone what he did is asked again if the app ends before it can store that', async () => {
  const time = steppedTime('2026-06-10T08:00:20')
  const opened = await simulatedPhone().databases.open('kavrindb')
  if (!opened.ok) throw new Error('No database')
  void (await startApp(opened.value)).setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  const { storeSettings } = await import('../config/settings.ts')
  await storeSettings({ LAST_TIME_IN_APP: Date.now() })
  time.sleeps(2 * HOUR)

  const shownPrompt = async () => {
    await time.passes(2 * MINUTE)
    return import('../core/screen/prompts/prompt.ts')
  }
  const life = newLife()
  await startApp(life.over(opened.value))
  const { prompt, modalButton } = await shownPrompt()
  expect(prompt.shown?.modalTitle).toBe('LOG IS NOT UP TO DATE')
  life.refusesWrites(Infinity, 'elog')
  modalButton(4)
  await time.passes(SECOND)
  life.ends()

  await startApp(opened.value)
  expect((await shownPrompt()).prompt.shown?.modalTitle).toBe('LOG IS NOT UP TO DATE')
})
