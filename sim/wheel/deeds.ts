// What drivers do on random days, in the words of `steps.ts`: they tap a little early, late or twice.
import { type Random, randomFrom } from '../random.ts'
import { DEVICES, type Wish } from './cabin.ts'

type Teller = ReturnType<typeof tellerOf>
type Deed = (teller: Teller) => string[]

/** The random choices of which a deed is made. */
function tellerOf(random: Random, make: Wish['make']) {
  const between = (least: number, most: number) => least + random.below(most - least + 1)
  const seconds = (least: number, most: number) => `${between(least, most)} seconds`
  const minutes = (least: number, most: number) => `${between(least, most)} minutes`
  const maybe = (percent: number, ...steps: string[]) => (random.chance(percent) ? steps : [])

  /** A drive with random events. */
  function drives(length = between(4, 13)): string[] {
    const steps: string[] = []
    for (let left = length; left > 0; ) {
      const leg = Math.min(between(1, 6), left)
      left -= leg
      steps.push(`drives ${leg} minutes`, ...maybe(15, 'waits at a light'))
      steps.push(...maybe(15, random.oneOf(['sees satellites', 'sees no satellites'])))
      if (make === 'USB') steps.push(...maybe(25, 'the cable is loose for 15 seconds'))
    }
    return steps
  }
  const drivesAndHalts = (length?: number) => [...drives(length), 'halts', seconds(1, 60)]
  return { ...random, between, seconds, minutes, maybe, drives, drivesAndHalts }
}

const works: Deed = ({ seconds, drivesAndHalts }) => ['on duty', seconds(1, 180), ...drivesAndHalts()]

const BESIDE = ['is beside his colleague, who drives', '1 minute']
const STOPPED = 'the carrier hears that his colleague has stopped'

