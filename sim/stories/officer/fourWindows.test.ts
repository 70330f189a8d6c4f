// A driver's day is read in four ways: on the screen, on paper, in the file and on his own page. All must tell what the
// truck itself has counted.
import { md5 } from 'hash-wasm'
import { beforeAll, expect, test } from 'vitest'
import { getMetricMultiplier } from '../../../src/config/facts/measures.ts'
import { takeTruck } from '../../../src/config/lookups/routeVehicle.ts'
import { KM_CONV, MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { isViolationRow } from '../../../src/elog/rows/dayRows.ts'
import { saveRouteDetails } from '../../../src/papers/saveRouteDetails.ts'
import { become } from '../../../src/recording/dutyChange.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { printPanel } from '../../../src/roadside/print/printPanel.ts'
import { sendPanel, setElogFileTime } from '../../../src/roadside/send/sendPanel.ts'
import { simulatedDay } from '../../day.ts'
import { atHome, type Day, inFile, onPaper, onScreen } from '../../officer/windows.ts'

// The first hash loads its module, and stepped time doesn't wait for that.
beforeAll(() => md5(''))

/**
 * The truck counts in kilometres, and the tests reckon in miles.
 */
const milesOf = ({ truck }: Day) => truck.state.odometerKm / KM_CONV

/**
 * The caller's settings are merged with the default, while any other wish replaces it, such as
 * engineDevice 'J1939'. The driver is on duty for ten minutes before the test goes on, so a day
 * from 06:00 is ready at about 06:11.
 */
async function begins({ settings = {}, ...wish }: Parameters<typeof simulatedDay>[0] = {}): Promise<Day> {
  const day = await simulatedDay({
    engineDevice: true,
    settings: { ShowViolationRoadside: 1, ...settings },
    ...wish,
  })
  await day.time.passes(MINUTE)
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10 * MINUTE)
  return day
}

/** Answers with the miles that the truck has driven meanwhile. */
async function drives(day: Day, minutes: number, { halts = true } = {}): Promise<number> {
  const before = milesOf(day)
  day.truck.drive()
  await day.time.passes(minutes * MINUTE)
  // With halts off the truck rolls on, and the next call continues the same drive. The minute that
  // follows counts in the answer either way, because the odometer is read after it.
  if (halts) day.truck.brake()
  await day.time.passes(MINUTE)
  return milesOf(day) - before
}

/** All four ways tell these miles of the day, and agree on everything else. */
async function allTell(day: Day, of: number, { miles, place }: { miles: number; place: string }) {
  const [screen, paper, file] = [await onScreen(of), await onPaper(day, of), await inFile(day, of)]
  // Odometers are whole miles, and an engine may be heard a moment late.
  for (const told of [screen.miles / getMetricMultiplier(), file.miles])
    expect(Math.abs(told - miles)).toBeLessThan(2)
  const { truck, duties, violations } = screen
  expect(file).toMatchObject({ faults: [], duties })
  // The paper is held against the screen and not against the truck, so here even the miles must be
  // equal.
  expect(paper).toEqual({ miles: screen.miles, place, truck, duties, exempt: screen.exempt })
  expect(screen.place).toBe(place)
  // The truck's present spot and the driver's own page only tell of now, so they can't be compared
  // with a past day.
  if (of === todayMidnight()) {
    const { lat, lon } = day.truck.state.spot
    expect(file.place).toEqual([lat.toFixed(2), lon.toFixed(2)])
    // His own page names one truck, the first in the list: of 'Truck 207, Truck 118' it shows
    // 'Truck 207'.
    expect(await atHome()).toEqual({ truck: truck.split(', ')[0], duties, violations })
  }
  return { screen, file }
}

test('who is stopped in the middle of a drive has driven up to there, and stands there', async () => {
  const day = await begins({ from: '2026-06-10T06:00' })
  const miles = await drives(day, 180)
  const { screen, file } = await allTell(day, todayMidnight(), { miles, place: 'Saint James, MO' })
  expect(screen).toMatchObject({ odometer: '256389 – 256574', exempt: 'No' })
  // From 06:11, a drive of 180 minutes and the minute after the brake lead to about 09:12. The
  // times are compared as text, which works because the hours stand before the minutes.
  expect([file.odometer, file.shutDown! > '0912']).toEqual(['256574', true])
})

