import { md5 } from 'hash-wasm'
import { type Random, randomFrom } from '../random.ts'
import { timeText } from '../weeks/week.ts'
import { type Habit, habitsOf, listsNeither } from './carriers.ts'
import { daysOf, isSo, MAKES, teamDays } from './days.ts'
import { comesToRest, lives } from './deeds.ts'
import { isRead } from './judge.ts'
import { withMishaps, withUnheardDrives } from './mishaps.ts'
import { sharers } from './phones.ts'
import { areTeam, comes, openWorld, type World } from './world.ts'

// The first hash loads its module, and stepped time doesn't wait for that.
await md5('')

/** What each driver does, by his name: the words of `deeds.ts`, with `; ` between them. */
export type Fortnight = {
  make: World['make']
  habits?: Habit[]
  /** On a Monday in June, if nothing else is told. */
  begins?: string
  lives: Record<string, string>
}

/** The clocks change in the night after the first Saturday. */
const CHANGES = ['2026-10-26T04:00:20', '2026-03-02T04:00:20']

const DRIVERS = ['Dale', 'Renee']

const READERS = ['shows his log', 'is stopped by an officer']

/** Once or twice a week, at one of his halts, somebody wants to read it. */
function showsLog({ oneOf }: Random, steps: string[], days: number): string[] {
  const shown = [...steps]
  for (let day = 0; day < days; day += 5) {
    const halt = oneOf([...shown.keys()].filter((place) => shown[place].endsWith('minutes')))
    shown.splice(halt + 1, 0, oneOf(READERS))
  }
  return shown
}

/** Half of the drivers are alone. The others share the carrier's trucks, or drive one of them as a team. */
export function fortnightOf(seed: number, days: number): Fortnight {
  const random = randomFrom(seed)
  const drawn = random.oneOf(MAKES)
  const odd = randomFrom(seed + 10_000)
  const make = drawn === 'IOSiX' && odd.chance(10) ? 'IOSiX Wi-Fi' : drawn
  const changes = randomFrom(seed + 20_000)
  const loadsInYard = isSo(changes, 'loadsInYard')
  const habits = [...habitsOf(odd, make), ...(loadsInYard ? (['loads in its yard'] as const) : [])]
  const kills = randomFrom(seed + 30_000)
  const names = DRIVERS.slice(0, 1 + (seed % 2))
  // Only the truck's device can tell the app.
  const mayForget = make !== 'none' && !listsNeither(habits)
  const sharesTruck = seed % 4 === 1 && odd.chance(20)
  const told =
    seed % 4 === 3
      ? teamDays(random, DRIVERS, days)
      : names.map((_, place) =>
          daysOf(random, make, { place, drivers: names.length, sharesTruck, mayForget, loadsInYard }, days),
        )
  if (sharesTruck) told[1].unshift(`has the tablet of ${DRIVERS[0]}`)
  return {
    make,
    ...(habits.length > 0 && { habits }),
    ...(changes.chance(8) && { begins: changes.oneOf(CHANGES) }),
    lives: Object.fromEntries(
      names.map((name, place) => [
        name,
        showsLog(kills, withMishaps(odd, withUnheardDrives(kills, told[place])), days).join('; '),
      ]),
    ),
  }
}

/** Lives it, and answers with what happened and what the app has wrong. */
export async function tell(fortnight: Fortnight): Promise<{ story: string[]; faults: string[] }> {
  const world = openWorld(fortnight.begins ?? '2026-06-08T04:00:20', fortnight.make, fortnight.habits)
  const told = Object.entries(fortnight.lives).map(([name, steps]) => ({
    person: comes(world, name),
    steps: steps.split('; '),
  }))
  if (told.some(({ steps }) => steps.some((step) => step.startsWith('gets in beside')))) areTeam(world)
  await world.clock.goesOn(told.map(({ person, steps }) => lives(world, person, steps)))
  const isSharing = ({ person }: (typeof told)[number]) => sharers(world, person).length > 0
  const alone = told.filter((one) => !isSharing(one))
  await world.clock.goesOn(alone.map(({ person }) => comesToRest(world, person)))
  const { faults, since } = world
  const story = [JSON.stringify(fortnight), ...world.story]
  for (const one of told) {
    const { person } = one
    const isShared = isSharing(one)
    // One after the other they read on their tablet, each on a day of his own.
    if (isShared) await world.clock.goesOn([comesToRest(world, person, '5:00 next day')])
    await world.clock.goesOn([isRead(world, person)])
    if (isShared) await world.clock.goesOn([lives(world, person, ['signs out'])])
    story.push('', person.name)
    for (const row of world.carrier.holdings.logs[person.driver.id])
      if (row.STARTTIME >= since)
        story.push(`${timeText(row.STARTTIME)} ${row.DUTYSTATUS} ${row.ASSETID} ${row.ODOMETER}`)
  }
  return { story, faults: [...new Set(faults)] }
}
