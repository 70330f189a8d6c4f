import { onTestFailed } from 'vitest'
import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import { OFF_DUTY } from '../../src/records/log/elogRow.ts'
import { type Carrier, openCarrier } from '../carrier/carrier.ts'
import { randomFrom } from '../random.ts'
import { newHandset } from '../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../time.ts'
import { switchOn } from './phoneInCab.ts'
import type { Week } from './week.ts'

/** The seeds to play. To search for faults: `WEEKS=1-200 npx vitest run sim/rounds`. */
export function seeds(usual: string): number[] {
  const [first, last = first] = (process.env.WEEKS ?? usual).split('-').map(Number)
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}

/** Three days before the clocks change, in autumn and in spring. */
const BEGINNINGS = ['2026-10-29T07:00:20', '2026-03-05T07:00:20']

export function newWorld(seed: number): Omit<Week, 'app'> {
  setHomeTimeZone(-6, false)
  const time = steppedTime(BEGINNINGS[seed % 2])
  return { ...beginning(time, openCarrier()), random: randomFrom(seed) }
}

/** A week of a driver who hasn't signed in yet. */
export const beginning = (
  time: SteppedTime,
  carrier: Carrier,
  name = 'Dale',
): Omit<Week, 'app' | 'random'> => ({
  time,
  carrier,
  driver: carrier.driver(name),
  handsets: [newHandset('first'), newHandset('second')],
  duty: OFF_DUTY,
  entries: [],
  story: [],
})

export async function beginWeek<World extends Omit<Week, 'app'>>(world: World): Promise<World & Week> {
  onTestFailed(() => console.log(world.story.join('\n')))
  return Object.assign(world, { app: await switchOn(world) })
}
