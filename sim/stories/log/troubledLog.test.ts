// The whole app, with two phones, two drivers and a clock that can't be trusted: what the carrier holds in the end.
import { beforeEach, expect, test } from 'vitest'
import { GET_ELDUSER_SETTINGS } from '../../../src/core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { done, refused } from '../../../src/platform/tried.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, type Handset, newHandset, startApp } from '../../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList
const WEEK = 7 * DAY_UNIX
/**
 * Each position that the phone is given is this one. What changes is the speed, which depends on
 * the duty.
 */
const YARD = { lat: 37.08, lon: -94.51, accuracyMeters: 6, headingDegrees: 0 }
/** In m/s: fast enough for driving to go on. */
const CRAWLING = 4

/**
 * The helpers below share this state, and `app` is the run that was started last. Starting another
 * phone changes `app` but not `tablet`, so a plain starts() brings the tablet back with all that
 * it has stored.
 */
let carrier = openCarrier()
let time: SteppedTime
let tablet: Handset
let app: App
let firstDay = 0
let isFull = false

beforeEach(async () => {
  setHomeTimeZone(-6, false)
  time = steppedTime('2026-06-10T06:00')
  // Fixed before a test moves the clock, since atCarrier leaves out what began earlier than this.
  firstDay = todayMidnight()
  carrier = openCarrier()
  isFull = false
  tablet = fillable(newHandset())
  await starts()
  await signsIn()
})

/** While `isFull`, the phone's database can only be read. */
function fillable(handset: Handset): Handset {
  const open: Handset['databases']['open'] = async (name) => {
    const opened = await handset.databases.open(name)
    if (!opened.ok) return opened
    return done({
      // `isFull` is looked at in each transaction, so a test can fill the phone and clear it again
      // while the app runs. One statement that writes is enough to have the whole transaction
      // refused.
      transact: async (statements) =>
        isFull && statements.some(({ sql }) => !sql.startsWith('SELECT'))
          ? refused('failed', 'full')
          : opened.value.transact(statements),
    })
  }
  return { ...handset, databases: { ...handset.databases, open } }
}

const minutesPass = (minutes: number) => time.passes(minutes * MINUTE)

/** An app whose key is rejected reloads itself. */
async function starts(handset = tablet): Promise<void> {
  app = await startApp(handset, carrier)
  const { phone, duty } = app
  // Asked anew at each position, so the truck moves as soon as the duty is DRIVING. Without speed
  // the app would take the drive for ended.
  const speed = () => (duty.currentDuty === DRIVING ? CRAWLING : 0)
  // This timer holds on to the phone and the duty of its own run, so one that is left from an
  // earlier run does not move the phone of a later one.
  setInterval(
    () => phone.position.moveTo({ ...YARD, at: Date.now(), speedMetersPerSecond: speed() }),
    30 * SECOND,
  )
  await time.passes(10 * SECOND)
  if (app.phone.lifeCycle.reloads > 0) await starts(handset)
}

async function signsIn(name = 'Dale'): Promise<void> {
  void app.signIn(carrier.driver(name))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await minutesPass(2)
}

async function isSignedOut(): Promise<void> {
  // Takes away the user and his key but leaves the log in the database, as the tests need rows
  // that are still waiting there.
  await app.storeSettings({ USERID: '', USER_KEY: '' })
  await starts()
}

async function losesLoginReply(): Promise<void> {
  carrier.suffer({ kind: 'loses replies', command: GET_ELDUSER_SETTINGS, times: 1 })
  // The sign-in may fail for want of the reply. Without the catch, that rejection would end the
  // test.
  app.signIn(carrier.driver('Dale')).catch(() => 'no answer')
  await minutesPass(1)
}

async function goes(duty: Duty, minutes: number): Promise<void> {
  // Not awaited, so the minutes count from the change itself. As the next change follows at once,
  // `minutes` is the length of the duty.
  void app.setCurrentDuty(duty)
  await minutesPass(minutes)
}

async function clockFallsBehind(): Promise<void> {
  time.sleeps(-4 * HOUR)
  await minutesPass(1)
}

async function startsWithClockMoved(ms: number): Promise<void> {
  // The app ends before the clock is moved, so no run sees the jump itself. The next one has to
  // find it out from what is stored.
  app.life.ends()
  time.sleeps(ms)
  await starts()
}

/** The lengths in minutes of Dale's rows of this duty at the carrier, once all is sent. */
async function atCarrier(duty: Duty): Promise<number[]> {
  // These two minutes count into a duty that is still running. The upload below goes side by side
  // with the clock, because it can't finish while time stands still.
  await minutesPass(2)
  await Promise.all([app.uploadELD('test'), time.passes(10 * SECOND)])
  return carrier.holdings.logs[carrier.driver('Dale').id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === duty && STARTTIME >= firstDay)
    .map(({ STARTTIME, ENDTIME }) => (ENDTIME - STARTTIME) / MINUTE)
}

