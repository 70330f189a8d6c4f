/*
 * Runs the upload of working days against a simulated carrier in stepped time. The tests make days
 * by clocking in and out, then compare the rows left on the phone with the days that the carrier
 * holds.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../sim/queues.ts'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { SEND_CLOCKING_DAY } from '../core/commands.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { clockDeviceIn, clockDeviceOut } from '../recording/day/dayClock.ts'
import { uploadClockDay } from './clockDays.ts'
import uploadFolder from './start.ts'

let carrier = openCarrier()
let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2024-06-12T06:00')
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  uploadFolder.listen()
})

const onPhone = () => db.read('SELECT clockid, clockout FROM clockdaylog')
/** The driver of each day, and its length in minutes once it has ended. */
const onServer = () =>
  (carrier.holdings.received.clockedDays ?? []).map(({ PEOPLEID, CLOCKIN, CLOCKOUT }) => [
    PEOPLEID,
    CLOCKOUT && (Number(CLOCKOUT) - Number(CLOCKIN)) / MINUTE,
  ])

async function works(ms: number): Promise<void> {
  await clockDeviceIn()
  await time.passes(ms)
  await clockDeviceOut()
  await time.settled()
}

test('a working day reaches the server when it begins and when it ends, and leaves the phone then', async () => {
  const { id } = carrier.driver('Dale')
  await clockDeviceIn()
  await time.passes(MINUTE)
  // An open day has null as its end on the phone and an empty text at the server, which `onServer`
  // passes on in place of a length.
  expect([await onPhone(), onServer()]).toEqual([
    [{ clockid: expect.any(Number), clockout: null }],
    [[id, '']],
  ])

  await clockDeviceOut()
  await time.settled()
  expect([await onPhone(), onServer()]).toEqual([[], [[id, 1]]])
})

test.each([
  ['down', 2],
  ['loses replies', 2],
  ['wi-fi login', 2],
  ['refuses', 120],
] as const)(
  'however many days wait for a server that is "%s", each arrives once, %i minutes later',
  async (kind, minutes) => {
    carrier.suffer({ kind })
    // 25 days of one minute pile up. The 120 minutes for a refusal leave room for the hour between
    // uploads, which clockDays.ts cuts short only when the server wasn't reached.
    for (let day = 0; day < 25; day++) await works(MINUTE)
    expect(await onPhone()).toHaveLength(25)

    carrier.suffer()
    await time.passes(minutes * MINUTE)
    expect([await onPhone(), onServer()]).toEqual([[], Array(25).fill([carrier.driver('Dale').id, 1])])
  },
)

test('a day that ends while its beginning is on the way arrives ended', async () => {
  carrier.suffer({ kind: 'slow', ms: 20 * SECOND, command: SEND_CLOCKING_DAY, times: 1 })
  // The day ends after 6 of the 20 seconds. The late answer is to a day without an end, so it must
  // not delete the row: the end still has to be sent. 6 seconds are the 0.1 minutes expected
  // below.
  await works(6 * SECOND)
  await time.passes(MINUTE)
  expect([await onPhone(), onServer()]).toEqual([[], [[carrier.driver('Dale').id, 0.1]]])
})

test("the days of a driver who left without a server wait for him, and are never the next one's", async () => {
  const [dale, renee] = ['Dale', 'Renee'].map(carrier.driver)
  carrier.suffer({ kind: 'down' })
  await works(MINUTE)
  signIn(renee)
  carrier.suffer()
  await works(3 * MINUTE)
  expect(onServer()).toEqual([[renee.id, 3]])

  signIn(dale)
  // Forced, because the hour between uploads could still hold this one back.
  await uploadClockDay({ force: true })
  expect(onServer().slice(1)).toEqual([[dale.id, 1]])
})
