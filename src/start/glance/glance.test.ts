/*
 * Runs the app on a simulated handset with a stepped clock, ends it, and compares what the next
 * start would show with the hours expected. The helpers build on each other: one signs a driver
 * in, one adds two hours of work, and one reads the kept steps for the present moment. Most tests
 * then start the app again on the same handset and expect no glance faults, so the foretold hours
 * are also held against a real start.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { type Handset, newHandset, startApp } from '../../../sim/restart/startApp.ts'
import { steppedTime } from '../../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { msToHHMM } from '../../core/time/dateTexts.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

/**
 * The clock starts ten seconds past a minute, so a wrong rounding to minutes can show. The sign-in
 * is not awaited: stepped time has to pass first. On return it is 12:00:20.
 */
async function signedIn({ name = 'Dale', engineDevice = false } = {}) {
  const time = steppedTime('2026-06-10T12:00:10')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const app = await startApp(handset, carrier, { engineDevice })
  await time.passes(5 * SECOND)
  void app.signIn(carrier.driver(name))
  await time.passes(5 * SECOND)
  app.choosesZone(timezoneList.find(({ name }) => name.includes('Central')))
  return { app, carrier, handset, time }
}

/**
 * Goes on duty at 12:01:20 and returns at 14:01:20 with the duty still running. The times expected
 * below count from there.
 */
async function workingDay() {
  const { app, carrier, handset, time } = await signedIn()
  await time.passes(MINUTE)
  // As the home page does.
  const { followDutyClock } = await import('../../home/panels/dutyClock.ts')
  followDutyClock()
  await app.setCurrentDuty(ON_DUTY)
  await time.passes(2 * HOUR)
  return { app, carrier, handset, time }
}

/** What the driver would see now, if he started the app: his duty, for how long, and his driving and shift. */
async function seen({ glance }: Handset) {
  const { shownAt } = await import('./testing/shownAt.ts')
  const now = Date.now()
  // Without a step for this moment all four values are undefined. The handset must still hold a
  // list of steps, if only an empty one, or the search throws.
  const { duty, since, hours = [] } = shownAt(now, glance!) ?? {}
  const [driving, shift] = hours
  return [duty, ...[since && now - since, driving?.left, shift?.left].map((time) => time && msToHHMM(time))]
}

// The hours count to the end of the running minute. In the first row it is 14:32:20, so the shift
// has lasted from 12:01 to 14:33, which is 2:32, and 14:00 less that leaves 11:28. In the third it
// is 16:02:20: 4:02 are gone, 9:58 are left, and driving cannot outlast the shift. Over ten hours
// of rest bring back the full 11:00 and 14:00.
test.each<{ duty: Duty; away: number; sees: unknown[] }>([
  { duty: ON_DUTY, away: 30 * MINUTE, sees: [ON_DUTY, '2:31', '11:00', '11:28'] },
  // Nobody knows how long he has worked on.
  { duty: ON_DUTY, away: 2 * HOUR, sees: [undefined, undefined, undefined, undefined] },
  { duty: OFF_DUTY, away: 2 * HOUR, sees: [OFF_DUTY, '2:01', '9:58', '9:58'] },
  { duty: SLEEPER, away: 11 * HOUR, sees: [SLEEPER, '11:01', '11:00', '14:00'] },
  { duty: SLEEPER, away: 20 * HOUR, sees: [SLEEPER, '20:01', '11:00', '14:00'] },
])('after $away ms in duty $duty, the start shows $sees', async ({ duty, away, sees }) => {
  const { app, carrier, handset, time } = await workingDay()
  if (duty !== ON_DUTY) await app.setCurrentDuty(duty)
  // The pictures are noted a second after the change and then worked out step by step. Ending the
  // app at once would leave none.
  await time.passes(MINUTE)
  app.life.ends()
  time.sleeps(away)
  expect(await seen(handset)).toEqual(sees)
  await startApp(handset, carrier)
  await time.passes(2 * MINUTE)
  expect(handset.glanceFaults).toEqual([])
})

test('who closes the app soon after signing in behind the border, off duty, sees the hours of the country where he works next time', async () => {
  const { app, carrier, handset, time } = await signedIn({ name: 'Étienne', engineDevice: true })
  let missing = 0
  for (let second = 0; second < 90; second++) {
    await time.passes(SECOND)
    if (!handset.glance) missing++
  }
  // A change of the driver's basic facts empties the store until the day is judged again, so short
  // gaps are normal, but fewer than ten of the 90 seconds may be without a picture.
  expect(missing).toBeLessThan(10)
  expect((await seen(handset)).slice(2)).toEqual(['13:00', '16:00'])
  app.life.ends()
  await startApp(handset, carrier, { engineDevice: true })
  await time.passes(2 * MINUTE)
  expect(handset.glanceFaults).toEqual([])
})

test('who rests right behind the border, and rides on to his hotel, sees the hours of that country next time', async () => {
  const { app, handset, time } = await workingDay()
  const { setGpsPoints } = await import('../../records/route/gpsList.ts')
  const { presentGauges } = await import('../../hos/gauges/presentGauges.ts')
  const { toldTrack } = await import('../../hos/testing/sampleLog.ts')
  const now = Date.now()
  const inWindsor = toldTrack(now - 5 * MINUTE, now + HOUR, 'CA', 1).map((point) => ({
    ...point,
    ...{ lat: 42.315, lon: -83.04 },
  }))
  // The Canadian points reach an hour ahead, so the track still covers the twenty minutes that
  // pass below.
  setGpsPoints([...toldTrack(now - 2 * HOUR, now - 5 * MINUTE, 'US', 1), ...inWindsor])
  await app.setCurrentDuty(OFF_DUTY)
  await time.passes(20 * MINUTE)
  const [driving, shift] = presentGauges(Date.now()).map(({ left }) => msToHHMM(left!))
  // From 12:01 to the end of the running minute, 14:22, are 2:21. The Canadian 16:00 less that
  // leaves 13:39.
  expect([driving, shift]).toEqual(['11:39', '13:39'])
  expect((await seen(handset)).slice(2)).toEqual([driving, shift])
})

test('who works over midnight while the app is away for a quarter of an hour works on, and is asked nothing', async () => {
  const { app, carrier, handset, time } = await workingDay()
  await app.setCurrentDuty(OFF_DUTY)
  // This puts midnight into the quarter of an hour away. In UTC it is now 04:41, work begins at
  // 04:46, the app ends at 04:51 and starts at 05:06, while the day in the Central zone turns at
  // 05:00.
  time.sleeps(14 * HOUR + 40 * MINUTE)
  await time.passes(5 * MINUTE)
  await app.setCurrentDuty(ON_DUTY)
  await time.passes(5 * MINUTE)
  app.life.ends()
  time.sleeps(15 * MINUTE)
  expect((await seen(handset))[0]).toBe(ON_DUTY)
  const again = await startApp(handset, carrier)
  await time.passes(2 * MINUTE)
  expect(again.prompt.shown).toBeUndefined()
  expect(again.duty.currentDuty).toBe(ON_DUTY)
  expect(handset.glanceFaults).toEqual([])
})
