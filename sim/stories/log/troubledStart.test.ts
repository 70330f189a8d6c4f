import { beforeEach, expect, test } from 'vitest'
import { db } from '../../../src/config/db.ts'
import { storeSettings } from '../../../src/config/settings.ts'
import { getUserID } from '../../../src/config/signIn.ts'
import { loadSettings } from '../../../src/config/store/loadSettings.ts'
import {
  DOWNLOAD_ELD_TO_DEVICE,
  GET_MOBILE_SETTINGS,
  GET_USER_SETTINGS,
  SEND_ELD_LOG,
} from '../../../src/core/commands.ts'
import { resetRecords } from '../../../src/core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { cancelAll } from '../../../src/core/time/timers.ts'
import { changeDay, NO_CHANGE, readDay } from '../../../src/elog/changeDay.ts'
import { layDutyOver } from '../../../src/elog/layDutyOver.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { textOf } from '../../../src/elog/testing/testLog.ts'
import { queueAgain } from '../../../src/elog/wholeDays.ts'
import { setCurrentDuty } from '../../../src/recording/dutyChange.ts'
import { gates } from '../../../src/records/app/gates.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { connectParts } from '../../../src/start/connectParts.ts'
import { startUp } from '../../../src/start/startUp.ts'
import { downloadLog } from '../../../src/upload/log/logDownload.ts'
import { toServer } from '../../../src/upload/log/logRow.ts'
import { uploadELD } from '../../../src/upload/log/logUpload.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { COMPANY } from '../../carrier/company.ts'
import { driverPhone, signIn } from '../../carrier/driverPhone.ts'
import type { Row } from '../../carrier/holdings.ts'
import { logRow } from '../../carrier/logRow.ts'
import type { Trouble } from '../../carrier/trouble.ts'
import { type SteppedTime, steppedTime } from '../../time.ts'

let carrier = openCarrier()
let dale = carrier.driver('Dale')
let time: SteppedTime

connectParts()

/** Dale's phone holds who he is, but nothing of his log yet. */
beforeEach(async () => {
  setHomeTimeZone(dale.zone.standardOffset, dale.zone.noDst)
  time = steppedTime('2024-06-12T10:00:20')
  carrier = openCarrier()
  dale = carrier.driver('Dale')
  await driverPhone(carrier)
  signIn(dale)
  await storeSettings({
    USERID: String(dale.id),
    USER_KEY: dale.key,
    PERSON_ID: dale.id,
    COMPANY_ID: COMPANY.CompanyID,
    HOME_TIMEZONE: -5,
  })
})

/** The app begins anew on what the phone has stored. */
async function start(): Promise<void> {
  cancelAll()
  resetRecords()
  await loadSettings()
  void startUp()
}

const told = ({ DUTYSTATUS, STARTTIME, ENDTIME, REASON }: Row) => [
  DUTYSTATUS,
  STARTTIME,
  ENDTIME,
  REASON || '',
]

/** The duties of the last two weeks, which phone and server must tell alike and without a hole or a double. */
async function commonLog() {
  await uploadELD('test')
  const since = dayDelta(todayMidnight(), -14)
  const phone = (await readDay(since, { lastDay: todayMidnight() })).filter(isDutyRow)
  const server = carrier.holdings.logs[dale.id].filter(
    ({ STARTTIME, DUTYSTATUS }) => STARTTIME >= since && DUTYSTATUS <= ON_DUTY,
  )
  expect(phone.map((row) => told(toServer(row)))).toEqual(server.map(told))
  expect(phone.slice(1).map(({ starttime }) => starttime)).toEqual(
    phone.slice(0, -1).map(({ endtime }) => endtime),
  )
  return (day: number) =>
    textOf(
      phone.filter(({ logdate }) => logdate === day),
      day,
    )
}