const DEEDS = {
  works,
  /** The driver parks. He taps his next duty at any moment of that, and may pull up into his place afterwards. */
  parks(teller) {
    const { between, seconds, minutes, maybe, oneOf } = teller
    const rolls = () => `rolls at ${oneOf([6, 9, 14, 40])} km/h for ${seconds(2, 20)}`
    const steps = [rolls(), rolls(), rolls(), 'halts', seconds(1, 40), seconds(1, 60)]
    for (let times = between(0, 2); times > 0; times--)
      steps.push(rolls(), 'halts', seconds(1, 60), seconds(1, 60))
    const duty = oneOf(['off duty', 'off duty', 'off duty', 'sleeper', 'on duty'])
    const taps = [...maybe(20, oneOf(['on duty', 'off duty', duty]), seconds(1, 20)), duty]
    steps.splice(between(1, steps.length), 0, ...taps)
    const ends = [
      [minutes(4, 13)],
      [seconds(1, 60), `the phone sleeps for ${between(1, 9)} hours`, '3 minutes'],
      [
        seconds(1, 60),
        `the app is dead for ${oneOf([minutes(5, 55), `${between(1, 9)} hours`])}`,
        '3 minutes',
      ],
    ]
    return [...works(teller), 'drives 3 minutes', ...steps, ...maybe(70, 'stops the engine'), ...oneOf(ends)]
  },
  stopsShortly: (teller) => [
    ...works(teller),
    ...['on duty', teller.minutes(1, 6), ...teller.drivesAndHalts()],
  ],
  /** The driver moves up for half a minute, and picks a duty in the same minute. */
  movesUp: ({ seconds, oneOf }) => [
    ...['halts', '1 minute', 'on duty', seconds(60, 120), 'rolls at 20 km/h for 28 seconds', 'halts'],
    ...[seconds(1, 10), oneOf(['off duty', 'on duty'])],
  ],
  /** While the duty edit screen is open, the log isn't brought up to date. */
  correctsLog: ({ minutes, drivesAndHalts }) => [
    ...['halts', '1 minute', 'on duty', '1 minute', 'opens the page for a correction', minutes(1, 12)],
    ...[...drivesAndHalts(), 'leaves that page', '1 minute'],
  ],
  forgetsDuty: ({ oneOf, drivesAndHalts }) => [
    ...[oneOf(['off duty', 'sleeper']), '12 minutes', ...drivesAndHalts()],
  ],
  goesHome: ({ make, maybe, drivesAndHalts }) => [
    ...['halts', 'off duty', '2 minutes', 'begins personal conveyance'],
    ...(make === 'no device' ? [] : maybe(50, 'the link is lost', 'drives 2 minutes', 'the link is back')),
    ...[...drivesAndHalts(), '2 minutes'],
  ],
  changesSeats({ between, chance, maybe, minutes, oneOf, seconds, drives, drivesAndHalts }) {
    // The carrier names the co-driver only in its answers to positions. Without these, only the driver's own word tells who drives.
    const steps = [
      'sees satellites',
      'halts',
      '1 minute',
      'on duty',
      ...maybe(50, 'says that he is no driver'),
    ]
    steps.push(...BESIDE, ...drivesAndHalts(), '1 minute')
    // The colleague's phone has him driving for six minutes more, and the carrier hears of the end even later.
    const isLate = chance(50)
    if (!isLate) steps.push(minutes(1, 4), STOPPED)
    steps.push(seconds(1, 120), 'is at the wheel', oneOf(['driving', 'says that he is the driver']))
    if (isLate) steps.push(...drives(between(1, 6)), STOPPED)
    return [...steps, ...drivesAndHalts(12)]
  },
  /** The co-driver has driven through this driver's night. Both unload at a stop, she drives on to the next one, and sleeps then. */
  drivesNextShift: ({ seconds, drivesAndHalts }) => [
    ...[
      'sees satellites',
      'halts',
      '1 minute',
      'sleeper',
      ...BESIDE,
      'drives 6 minutes',
      ...drivesAndHalts(),
    ],
    ...[
      '7 minutes',
      STOPPED,
      'on duty',
      '9 minutes',
      'drives 2 minutes',
      ...BESIDE,
      ...drivesAndHalts(),
      '7 minutes',
      STOPPED,
    ],
    ...['sees satellites', 'is at the wheel', 'on duty', seconds(1, 180), ...drivesAndHalts()],
  ],
  watchesMechanic: ({ make }) => [
    // A phone that can't tell whether it moves believes the engine.
    ...['halts', '1 minute', 'on duty', '8 minutes', 'sees satellites', 'is outside'],
    'rolls at 30 km/h for 1 minute',
    ...(make === 'no device' ? [] : ['the link is lost']),
    ...['rolls at 30 km/h for 8 minutes', 'halts', '1 minute'],
    ...(make === 'no device' ? [] : ['the link is back']),
    ...['1 minute', 'is at the wheel'],
  ],
  leavesYardBlindly: ({ drives }) => [
    ...['halts', 'begins a route', '2 minutes', 'on duty', 'drives to the next stop', '12 minutes'],
    ...['sees no satellites', ...drives(8), 'halts', 'sees satellites'],
  ],
  sleepsAtHome: () => [
    ...['halts', '1 minute', 'stops the engine', 'off duty', '7 minutes', 'the phone sleeps for 9 hours'],
    '3 minutes',
  ],

  findsAppDeadAtWork: ({ minutes, maybe, oneOf, between, drivesAndHalts }) => [
    ...['halts', '1 minute', 'on duty', minutes(1, 20)],
    `the app is dead for ${oneOf([minutes(5, 59), minutes(61, 180)])}`,
    ...[minutes(1, 10), ...maybe(50, ...drivesAndHalts(between(4, 13)))],
  ],
  findsAppDeadAtWheel: ({ minutes, oneOf, drives, drivesAndHalts, seconds }) => [
    ...['on duty', seconds(1, 180), ...drives(), 'sees satellites'],
    `the app is dead for ${oneOf([minutes(2, 59), minutes(61, 180)])}`,
    ...drivesAndHalts(),
  ],
  /** The driver sleeps while the co-driver drives, and takes the wheel where there is no network. */
  leavesBerthWithoutNetwork: ({ between, seconds, drives, drivesAndHalts }) => [
    ...['sees satellites', 'halts', '1 minute', 'on duty', ...BESIDE, ...drives(between(3, 9)), 'sleeper'],
    ...[...drives(5), 'no network', `drives ${between(1, 90)} minutes`, 'halts', seconds(20, 180)],
    ...['is at the wheel', 'on duty', seconds(1, 180), ...drivesAndHalts(20), STOPPED, 'the network is back'],
    '2 minutes',
  ],
} satisfies Record<string, (teller: Teller & { make: Wish['make'] }) => string[]>

const NAMES = Object.keys(DEEDS) as (keyof typeof DEEDS)[]

/** By how many seconds the phone's clock is ahead of the satellites' time. */
const CLOCKS_AHEAD = [0, 0, 90, 300, 1800]

export function dayOf(seed: number): { wish: Wish; steps: string[] } {
  const random = randomFrom(seed)
  const make = random.oneOf(DEVICES)
  const wish = { make, detects: random.chance(30), clockAheadBy: random.oneOf(CLOCKS_AHEAD) * 1000 }
  const steps: string[] = []
  for (let deeds = 0; deeds < 5; deeds++) {
    const name = (process.env.DEED as keyof typeof DEEDS) || random.oneOf(NAMES)
    steps.push(...DEEDS[name]({ ...tellerOf(random, make), make }), 'all tell the same')
  }
  return { wish, steps }
}
