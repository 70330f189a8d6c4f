/*
 * Plays a driver's duty log through app starts against a simulated carrier that is down, slow or
 * loses its replies, and checks that no duty is lost or doubled. Before each test the phone holds
 * only the driver's settings, and start() then drops what is in memory and begins again from what
 * is stored. Changes are made while the carrier is in trouble, the trouble ends, and commonLog()
 * uploads the rest and compares phone and carrier row by row. The shared carrier, dale and time
 * are replaced before each test, so a test must not keep them from an earlier one.
 */
import { beforeEach, expect, test } from 'vitest'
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
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { cancelAll } from '../../../src/core/time/timers.ts'
import { changeDay, NO_CHANGE, readDay } from '../../../src/elog/changeDay.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { textOf } from '../../../src/elog/testing/testLog.ts'
import { setCurrentDuty } from '../../../src/recording/dutyChange.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { connectParts } from '../../../src/start/connectParts.ts'
import { startUp } from '../../../src/start/startUp.ts'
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
  // The zone is read from the dale that the module or the previous test has left, because the new
  // carrier is opened only once zone and clock are set.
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
  // Timers of the former run go first, so that none of them acts on the records and settings of
  // the new one.
  cancelAll()
  resetRecords()
  await loadSettings()
  // Not awaited: the tests step the time themselves, and a start that waits for a slow reply gets
  // on only when they do.
  void startUp()
}

/**
 * A missing reason and an empty one count as the same.
 */
const told = ({ DUTYSTATUS, STARTTIME, ENDTIME, REASON }: Row) => [
  DUTYSTATUS,
  STARTTIME,
  ENDTIME,
  REASON || '',
]

/** The duties of the last two weeks, which phone and server must tell alike and without a hole or a double. */
async function commonLog() {
  // What still waits on the phone must reach the carrier before the two logs are compared.
  await uploadELD('test')
  const since = dayDelta(todayMidnight(), -14)
  const phone = (await readDay(since, { lastDay: todayMidnight() })).filter(isDutyRow)
  const server = carrier.holdings.logs[dale.id].filter(
    ({ STARTTIME, DUTYSTATUS }) => STARTTIME >= since && DUTYSTATUS <= ON_DUTY,
  )
  expect(phone.map((row) => told(toServer(row)))).toEqual(server.map(told))
  // Each duty must begin when the one before it ends. With three rows, the starts of the second
  // and third are held against the ends of the first and second, so a hole and an overlap both
  // fail.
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
/**
 * Seven cases: one in which the whole server is down, and two for each of the three commands.
 */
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
    // Both changes below are made while the server is down, so they still wait on the phone when
    // the app starts anew.
    carrier.suffer({ kind: 'down' })
    await setCurrentDuty(ON_DUTY)
    // The break takes over the start of the deleted delivery, which leaves no hole: the day then
    // has one rest from 10:20 to 11:40. The delivery must be the first of the two rows found, the
    // break the second.
    await changeDay(yesterday, (rows) => {
      const [delivery, rest] = rows.filter(({ reason }) => reason === 'Delivery' || reason.includes('Break'))
      return { ...NO_CHANGE, deletes: [delivery], updates: [{ ...rest, starttime: delivery.starttime }] }
    })
    await time.passes(5 * MINUTE)

    carrier.suffer(trouble)
    await start()
    await time.passes(10 * MINUTE)
    // Without an argument the trouble ends, and the hour that follows leaves room for new
    // attempts.
    carrier.suffer()
    await time.passes(HOUR)
    const dutiesOf = await commonLog()
    expect(dutiesOf(yesterday)).toContain('drive 8:30-10:20, off* 10:20-11:40, drive 11:40-14:50')
    // The clock began at 10:00:20 and two minutes passed before he went on duty, hence 10:02.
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
  // Kept from the beginning, because after the night of the last case todayMidnight() is another
  // day.
  const today = todayMidnight()
  const duty = (DUTYSTATUS: number, from: number, to: number) =>
    logRow({ DUTYSTATUS, STARTTIME: today + from * HOUR, ENDTIME: today + to * HOUR }, dale.zone)
  // These rows are put at the carrier alone, so the phone can know of them only by downloading the
  // log.
  carrier.holdings.logs[dale.id].push(duty(OFF_DUTY, 0, 6), duty(DRIVING, 6, 9), duty(OFF_DUTY, 9, 10))
  carrier.suffer(way.trouble)
  await start()
  await time.passes(2 * MINUTE)
  // Where the download is in trouble, this duty is recorded before the morning's rows have come,
  // and they must later fit in front of it.
  await setCurrentDuty(ON_DUTY)
  await time.passes(20 * MINUTE)
  time.sleeps(way.night ?? 0)
  await time.passes(20 * MINUTE)

  carrier.suffer()
  await time.passes(20 * MINUTE)
  const dutiesOf = await commonLog()
  // The minutes between 10:00 and the new duty may be told in two ways: the morning's last rest
  // reaches up to 10:02, or a rest of its own fills them.
  expect(dutiesOf(today)).toMatch(
    /^off\* 0-6, drive\* 6-9, off\* 9-10(:0[12])?, (off 10(:01)?-10:02, )?on 10:02-/,
  )
})
