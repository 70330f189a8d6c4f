import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { newHandset, startApp } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { simulatedCab } from '../../sim/truck/cab.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { isAssumed } from '../elog/rows/claim.ts'
import { isDutyRow } from '../elog/rows/dayRows.ts'
import { DAY, textOf } from '../elog/testing/testLog.ts'
import type { Statement } from '../platform/storage/database.ts'
import { done, refused } from '../platform/tried.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'

const [, , CENTRAL] = timezoneList

const NOTHING = (_: Statement) => false
const EVERYTHING = () => true
const WRITES = ({ sql }: Statement) => !sql.startsWith('SELECT')

/** The whole app, on a phone whose store can fail. Its driver is on duty since seven. */
async function onDuty() {
  const time = steppedTime('2026-06-10T06:55:10')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const store = { refuses: NOTHING, refusals: 0 }
  const opened = await handset.databases.open('kavrindb')
  if (!opened.ok) throw new Error('No database')
  const database = opened.value
  async function transact(statements: readonly Statement[]) {
    if (!statements.some(store.refuses)) return database.transact(statements)
    // A loop without end runs into the test's limit, and doesn't hang the whole run.
    if (++store.refusals > 5000) await new Promise(() => undefined)
    return refused('failed')
  }
  handset.databases.open = async () => done({ transact })

  const cab = {
    time,
    carrier,
    store,
    app: await startApp(handset, carrier),
    async restart() {
      cab.app.life.ends()
      cab.app = await startApp(handset, carrier)
      await time.passes(MINUTE)
    },
    async signIn() {
      void cab.app.signIn(carrier.driver('Dale'))
      await time.passes(SECOND)
      cab.app.choosesZone(CENTRAL)
      await time.passes(2 * MINUTE - SECOND)
    },
    async signOut() {
      carrier.suffer({ kind: 'rejects keys' })
      await cab.restart()
      carrier.suffer()
      await cab.restart()
    },
    log: async (day = DAY) => textOf((await cab.app.readDay(day)).filter(isDutyRow), day),
  }
  await time.passes(MINUTE)
  await cab.signIn()
  await time.reaches('2026-06-10T07:00:10')
  await cab.app.setCurrentDuty(ON_DUTY)
  await time.passes(10 * MINUTE)
  return cab
}

type Cab = Awaited<ReturnType<typeof onDuty>>

/** Ten minutes of driving, and ten off duty. */
async function driveAndRest({ app, time }: Cab): Promise<void> {
  const { carries, truck } = simulatedCab()
  carries(app.phone)
  truck.crawl()
  for (const duty of [DRIVING, OFF_DUTY] as const) {
    void app.setCurrentDuty(duty)
    await time.passes(10 * MINUTE)
  }
}

test.each([
  { what: 'is gone', refuses: EVERYTHING },
  { what: 'is full', refuses: WRITES },
])(
  'when the store $what for a while, no change is lost and the malfunction is noted once',
  async ({ refuses }) => {
    const cab = await onDuty()
    cab.store.refuses = refuses
    await driveAndRest(cab)
    expect(cab.store.refusals).toBeLessThan(2000)

    // The store works again in the middle of a round of tries.
    let left = 1
    cab.store.refuses = ({ sql }) => sql.startsWith('INSERT INTO elog ') && left-- > 0
    await cab.time.passes(MINUTE)
    await cab.restart()
    expect(await cab.log()).toBe('off 0-7, on 7-7:10, drive 7:10-7:20, off 7:20-7:33')
    expect(await cab.app.db.read("SELECT 1 FROM eventlog WHERE eventcode = 'R'")).toHaveLength(1)
  },
)

test.each([
  { when: 'after', setRight: (cab: Cab) => cab.restart().then(() => cab.time.sleeps(3 * HOUR)) },
  { when: 'before', setRight: (cab: Cab) => Promise.resolve(cab.time.sleeps(3 * HOUR)).then(cab.restart) },
])(
  'changes under a clock that is behind outlive a restart, when it is set right $when that',
  async ({ setRight }) => {
    const cab = await onDuty()
    cab.time.sleeps(-3 * HOUR)
    await driveAndRest(cab)
    await setRight(cab)
    await cab.time.passes(2 * MINUTE)
    expect(await cab.log()).toBe('off 0-7, on 7-7:10, drive 7:10-7:20, off 7:20-7:34')
  },
)

test('hours on the login page are no work', async () => {
  const cab = await onDuty()
  await cab.signOut()
  await cab.time.passes(2 * HOUR)
  await cab.signIn()
  expect(await cab.log()).toBe('off 0-7, on 7-7:12, off 7:12-9:15')
  expect(await cab.app.db.read('SELECT 1 FROM clockdaylog WHERE clockout IS NULL')).toEqual([])
})

test.each([
  {
    left: 'is killed',
    leaves: (cab: Cab) => cab.restart().then(() => cab.app.life.ends()),
    comesBack: (cab: Cab) => cab.restart(),
  },
  {
    left: 'is killed on the login page',
    leaves: (cab: Cab) => cab.signOut().then(() => cab.app.life.ends()),
    comesBack: (cab: Cab) => cab.restart().then(cab.signIn),
  },
  {
    left: 'sleeps',
    leaves: (cab: Cab) => cab.time.passes(MINUTE),
    comesBack: (cab: Cab) => cab.time.passes(MINUTE),
  },
  {
    left: 'sleeps (and wakes with his tap)',
    leaves: (cab: Cab) => cab.time.passes(MINUTE),
    comesBack: async (cab: Cab) => void cab.app.setCurrentDuty(OFF_DUTY),
  },
])(
  'who forgets to go off duty, and whose app $left for days, is off duty since its last word',
  async ({ leaves, comesBack }) => {
    const cab = await onDuty()
    await leaves(cab)
    cab.time.sleeps(3 * DAY_UNIX)
    await comesBack(cab)
    await cab.time.passes(MINUTE)
    const days = [0, 1, 2, 3].map((later) => cab.log(dayDelta(DAY, later)))
    expect(await Promise.all(days)).toEqual([
      'off 0-7, on 7-7:12, off 7:12-24',
      'off 0-24',
      'off 0-24',
      expect.stringMatching(/^off 0-7:\d+$/),
    ])
    // Nobody has said that rest: what he has told with another phone since counts more.
    expect(isAssumed((await cab.app.readDay(DAY)).findLast(isDutyRow)!)).toBe(true)
  },
)

test('a phone that wakes and hears that the co-driver drives makes no driving of its sleep', async () => {
  const cab = await onDuty()
  await cab.app.setCurrentDuty(DRIVING)
  cab.time.sleeps(5 * HOUR)
  const { becameCoDriver } = await import('../location/coDriver.ts')
  becameCoDriver.emit()
  await cab.time.passes(MINUTE)
  expect(await cab.log()).toBe('off 0-7, on 7-7:10, drive 7:10-7:17, on 7:17-12:12')
})

test('the app ends only when a change that waits behind a download is stored', async () => {
  const cab = await onDuty()
  const { logLoading } = await import('../records/log/logLoading.ts')
  const { storeAllHeld } = await import('../core/heldInMemory.ts')
  logLoading.getElogActive = true
  void cab.app.setCurrentDuty(OFF_DUTY)
  const logAtTheEnd = storeAllHeld().then(() => cab.log())
  await cab.time.passes(20 * SECOND)
  logLoading.getElogActive = false
  expect(await logAtTheEnd).toBe('off 0-7, on 7-7:10, off 7:10-7:11')
})
