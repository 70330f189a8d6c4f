/*
 * Turns a seed into a random but repeatable story: the truck and edition the driver has, and the
 * steps that tellDay carries out by their text. All draws come from one generator in the order in
 * which the code runs, so a draw added in the middle alters those after it. A step that fits no
 * pattern in ride.ts or cabin.ts makes tellDay throw. The device limits the rest: without one, he
 * goes off duty before he rides anywhere.
 */
import { randomFrom } from '../../random.ts'
import type { Wish } from './cabin.ts'
import { RADIUS } from './ride.ts'

/**
 * An entry that stands twice is drawn twice as often: 'IOSiX' comes up in two of seven cases.
 */
const MAKES = ['IOSiX', 'IOSiX', 'PT30', 'OBD-II', 'J1939', 'USB', 'no device'] as const
const EDITIONS: Pick<Wish, 'edition' | 'settings'>[] = [
  {},
  {},
  { edition: { canadaSpecific: 1 } },
  { edition: { shortHaulDriver: 1 }, settings: RADIUS },
  { edition: { waste: 1 }, settings: RADIUS },
  { edition: { construction: 1 }, settings: RADIUS },
  { edition: { ogm: 1 }, settings: RADIUS },
  { edition: { cmv: 1 }, settings: RADIUS },
  { edition: { agriculture: 1 } },
]

/** Two working days and the night or the weekend between them. Each pause and each evening may be spent in another car. */
export function dayAndNight(seed: number): { wish: Wish; steps: string[] } {
  const { oneOf, chance, below } = randomFrom(seed)
  // Both ends are included: between(7, 12) adds below(6) to 7, hence the + 1.
  const between = (least: number, most: number) => least + below(most - least + 1)
  const make = oneOf(MAKES)
  const livesAbroad = chance(25)
  // The carrier's stops lie around Joplin, and so does the radius.
  const { edition = {}, settings } = oneOf(EDITIONS.filter((one) => !(livesAbroad && one.settings)))
  const wish: Wish = {
    make,
    edition: { ...edition, ...(make === 'PT30' ? { pacificTrackEnabled: 1 } : {}) },
    settings,
    road: livesAbroad ? 'Toledo to London, over the border' : undefined,
  }

  // A function, not a value, so that each ride draws anew whether the phone is awake.
  const phone = () => `his phone ${oneOf(['awake', 'awake', 'asleep'])}`
  const ride = (...places: string[]) => `rides to ${oneOf(places)}, ${phone()}`
  const drives = () => [`drives ${between(5, 15)} minutes`, 'halts']
  const pause = (): string[] => {
    const isAtWork = make !== 'no device' && chance(30)
    const duty = isAtWork ? [] : ['off duty']
    return [
      `${between(7, 12)} minutes`,
      ...duty,
      `${between(1, 5)} minutes`,
      ...(chance(60)
        ? [ride('a lunch', 'home'), `${between(1, 20)} minutes`, `rides back, ${phone()}`]
        : [`${between(10, 30)} minutes`]),
    ]
  }
  const shift = (stops: number) => [
    'on duty',
    `${between(1, 10)} minutes`,
    ...Array.from({ length: stops }, () => [
      ...drives(),
      'on duty',
      ...pause(),
      'on duty',
      `${between(1, 5)} minutes`,
    ]).flat(),
  ]
  // Without a device, nobody can tell his car from his truck until he has said that he is off duty.
  const forgets = make !== 'no device' && chance(30)
  // The lake lies 2.9 degrees away, some 322 km, and is drawn only when he goes off duty before he
  // rides.
  const homes = livesAbroad ? ['over the border'] : ['home', 'a far home']
  const goesHome = ride(...homes, ...(forgets ? [] : ['the lake']))
  const evening = [
    ...drives(),
    ...(chance(70) ? ['stops the engine'] : []),
    ...(forgets
      ? [`${between(2, 9)} minutes`, goesHome, 'off duty']
      : ['off duty', `${between(1, 5)} minutes`, goesHome, 'looks at his hours']),
    `the phone sleeps for ${oneOf([9, 10, 11, 58])} hours`,
    ...(forgets ? [] : ['looks at his hours']),
    `rides back, ${phone()}`,
  ]
  return {
    wish,
    steps: [
      `the phone sleeps for ${between(1, 9)} hours`,
      '2 minutes',
      ...shift(1),
      ...evening,
      'on duty',
      '3 minutes',
      ...drives(),
      'on duty',
      '8 minutes',
      'looks at his hours',
    ],
  }
}