/**
 * Each entry takes the length of the absence and ends with Dale signing in or signed in on his
 * tablet. The key completes the title of the test.
 */
const ABSENCES = {
  async 'on the login page, and loses his first reply'(ms: number) {
    await isSignedOut()
    time.sleeps(ms)
    await losesLoginReply()
    await signsIn()
  },
  // Nothing waits after the zone is chosen: the two minutes at the start of atCarrier give this
  // sign-in its time.
  async 'on the page that asks for his time zone'(ms: number) {
    await isSignedOut()
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    time.sleeps(ms)
    app.choosesZone(CENTRAL)
  },
  async 'while Renee has the tablet'(ms: number) {
    await isSignedOut()
    await signsIn('Renee')
    time.sleeps(ms)
    await isSignedOut()
    await signsIn()
  },
  async 'and his tablet boots with last week’s date'(ms: number) {
    // For 9 hours, the tablet boots at nine hours less a week. The week is added while the app
    // runs, so that 9 hours remain in the end.
    await startsWithClockMoved(ms - WEEK)
    time.sleeps(WEEK)
  },
}

test.each(
  Object.entries(ABSENCES).flatMap(([how, isAway]) => [9, 24].map((hours) => ({ how, isAway, hours }))),
)('it is no work when he is away for $hours hours $how', async ({ isAway, hours }) => {
  await goes(ON_DUTY, 5)
  await isAway(hours * HOUR)
  // He worked 5 minutes before he left. If the absence counted as work, 9 hours would make a row
  // of 540 minutes or more.
  expect(Math.max(...(await atCarrier(ON_DUTY)))).toBeLessThanOrEqual(6)
})

test('a login that lost its reply does not put him back to the duty that the server heard last', async () => {
  await goes(ON_DUTY, 2)
  carrier.suffer({ kind: 'down' })
  await goes(OFF_DUTY, 2)
  await isSignedOut()
  // The carrier is reached again from here on, as this trouble takes the place of the one before.
  // The last duty it has heard is still ON_DUTY.
  await losesLoginReply()
  await signsIn()
  expect(await atCarrier(ON_DUTY)).toEqual([2])
})

test('driving that only the tablet knows reaches the carrier when he comes back from another phone', async () => {
  carrier.suffer({ kind: 'down' })
  await goes(DRIVING, 10)
  await goes(OFF_DUTY, 2)
  // No time passes between this and the start of the other phone, so the tablet has no chance to
  // send its ten minutes yet.
  carrier.suffer()
  await starts(newHandset('second'))
  await signsIn()
  await goes(DRIVING, 5)
  await goes(OFF_DUTY, 2)
  await starts()
  await signsIn()
  expect(await atCarrier(DRIVING)).toEqual([10, 5])
})

test('what he drove on another phone stays when the tablet is full at his first login back', async () => {
  await starts(newHandset('second'))
  await signsIn()
  await goes(DRIVING, 10)
  await goes(OFF_DUTY, 2)
  await starts()
  isFull = true
  // The tablet can't store what this sign-in brings, so it may be refused. The drive is then known
  // to the carrier, and the tablet's own log, which lacks it, must not replace it there.
  app.signIn(carrier.driver('Dale')).catch(() => 'refused')
  await time.passes(SECOND)
  app.life.ends()
  isFull = false
  await starts()
  await signsIn()
  expect(await atCarrier(DRIVING)).toEqual([10])
})

test.each([9, 24])(
  'a tablet that starts full %i hours later records the drive once it has room',
  async (hours) => {
    await goes(ON_DUTY, 3)
    isFull = true
    await startsWithClockMoved(hours * HOUR)
    await minutesPass(2)
    await goes(DRIVING, 5)
    await goes(OFF_DUTY, 1)
    isFull = false
    // The first call lets two minutes pass after the tablet has room again, in which the changes
    // that waited can be stored. On duty stays at 4 minutes and does not grow by the hours in
    // between.
    expect([await atCarrier(ON_DUTY), await atCarrier(DRIVING)]).toEqual([[4], [5]])
  },
)

test('a tablet that is full when he comes back asks what he did meanwhile once it has room', async () => {
  await goes(ON_DUTY, 30)
  isFull = true
  await startsWithClockMoved(90 * MINUTE)
  await minutesPass(3)
  isFull = false
  // The question has to outlast the minutes in which nothing could be stored, and come up now.
  await minutesPass(3)
  expect(app.prompt.shown?.modalTitle).toBe('LOG IS NOT UP TO DATE')
})