test.each([true, 'J1939'] as const)(
  'a night drive counts on both days, to the mile (device: %s)',
  async (engineDevice) => {
    const day = await begins({ from: '2026-06-10T22:00', engineDevice })
    // The minutes are chosen to end at midnight: 1 + 10 + 107 + 1 minutes after 22:00 make 23:59.
    // The truck doesn't halt, so the next drive carries on over the change of days.
    const evening = await drives(day, 107, { halts: false })
    const night = await drives(day, 60)
    await day.time.passes(20 * MINUTE)
    const yesterday = dayDelta(todayMidnight(), -1)
    await allTell(day, yesterday, { miles: evening, place: 'Phillipsburg, MO' })
    const { file } = await allTell(day, todayMidnight(), { miles: night, place: 'Rolla, MO' })
    // With precision 0, the hours may differ by less than half an hour.
    expect(Number(file.engineHours)).toBeCloseTo(day.truck.state.engineHours, 0)
  },
)

test('of a team each has driven his own miles', async () => {
  const day = await begins({ who: 'Renee', from: '2026-06-10T06:00' })
  const first = await drives(day, 60)
  await day.time.passes(10 * MINUTE)
  await day.driver.goes(SLEEPER)
  void become({ seat: 'beside' })
  // Her partner drives this hour. Its miles are dropped on purpose, and the day must still tell
  // only `first`.
  await drives(day, 60)
  await allTell(day, todayMidnight(), { miles: first, place: 'Lebanon, MO' })

  await day.driver.goes(DRIVING)
  const second = await drives(day, 30)
  await day.time.passes(10 * MINUTE)
  await allTell(day, todayMidnight(), { miles: first + second, place: 'Saint Robert, MO' })
})

test('after a change of trucks, the odometers stand beside the truck that told them', async () => {
  const day = await begins({ from: '2026-06-10T06:00' })
  const miles = await drives(day, 60)
  day.truck.stopEngine()
  await day.time.passes(10 * MINUTE)
  // The device goes out of range before he takes truck 43, so the readings of Truck 118 end with
  // the truck they belong to. The span 256389 – 256450 must keep that name, though Truck 207 now
  // comes first in the list.
  day.device.leavesRange()
  takeTruck(43)
  await saveRouteDetails()
  await day.driver.goes(OFF_DUTY)
  await day.time.passes(10 * MINUTE)
  const { screen } = await allTell(day, todayMidnight(), { miles, place: 'Bois D Arc, MO' })
  expect(screen).toMatchObject({
    odometer: 'Truck 118: 256389 – 256450',
    engineHours: undefined,
    truck: 'Truck 207, Truck 118',
  })
})

test('behind the border an officer sees two weeks in every way, also where the driver has tapped no flag', async () => {
  const day = await begins({ from: '2026-06-10T06:00', settings: { Metric: 1 } })
  day.truck.take('Toledo to London, over the border')
  const miles = await drives(day, 180)
  await allTell(day, todayMidnight(), {
    miles,
    place: 'London, ON',
  })

  // Fourteen days before June 10 is May 27. The print list has its oldest day last, and
  // toMatchObject also checks the length of the array, so exactly one file may have been sent.
  const first = dayDelta(todayMidnight(), -14)
  setElogFileTime()
  expect([printPanel.printDayList.at(-1)!.day, sendPanel.firstDay]).toEqual([first, first])
  expect(day.server.holdings.received.sentLogs).toMatchObject([{ STARTDATE: first }])
})

test.each([
  { who: 'whom the carrier has exempted', Cycle: 0, exempt: ['Yes', 'E'], violations: 0 },
  { who: 'who is under the rules', Cycle: 2, exempt: ['No', '0'], violations: 1 },
])('$who, and drives nine hours, reads the same as the officer', async ({ Cycle, exempt, violations }) => {
  const Rules = { Cycle, RestartCycle: 2, Country: 0 }
  const day = await begins({ from: '2026-06-10T02:00', settings: { Rules } })
  // Two drives of 280 minutes make nine hours and twenty minutes, with only a minute's halt
  // between them. That gives one violation under Cycle 2 and none under Cycle 0.
  const miles = (await drives(day, 280)) + (await drives(day, 280))
  const { screen, file } = await allTell(day, todayMidnight(), { miles, place: 'Joplin, MO' })
  expect([screen.exempt, file.exempt]).toEqual(exempt)
  expect(screen.violations).toHaveLength(violations)
  // The violation must also stand in the stored day, not just on the officer's screen.
  expect((await readDay(todayMidnight())).filter(isViolationRow)).toHaveLength(violations)
})
