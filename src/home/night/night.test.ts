/*
 * Checks the dimming at night on two levels. The sun times are compared with the sun's altitude
 * from suncalc over a whole year; then a simulated phone lives through evening, night and morning
 * while its brightness is read. The simulated tests switch `AUTO_NIGHT_DETECT` on themselves and
 * let time go on before they look, since the check runs in the background.
 */
import { getPosition } from 'suncalc'
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigID } from '../../config/settings.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { display } from '../../records/app/display.ts'
import { roadside } from '../../records/log/roadside.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { isDark, sunTimes } from './sun.ts'

/**
 * Inuvik lies north of the Arctic Circle, so the days without a sunrise or sunset are covered too.
 */
const PLACES = { Joplin: [37.08, -94.51], Anchorage: [61.2, -149.9], Inuvik: [68.36, -133.7] } as const

test.each(Object.entries(PLACES))('it is dark in %s while the sun is down, all year', (_, [lat, lon]) => {
  const wrong = []
  // 47 minutes share no factor with the 1440 of a day, so the samples drift through all hours
  // instead of meeting the same clock times daily.
  for (let time = Date.UTC(2026, 0, 1); time < Date.UTC(2027, 0, 1); time += 47 * MINUTE) {
    const { altitude } = getPosition(new Date(time), lat, lon)
    // Where the sun touches the horizon, the two reckon a little differently.
    if (Math.abs(altitude) < 1.5) continue
    if (isDark(time, sunTimes(time, lat, lon)) !== altitude < 0) wrong.push(new Date(time))
  }
  // Wrong moments are collected first, so a failure lists them together instead of stopping at the
  // first.
  expect(wrong).toEqual([])
})

test('the screen dims after sunset, is bright for the officer, and in the morning', async () => {
  const { phone, time } = await simulatedDay({ from: '2026-01-14T16:00' })
  const { screen } = phone
  setConfigID('AUTO_NIGHT_DETECT', 1)
  await time.passes(5 * MINUTE)
  expect([display.isNight, screen.brightness]).toEqual([false, 'system'])

  // From 16:05 this leads to about 18:10, after sunset in January.
  time.sleeps(2 * HOUR)
  await time.passes(5 * MINUTE)
  expect([display.isNight, screen.brightness]).toEqual([true, 0.1])

  // While the officer's view is on, the night check returns before it touches the screen. The
  // brightness set here by hand must therefore survive five minutes.
  roadside.startedRecap = true
  screen.setBrightness('system')
  await time.passes(5 * MINUTE)
  expect(screen.brightness).toBe('system')
  roadside.startedRecap = false
  await time.settled()
  expect(screen.brightness).toBe(0.1)

  // From about 18:15 to about 08:20 the next morning.
  time.sleeps(14 * HOUR)
  await time.passes(5 * MINUTE)
  expect([display.isNight, screen.brightness]).toEqual([false, 'system'])
})

test('switched off at night, it gives the screen back once; the driver may dim it himself', async () => {
  const { phone, time } = await simulatedDay({ from: '2026-01-14T22:00' })
  const { screen } = phone
  setConfigID('AUTO_NIGHT_DETECT', 1)
  await time.settled()
  expect(screen.brightness).toBe(0.1)

  // `display.isNight` is still true here, which lets the check run once more and restore the
  // screen. After that both conditions are false, so the driver's 0.3 stays.
  setConfigID('AUTO_NIGHT_DETECT', 0)
  await time.settled()
  expect([display.isNight, screen.brightness]).toEqual([false, 'system'])
  screen.setBrightness(0.3)
  await time.passes(5 * MINUTE)
  expect(screen.brightness).toBe(0.3)
})

// At 03:00, 18 to 7 spans midnight and 3 is before 7: night. From 0 to 0 is an empty span, so it
// is day.
test.each([
  { of: 'the last night', hours: [18, 7], isNight: true },
  { of: 'no night yet', hours: [0, 0], isNight: false },
])('before the first position the hours of $of count', async ({ hours: [start, end], isNight }) => {
  const { time } = await simulatedDay({ from: '2026-01-14T03:00' })
  // Latitude and longitude both 0 stand for "no position yet" and lead to the stored hours.
  setLastPosition({ lat: 0, lon: 0 })
  setConfigID('NIGHT_START', start * HOUR)
  setConfigID('NIGHT_END', end * HOUR)
  setConfigID('AUTO_NIGHT_DETECT', 1)
  await time.settled()
  expect(display.isNight).toBe(isNight)
})