const AT_START = [GET_MOBILE_SETTINGS, GET_USER_SETTINGS, SEND_ELD_LOG]
const TROUBLES: Trouble[] = [
  { kind: 'down' },
  ...AT_START.flatMap((command): Trouble[] => [
    { kind: 'loses replies', command },
    { kind: 'slow', ms: 40_000, command },
  ]),
]

test.each(TROUBLES)(
  'a start while the server is "$kind" ($command) loses and doubles nothing',
  async (trouble) => {
    await start()
    await time.passes(2 * MINUTE)
    const yesterday = dayDelta(todayMidnight(), -1)
    carrier.suffer({ kind: 'down' })
    await setCurrentDuty(ON_DUTY)
    await changeDay(yesterday, (rows) => {
      const [delivery, rest] = rows.filter(({ reason }) => reason === 'Delivery' || reason.includes('Break'))
      return { ...NO_CHANGE, deletes: [delivery], updates: [{ ...rest, starttime: delivery.starttime }] }
    })
    await time.passes(5 * MINUTE)

    carrier.suffer(trouble)
    await start()
    await time.passes(10 * MINUTE)
    carrier.suffer()
    await time.passes(HOUR)
    const dutiesOf = await commonLog()
    expect(dutiesOf(yesterday)).toContain('drive 8:30-10:20, off* 10:20-11:40, drive 11:40-14:50')
    expect(dutiesOf(todayMidnight())).toMatch(/^off 0-10:02, on 10:02-/)
    expect(getUserID()).toBe(String(dale.id))
  },
)

test.each<{ comes: string; trouble?: Trouble; night?: number }>([
  { comes: 'at once' },
  { comes: 'late', trouble: { kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE } },
  { comes: 'slowly', trouble: { kind: 'slow', ms: 50_000, command: DOWNLOAD_ELD_TO_DEVICE } },
  { comes: 'tomorrow', trouble: { kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE }, night: 20 * HOUR },
])('what the driver did this morning on his last phone stays when the log comes $comes', async (way) => {
  const today = todayMidnight()
  const duty = (DUTYSTATUS: number, from: number, to: number) =>
    logRow({ DUTYSTATUS, STARTTIME: today + from * HOUR, ENDTIME: today + to * HOUR }, dale.zone)
  carrier.holdings.logs[dale.id].push(duty(OFF_DUTY, 0, 6), duty(DRIVING, 6, 9), duty(OFF_DUTY, 9, 10))
  carrier.suffer(way.trouble)
  await start()
  await time.passes(2 * MINUTE)
  await setCurrentDuty(ON_DUTY)
  await time.passes(20 * MINUTE)
  time.sleeps(way.night ?? 0)
  await time.passes(20 * MINUTE)

  carrier.suffer()
  await time.passes(20 * MINUTE)
  const dutiesOf = await commonLog()
  expect(dutiesOf(today)).toMatch(
    /^off\* 0-6, drive\* 6-9, off\* 9-10(:0[12])?, (off 10(:01)?-10:02, )?on 10:02-/,
  )
})

