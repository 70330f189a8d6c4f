/*
 * Tests the upload cycle with stepped time: when it may run, what restarts its loop, and which
 * queues it empties. A spy on `sendQueued` counts the cycles, and `asked` collects the command
 * numbers that reach the carrier. Some tests call `runBackgroundUpload` directly. Others first
 * call `uploadFolder.listen()`, so that the timers and signals of `start.ts` bring the cycles
 * about.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import '../../sim/queues.ts'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { storeSettings } from '../config/settings.ts'
import { setUserKey } from '../config/signIn.ts'
import {
  ADD_NEW_JOB,
  SAVE_SUPPORT_TICKET,
  SEND_ASSET_LOG,
  SEND_JOBRATE_LOG,
  SEND_NEW_ASSETS,
  SEND_SENDQUEUE,
  SET_ARRIVAL,
  SET_ASSET_MILEAGE,
  SET_ROUTE_DETAILS,
  SET_UNSCHEDULED_STOP,
  STORE_IMAGE_FROM_PHONE,
  STORE_SIGNATURE_FROM_PHONE,
  UPDATE_DAILY_MANIFEST,
} from '../core/commands.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { vehicleList } from '../papers/upload/officeFirst.ts'
import { phone } from '../platform/phone.ts'
import { done } from '../platform/tried.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { appState } from '../records/app/appState.ts'
import { uploads } from '../records/carrier/uploads.ts'
import { firmware } from '../records/engine/firmware.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import uploadFolder from './start.ts'
import { syncNow } from './syncNow.ts'
import { runBackgroundUpload, stopUploadCycle } from './uploadCycle.ts'

let carrier = openCarrier()
let time: SteppedTime
let cycles = 0
let asked: number[] = []

beforeEach(async () => {
  carrier = openCarrier()
  cycles = 0
  asked = []
  const phone = await driverPhone(carrier)
  phone.http.server = (url, body) => {
    asked.push(Number((body as { FUNC?: number }).FUNC))
    return carrier.answer(url, body)
  }
  // A cycle calls this once, after the checks for sign-in, connection and the one-minute limit, so
  // refused cycles aren't counted.
  vi.spyOn(phone.backgroundPosition, 'sendQueued').mockImplementation(async () => done(++cycles))
  signIn(carrier.driver('Dale'))
  appState.memorySnapShotLoaded = true
  vehicleList.ask = async () => true
  time = steppedTime('2024-06-12T06:00')
})

test('cycles go out once a minute, unless they are forced', async () => {
  const seen: number[] = []
  // Pauses in seconds before each try. The second comes 30 s after the first and is refused; the
  // forced one runs and starts the minute anew. So 59 s later is too soon, and one more second is
  // enough.
  for (const [pause, force] of [
    [0, false],
    [30, false],
    [0, true],
    [59, false],
    [1, false],
    // After a cycle that was a moment late, the next one comes a moment early.
    [59.98, false],
  ] as const) {
    await time.passes(pause * SECOND)
    await runBackgroundUpload({ force })
    await time.settled()
    seen.push(cycles)
  }
  expect(seen).toEqual([1, 1, 2, 2, 3, 4])
})

test('cycles go on when the clock is set back', async () => {
  await runBackgroundUpload()
  // The last run now lies a week in the future, which must not count as too soon.
  time.is('2024-06-05T06:00')
  await runBackgroundUpload()
  await time.settled()
  expect(cycles).toBe(2)
})

test('the first cycle after a sign-in goes at once', async () => {
  setUserKey('')
  // Returns for want of a key before `lastRunAt` is set, so this try doesn't use up the minute.
  await runBackgroundUpload()
  signIn(carrier.driver('Dale'))
  await runBackgroundUpload()
  // The job list is asked for five seconds after the cycle, and its answer sets `dataConnected`.
  await time.passes(6 * SECOND)
  expect([cycles, uploads.dataConnected]).toEqual([1, true])
})

test('the loop takes the period that the carrier sets, and a sync begins it anew', async () => {
  uploadFolder.listen()
  await time.passes(10 * MINUTE)
  const before = cycles
  carrier.holdings.settings = { BackgroundUpload: 5 * MINUTE }
  await loadMobileSettings()
  await time.passes(10 * MINUTE)
  expect([before, cycles - before]).toEqual([1, 2])

  syncNow({ quiet: true, force: true })
  // The forced cycle runs at once. The loop starts again after 5 s and brings its next cycle 5
  // minutes later, so the total rises from 2 to 4.
  await time.passes(5 * MINUTE + 6 * SECOND)
  expect(cycles - before).toBe(4)
})

// A clock-in tries a cycle after 1 s and after 6.5 s. With the last cycle 60 s ago, the first try
// comes at 61 s and runs, and the second is too soon after it. With 56 s, the first comes at 57 s
// and is refused, and the second runs at 62.5 s.
test.each([
  { lastCycle: 60, after: [1, 1] },
  { lastCycle: 56, after: [0, 1] },
])('a clock-in $lastCycle s after a cycle brings the next within seconds', async ({ lastCycle, after }) => {
  uploadFolder.listen()
  await time.passes(6 * SECOND)
  // Without the loop, only the clock-in can bring a cycle from here on.
  stopUploadCycle()
  await runBackgroundUpload({ force: true })
  await time.passes(lastCycle * SECOND)
  cycles = 0
  dayClocked.emit('in')
  await time.passes(2 * SECOND)
  const first = cycles
  await time.passes(5 * SECOND)
  expect([first, cycles]).toEqual(after)
})

test.each([
  { when: 'nothing needs it', since: 0, releases: 1 },
  { when: 'new firmware goes up over it', since: 1, releases: 0 },
])('a cycle leaves the engine device’s network when $when: $releases', async ({ since, releases }) => {
  await storeSettings({ DUAL_COMM_DEVICE_LIST: '["Pixel 8"]' })
  // Zero stands for no firmware upload; any other value keeps the cycle from releasing the
  // network.
  firmware.webUploadBegunAt = since
  const release = vi.spyOn(phone.networkBinder!, 'release')
  await runBackgroundUpload()
  await time.settled()
  expect(release).toHaveBeenCalledTimes(releases)
})

const PHOTO = 'cache/load.jpg'

// Each case fills one table and names the command that its row must lead to. This also covers the
// query in `uploadQueues` that picks out the tables with rows.
test.each([
  ['newassets', { assetid: 100_000_001, assetname: 'T-9' }, SEND_NEW_ASSETS],
  ['routedetails', { routeid: 7 }, SET_ROUTE_DETAILS],
  ['manifestupdate', { routeid: 7 }, UPDATE_DAILY_MANIFEST],
  ['unscheduledstop', { type: 'S', fld5: 1 }, SET_UNSCHEDULED_STOP],
  ['newjob', { jobid: 100_000_001, jobname: 'Yard' }, ADD_NEW_JOB],
  ['sendarrival', { jobid: 7 }, SET_ARRIVAL],
  ['picture', { pictime: 5, mainpic: PHOTO, mainpicuploaded: 'N' }, STORE_IMAGE_FROM_PHONE],
  ['signature', { timesigned: 5, sigtype: 0 }, STORE_SIGNATURE_FROM_PHONE],
  ['assetlog', { assetid: 7, type: 1, logtime: 5 }, SEND_ASSET_LOG],
  ['initodometer', { tractorid: 7 }, SET_ASSET_MILEAGE],
  ['sendqueue', { timesent: 5 }, SEND_SENDQUEUE],
  ['tickets', { timestamp: 5, notes: 'Help' }, SAVE_SUPPORT_TICKET],
  ['jobratelog', { rateid: 7, starttimer: 5 }, SEND_JOBRATE_LOG],
] as const)('what waits in %s alone goes with the next cycle', async (table, row, func) => {
  // The `picture` case refers to this file; the other cases don't need it.
  await phone.files.write(PHOTO, 'light')
  const columns = await db.read<{ name: string }>(`SELECT name FROM pragma_table_info('${table}')`)
  // Tables with a `peopleid` column get the signed-in driver's id, because a queue may select only
  // that driver's rows, as `sendqueue` does.
  const isOwned = columns.some(({ name }) => name === 'peopleid')
  const given = { ...row, ...(isOwned && { peopleid: carrier.driver('Dale').id }) }
  const places = Object.keys(given).map(() => '?')
  // The arrays turn into comma-separated text inside the template, which gives the column list and
  // its placeholders.
  await db.write(`INSERT INTO ${table} (${Object.keys(given)}) VALUES (${places})`, Object.values(given))
  await runBackgroundUpload()
  await time.settled()
  // Other requests go out in the same cycle, so the list only has to contain this command.
  expect(asked).toContain(func)
})
