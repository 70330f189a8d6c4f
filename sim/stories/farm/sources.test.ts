/*
 * Plays a random week on a farm driver's phone, one run per seed, and checks after each step that
 * just the day he meant has changed. A step draws a tap and perhaps a trouble, plays the tap
 * against the stepped clock, ends the trouble, and compares the phone's sources with week.wanted,
 * which then takes over what was found. The carrier is compared once, at the end, when late
 * messages have had time to arrive.
 */
import { isDeepStrictEqual } from 'node:util'
import { afterEach, expect, test, vi } from 'vitest'
import { build, buildOf } from '../../../src/core/build.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { formatDate } from '../../../src/core/time/dateTexts.ts'
import { seeds } from '../../weeks/beginning.ts'
import { atCarrier, beginWeek, onPhone, recovers, type Sources, type Week } from './farmDriver.ts'
import { ANSWERS, TAPS, TROUBLES } from './taps.ts'

const HAPPENINGS = 24

afterEach(() => {
  vi.unstubAllGlobals()
  Object.assign(build, buildOf())
})

const tell = (sources: Sources) =>
  Object.entries(sources).map(
    ([day, names]) => `${formatDate(Number(day), 'MM/DD/YYYY')}: ${names.join(', ')}`,
  )

/** The driver taps, and answers whatever he is asked, as long as the app lives. */
async function taps(week: Week, tap: keyof typeof TAPS): Promise<void> {
  const { app, time } = week
  let isDone = false
  void TAPS[tap](week).then(() => {
    isDone = true
  })
  // A tap may wait for a dialog or for the clock, so it runs unawaited while this loop answers the
  // topmost dialog and moves time on, for at most 60 seconds. If the app dies, the tap may stay
  // unfinished, and the loop stops waiting for it.
  for (let left = 60; left > 0 && !isDone && !app.life.isDead(); left--) {
    const { dialogs } = app.phone
    const title = dialogs.open.at(-1)?.title
    if (title) dialogs.answer(ANSWERS[title as keyof typeof ANSWERS]?.(week) ?? 'dismisses')
    await time.passes(SECOND)
  }
}

const namesOf = <Name extends string>(table: Record<Name, unknown>) => Object.keys(table) as Name[]

async function goOn(week: Week): Promise<void> {
  const { random, story, wanted } = week
  const tap = random.oneOf(namesOf(TAPS))
  const trouble = random.chance(50) ? random.oneOf(namesOf(TROUBLES)) : undefined
  const isUncertain = trouble === 'the app is killed' || trouble === 'the phone is full'
  Object.assign(week, { unlocks: random.chance(60), meant: undefined, isAtWizard: false, isUncertain })
  story.push([tap, trouble, !week.unlocks && 'unlocks nothing'].filter(Boolean).join(', '))
  if (trouble) TROUBLES[trouble](week)
  await taps(week, tap)
  const { meant } = week
  if (meant) story.push(`  ${tell({ [meant.day]: meant.names })}`)
  await recovers(week)
  ;(await week.hands()).resetToPages('home')

  const found = await onPhone(week)
  // If the phone was full or the app killed, all of the change is stored or nothing.
  if (!meant || (isUncertain && isDeepStrictEqual(found, wanted))) expect(tell(found)).toEqual(tell(wanted))
  else expect(tell(found)).toEqual(tell({ ...wanted, [meant.day]: meant.names }))
  // With an uncertain trouble, either outcome is accepted above, so the next step has to start
  // from what was really found.
  week.wanted = found
}

/** A night passes. The new day has the sources that the carrier has planned, and the other days keep theirs. */
async function sleeps(week: Week): Promise<void> {
  const { time } = week
  // At 09:00 this sleeps 14 h 50 min, until 23:50. The half hour after it crosses midnight and
  // ends at 00:20.
  time.sleeps(dayDelta(todayMidnight(), 1) - 10 * MINUTE - Date.now())
  await time.passes(HOUR / 2)
  const found = await onPhone(week)
  const today = todayMidnight()
  // Today is left out, as its sources are new. The day that has dropped out of the six stands on
  // both sides from week.wanted, so it can't fail the comparison.
  const { [today]: _, ...before } = found
  expect(tell({ ...week.wanted, ...before })).toEqual(tell(week.wanted))
  week.wanted = found
}

test.each(seeds('1-3'))(
  'each source and delivery stands on the day that the driver meant (%i)',
  async (seed) => {
    const week = await beginWeek(seed)
    for (let count = 1; count <= HAPPENINGS; count++) {
      await goOn(week)
      if (count % 8 === 0) await sleeps(week)
    }
    await week.time.passes(5 * MINUTE)
    expect(tell(atCarrier(week))).toEqual(tell(week.wanted))
    for (const { RouteDetailID, CheckNum } of week.carrier.holdings.routes[week.carrier.driver('Dale').id]) {
      const entered = week.checks.get(RouteDetailID)
      // Stops for which he entered no delivery have no list in week.checks and are passed over.
      if (entered) expect(entered).toContain(CheckNum)
    }
  },
  120_000,
)