test('driving that goes on under a clock that is behind outlasts a restart', async () => {
  await goes(DRIVING, 5)
  await clockFallsBehind()
  await minutesPass(14)
  // Started while the clock is still 4 hours behind. The drive has 5, 1 and 14 minutes by now;
  // with the start and the wait in atCarrier it is a little over 22, which is logged as 23.
  await starts()
  time.sleeps(4 * HOUR)
  // He goes on driving: also in the two minutes and a bit since the start.
  expect(await atCarrier(DRIVING)).toEqual([23])
})

test.each([
  { clock: 'runs on', movedBy: 0 },
  { clock: 'goes back once more', movedBy: -HOUR },
])('changes of two runs keep their order and length when the wrong clock $clock', async ({ movedBy }) => {
  await clockFallsBehind()
  await goes(DRIVING, 10)
  await goes(OFF_DUTY, 3)
  // When the clock goes back another hour, the second run's changes bear earlier times than those
  // of the first. Sorted by time alone, the 8 minutes would come before the 10.
  await startsWithClockMoved(movedBy)
  await goes(DRIVING, 8)
  await goes(OFF_DUTY, 2)
  // Sets the clock right in both cases: with a further hour back it is 5 hours behind, and 4 less
  // -1 gives these 5.
  await startsWithClockMoved(4 * HOUR - movedBy)
  expect(await atCarrier(DRIVING)).toEqual([10, 8])
})

test.each([1, 4, 7, 10])(
  'killed in step %i of telling the changes that waited, the app tells each once',
  async (step) => {
    await clockFallsBehind()
    await goes(DRIVING, 10)
    await goes(OFF_DUTY, 3.2)
    time.sleeps(4 * HOUR)
    // Set once the clock is right and before time passes, so the steps are counted from where the
    // app begins to tell what waited.
    app.life.endsAfter(step, 'stored')
    await time.passes(5 * SECOND)
    expect(app.life.isDead()).toBe(true)
    await starts()
    // An empty list would mean that the kill lost the drive, and two entries that the new run told
    // it again.
    expect(await atCarrier(DRIVING)).toEqual([10])
  },
)

const carrierTellsTime = (aheadBy = 0) => {
  // Counted from the phone's own clock at the time of asking. It replaces the answer for the
  // current run, so it has to be called after the last start.
  app.phone.http.timeAt = async () => Date.now() + aheadBy
}

async function vouches(): Promise<void> {
  app.phone.dialogs.answer('The clock is right')
  await minutesPass(1)
}

test('his word changes nothing when the carrier has another time', async () => {
  await goes(ON_DUTY, 20)
  await goes(OFF_DUTY, 1)
  await clockFallsBehind()
  // The phone is 4 hours behind and the carrier says so, which has to outweigh the driver's word.
  carrierTellsTime(4 * HOUR)
  await vouches()
  time.sleeps(4 * HOUR)
  expect(await atCarrier(ON_DUTY)).toEqual([20])
})

const WAITS = {
  'the app runs': () => minutesPass(12),
  async 'the app starts again'() {
    await starts()
    await minutesPass(12)
  },
  'the app is closed': () => startsWithClockMoved(12 * MINUTE),
}

test.each(Object.entries(WAITS))(
  'driving keeps its length when the clock only catches up with the log while %s',
  async (_, waits) => {
    // Counted from the start of this drive, the log reaches minute 22. The clock then goes back to
    // -3, the second drive runs from -2 to 13, and after a minute off duty it is 14. The wait of
    // 12 leads to 26, so the clock passes the end of the log while waiting.
    await goes(DRIVING, 12)
    await goes(OFF_DUTY, 10)
    time.sleeps(-25 * MINUTE)
    await minutesPass(1)
    await goes(DRIVING, 15)
    await goes(OFF_DUTY, 1)
    await waits()
    const drives = await atCarrier(DRIVING)
    // By the clock the two drives overlap, yet all 12 and 15 minutes have to be there. The sum
    // leaves open how they are split into rows.
    expect(drives.reduce((sum, minutes) => sum + minutes)).toBe(27)
  },
)

test('the changes of the last run go before those of this one', async () => {
  await clockFallsBehind()
  await goes(DRIVING, 10)
  await goes(OFF_DUTY, 3)
  await starts()
  await goes(DRIVING, 8)
  await goes(OFF_DUTY, 2)
  // Here the clock is set right while the second run is at work. It has its own changes to tell
  // and those that the first run left, and the older ones have to go first.
  time.sleeps(4 * HOUR)
  expect(await atCarrier(DRIVING)).toEqual([10, 8])
})
