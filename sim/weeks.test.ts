import { expect, onTestFailed, onTestFinished, test, vi } from 'vitest'
import { dayDelta, setHomeTimeZone } from '../src/core/clock.ts'
import { HOUR, MINUTE } from '../src/core/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../src/records/log/elogRow.ts'
import { openCarrier } from './carrier/carrier.ts'
import { randomFrom } from './random.ts'
import { newHandset } from './restart/startApp.ts'
import { steppedTime } from './time.ts'
import { faultsOf } from './weeks/audit.ts'
import { newDiary } from './weeks/diary.ts'
import { choose, goOn } from './weeks/happenings.ts'
import { doPaperwork } from './weeks/paperwork.ts'
import { catchUp, signIn, switchOn, takeOtherPhone } from './weeks/phoneInCab.ts'
import type { Week } from './weeks/week.ts'

// To search for faults: `WEEKS=1-200 npx vitest run sim/weeks`.
const [first, last = first] = (process.env.WEEKS ?? '1-6').split('-').map(Number)
const SEEDS = Array.from({ length: last - first + 1 }, (_, index) => first + index)

/** Three days before the clocks change, in autumn and in spring. */
const BEGINNINGS = ['2026-10-29T07:00:20', '2026-03-05T07:00:20']
const DAYS = 7

async function beginWeek(seed: number): Promise<Week> {
  setHomeTimeZone(-6, false)
  const time = steppedTime(BEGINNINGS[seed % 2])
  onTestFinished(() => {
    vi.clearAllTimers()
  })
  const carrier = openCarrier()
  const world: Omit<Week, 'app'> = {
    random: randomFrom(seed),
    time,
    carrier,
    driver: carrier.driver('Dale'),
    handsets: [newHandset('first'), newHandset('second')],
    clock: { aheadBy: 0 },
    diary: newDiary(),
    duty: OFF_DUTY,
    toldUntil: 0,
    firstDay: 0,
    signed: new Map(),
    story: [],
  }
  return Object.assign(world, { app: await switchOn(world) })
}

async function changePhones(week: Week): Promise<void> {
  if (week.duty === DRIVING) choose(week, ON_DUTY)
  await week.time.passes(2 * MINUTE)
  await catchUp(week)
  await takeOtherPhone(week)
}

test.each(SEEDS)(
  'whatever happens in a week, phone and server hold what the driver did (%i)',
  async (seed) => {
    const week = await beginWeek(seed)
    onTestFailed(() => console.log(week.story.join('\n')))
    await signIn(week)

    const end = dayDelta(Date.now(), DAYS)
    while (Date.now() < end) {
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) await goOn(week)
      await catchUp(week)
      expect(await faultsOf(week)).toEqual([])

      await doPaperwork(week)
      await catchUp(week)
      if (week.random.chance(25)) await changePhones(week)
    }
    await catchUp(week)
    expect(await faultsOf(week)).toEqual([])
  },
  2 * MINUTE,
)
