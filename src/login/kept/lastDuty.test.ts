// The whole app: the duty with which a driver goes on after a sign-in, and what his log tells of the time before.
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { type App, type Handset, newHandset, startApp } from '../../../sim/restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { textOf } from '../../elog/testing/testLog.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { DRIVING, type Duty, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

/**
 * Picked by its place in the list, so a reordered `timezoneList` would give the tests another
 * zone.
 */
const [, , CENTRAL] = timezoneList

let carrier = openCarrier()
let time: SteppedTime
let tablet: Handset

beforeEach(() => {
  setHomeTimeZone(-6, false)
  time = steppedTime('2026-06-10T18:00')
  carrier = openCarrier()
  tablet = newHandset()
})

/**
 * Leaves the sign-in unawaited, because the zone is chosen while it is still under way. It takes 2
 * minutes and 11 seconds in all, so a start at 18:00 has the driver at work from 18:02.
 */
async function signsIn(name = 'Dale', handset = tablet): Promise<App> {
  const app = await startApp(handset, carrier)
  await time.passes(10 * SECOND)
  void app.signIn(carrier.driver(name))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
  return app
}

/**
 * Imports `logOut` only when called, so that it belongs to the run started last and not to an
 * earlier one.
 */
async function signsOut(): Promise<void> {
  const { logOut } = await import('../signOut/logOut.ts')
  void logOut()
  await time.passes(30 * SECOND)
}

async function goes(app: App, duty: Duty, minutes: number): Promise<void> {
  void app.setCurrentDuty(duty)
  await time.passes(minutes * MINUTE)
}

const told = async (app: App, day: number) => textOf(await app.readDay(day), day)

// The hour in the berth starts at 18:02. After sign-out and ten hours' sleep he is back shortly
// after 5:00, hence `5:\d\d` on the second day. The colleague's turn adds under three minutes.
test.each(['nobody', 'Renee'])(
  'a night in the sleeper berth stays one when he signs out for it and %s uses the tablet',
  async (next) => {
    const day = todayMidnight()
    await goes(await signsIn(), SLEEPER, 60)
    await signsOut()
    if (next !== 'nobody') {
      await signsIn(next)
      await signsOut()
    }
    time.sleeps(10 * HOUR)
    const app = await signsIn()
    expect(app.duty.currentDuty).toBe(SLEEPER)
    expect(await told(app, day)).toMatch(/sleep 18:0\d-24$/)
    expect(await told(app, dayDelta(day, 1))).toMatch(/^sleep 0-5:\d\d$/)
  },
)

/**
 * `\1` repeats the minute at which the work ended, so rest must follow without a gap. Five minutes
 * of duty end about 18:07: twelve hours later it is past 6:00 the next day, four hours later still
 * the same day.
 */
const ABSENCES: { was: string; duty: Duty; hours: number; days: RegExp[] }[] = [
  {
    was: 'on duty',
    duty: ON_DUTY,
    hours: 12,
    days: [/on 18:02-(18:0\d), off \1-24$/, /^off 0-6:\d\d(, off\* .*)?$/],
  },
  { was: 'driving', duty: DRIVING, hours: 4, days: [/drive 18:02-(18:0\d), off \1-22:\d\d(, off\* .*)?$/] },
]

// `handset` is a function because `tablet` is only set in `beforeEach`, after this table has been
// built.
test.each(
  ABSENCES.flatMap((absence) => [
    { ...absence, phone: 'his old phone', handset: () => tablet },
    { ...absence, phone: 'a new one, as the old is lost', handset: () => newHandset('second') },
  ]),
)('who was $was and comes back $hours hours later to $phone has rested', async (back) => {
  const day = todayMidnight()
  const before = await signsIn()
  await goes(before, back.duty, 5)
  // The run ends without a sign-out, so nothing closes the duty at this moment.
  before.life.ends()
  time.sleeps(back.hours * HOUR)
  const app = await signsIn('Dale', back.handset())
  const days = await Promise.all(back.days.map((_, place) => told(app, dayDelta(day, place))))
  expect(days).toEqual(back.days.map((text) => expect.stringMatching(text)))
  // Within the same working day, the driver may have worked on without his app.
  const isAsked = back.hours < 8 && back.phone === 'his old phone'
  expect(app.prompt.shown?.modalTitle === 'LOG IS NOT UP TO DATE').toBe(isAsked)
})