test.each([
  { when: 'today', back: 0, last: 10 },
  { when: 'yesterday', back: 1, last: 24 },
])(
  'what the carrier itself holds unreadable of $when stays there, and nobody but the driver fills that time',
  async ({ back, last }) => {
    const day = dayDelta(todayMidnight(), -back)
    const at = (hour: number) => day + hour * HOUR
    const duty = (DUTYSTATUS: number | null, from: number, to: number) =>
      logRow({ DUTYSTATUS: DUTYSTATUS as number, STARTTIME: at(from), ENDTIME: at(to) }, dale.zone)
    const held = [duty(OFF_DUTY, 0, 4), duty(DRIVING, 4, 5), duty(null, 5, 8), duty(OFF_DUTY, 8, last)]
    const { logs } = carrier.holdings
    logs[dale.id] = [...logs[dale.id].filter(({ STARTTIME }) => STARTTIME < day), ...held]
    const morning = () =>
      logs[dale.id].filter(({ STARTTIME }) => at(0) <= STARTTIME && STARTTIME < at(10)).map(told)

    await start()
    await time.passes(5 * MINUTE)
    await setCurrentDuty(ON_DUTY)
    await time.passes(20 * MINUTE)
    await start()
    await time.passes(20 * MINUTE)
    expect(morning()).toEqual(held.map(told))

    const rest = { status: SLEEPER, starttime: at(5), endtime: at(8), city: 'Joplin', state: 'MO' } as const
    await layDutyOver({ ...rest, manualEdit: true })
    await uploadELD('test')
    expect(morning()).toEqual([...held.slice(0, 2), duty(SLEEPER, 5, 8), ...held.slice(2)].map(told))

    // The office closes the hole in Dale's log.
    logs[dale.id] = logs[dale.id].filter(({ DUTYSTATUS }) => DUTYSTATUS !== null)
    await downloadLog()
    await queueAgain(day, day)
    const dutiesOf = await commonLog()
    expect(dutiesOf(day)).toMatch(/^off\* 0-4, drive\* 4-5, sleep\* 5-8, off\* 8-/)
  },
)

/** Dale's morning as the carrier holds it: it can't tell itself what he did from 5 to 8. */
function holdsUnreadable(day = todayMidnight()) {
  const at = (hour: number) => day + hour * HOUR
  const duty = (DUTYSTATUS: number | null, from: number, to: number) =>
    logRow({ DUTYSTATUS: DUTYSTATUS as number, STARTTIME: at(from), ENDTIME: at(to) }, dale.zone)
  carrier.holdings.logs[dale.id].push(duty(SLEEPER, 0, 5), duty(null, 5, 8), duty(OFF_DUTY, 8, 10))
  const morning = () =>
    carrier.holdings.logs[dale.id]
      .filter(({ STARTTIME }) => at(0) <= STARTTIME && STARTTIME < at(10))
      .map(({ DUTYSTATUS }) => DUTYSTATUS)
  return { at, morning }
}

test('what is unreadable stays at the carrier, though the phone failed to note it and was killed', async () => {
  const { morning } = holdsUnreadable()
  await db.write(`CREATE TRIGGER full BEFORE UPDATE ON settings WHEN NEW.cfgid = 'UNREAD_LOG_ROWS'
    BEGIN SELECT RAISE(ABORT, 'full'); END`)
  await start()
  await time.passes(5 * SECOND)
  await db.write('DROP TRIGGER full')
  await start()
  await time.passes(5 * MINUTE)
  await setCurrentDuty(ON_DUTY)
  await time.passes(20 * MINUTE)
  expect(morning()).toEqual([SLEEPER, null, OFF_DUTY])
})

test.each([
  { mends: 'beside what is unreadable', hour: 9, holds: [SLEEPER, null, ON_DUTY] },
  { mends: 'what is unreadable', hour: 6, holds: [SLEEPER, ON_DUTY, OFF_DUTY] },
])('what the office mends $mends counts', async ({ hour, holds }) => {
  const { at, morning } = holdsUnreadable()
  await start()
  await time.passes(5 * MINUTE)
  carrier.officeEdits(dale.id, at(hour), { DUTYSTATUS: ON_DUTY })
  await setCurrentDuty(ON_DUTY)
  await time.passes(20 * MINUTE)
  await queueAgain(at(0), at(0))
  await uploadELD('test')
  expect(morning()).toEqual(holds)
})

test('who lacks what nobody can read of yesterday waits for no server when he starts the app', async () => {
  const yesterday = dayDelta(todayMidnight(), -1)
  const { logs } = carrier.holdings
  logs[dale.id] = logs[dale.id].filter(({ STARTTIME }) => STARTTIME < yesterday)
  holdsUnreadable(yesterday)
  await start()
  await time.passes(5 * MINUTE)
  carrier.suffer({ kind: 'slow', ms: MINUTE, times: Infinity })
  await start()
  await time.passes(5 * SECOND)
  expect(gates.deferredLogin).toBe(true)
})
