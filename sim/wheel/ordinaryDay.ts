// An ordinary day on a route that begins in a yard: late, early and forgotten taps, a phone in the pocket, an app that dies at a dock or on the
// road, a battery that ends there, and corrections of the running duty. In a team, a colleague drives some of the legs.
import { randomFrom } from '../random.ts'
import { DEVICES, type Wish } from './cabin.ts'

export function ordinaryDay(seed: number, isTeam: boolean): { wish: Wish; steps: string[] } {
  const random = randomFrom(seed)
  const between = (least: number, most: number) => least + random.below(most - least + 1)
  const seconds = (least: number, most: number) => `${between(least, most)} seconds`
  const minutes = (least: number, most: number) => `${between(least, most)} minutes`
  const make = random.oneOf(DEVICES)
  const unheard = () => random.oneOf(['phone sleeps', 'app is dead'])

  /** What the phone does while he works at a stop. A device without a memory can't tell a drive of that time. */
  const atStop = () =>
    random.oneOf([
      [minutes(8, 70)],
      [minutes(8, 20), ...corrects('off duty'), minutes(5, 20), 'on duty', seconds(5, 100)],
      [seconds(20, 400), `the phone sleeps for ${minutes(2, 70)}`, seconds(5, 90)],
      [seconds(20, 400), `the app is dead for ${minutes(2, 55)}`, seconds(5, 90)],
      ...(make === 'IOSiX'
        ? [
            [
              minutes(7, 12),
              `the ${unheard()} while he stands ${between(3, 20)}, drives ${between(8, 45)} and stands ${between(1, 20)} minutes`,
              '2 minutes',
            ],
          ]
        : []),
    ])
  const corrects = (duty = 'on duty') => [
    '1 minute',
    `makes ${duty} of his running duty, after ${seconds(2, 200)}`,
    seconds(5, 100),
  ]
  const rests = () => [
    ...[random.oneOf(['off duty', 'takes his break', 'sleeper']), minutes(5, 40)],
    ...(random.chance(25) ? ['rolls at 12 km/h for 20 seconds', 'halts', minutes(1, 20)] : []),
    ...(random.chance(25) ? corrects() : ['on duty', seconds(5, 300)]),
  ]
  const taps = () =>
    random.oneOf([[], [], ['on duty'], [seconds(5, 100), 'on duty'], ['on duty', '2 seconds', 'on duty']])
  const drives = () => [
    'drives to the next stop',
    ...(random.chance(20) ? ['3 minutes', `the ${unheard()} for ${minutes(1, 5)}`] : []),
    ...(random.chance(8)
      ? [
          '3 minutes',
          `the app is dead for ${minutes(50, 240)}, and he arrives after ${minutes(10, 45)}`,
          '2 minutes',
        ]
      : []),
    'arrives',
  ]
  /** He hands over the wheel, and takes it back at the next stop. */
  const rides = () => [
    ...random.oneOf([['off duty'], ['sleeper'], ['on duty', 'says that he is no driver']]),
    minutes(1, 8),
    ...['is beside his colleague, who drives', 'drives to the next stop', 'arrives', minutes(7, 15)],
    ...[
      'the carrier hears that his colleague has stopped',
      '1 minute',
      'is at the wheel',
      'on duty',
      seconds(30, 200),
    ],
  ]

  const steps = [
    ...(isTeam ? ['has had a co-driver before'] : []),
    ...['begins a route', '2 minutes', 'on duty', minutes(3, 15)],
  ]
  for (let stop = 0; stop < 4; stop++) {
    if (isTeam && random.chance(40)) steps.push(...rides())
    else steps.push(...drives(), ...taps(), ...atStop())
    if (random.chance(30)) steps.push(...rests())
  }
  steps.push('halts', '1 minute', random.oneOf(['off duty', 'sleeper']), '2 minutes', 'all tell the same')
  return { wish: { make }, steps }
}
