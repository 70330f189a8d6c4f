// What a driver does in his days, in the words of `deeds.ts`. Ordinary days come first, and most have three or four odd things at once.
import type { Random } from '../random.ts'
import { CUSTOMERS } from './places.ts'
import type { World } from './world.ts'

export const MAKES: World['make'][] = ['IOSiX', 'IOSiX', 'IOSiX', 'PT30', 'OBD-II', 'J1939', 'none']

const TRUCKS = ['Truck 118', 'Truck 124', 'Truck 207']
const WAYS = ['the manifest', 'Start My Day', 'an inspection']

/** Of a hundred times. */
const ODDS = {
  // Of days.
  ...{ takesAnotherTruck: 20, changesTrucks: 20, forgetsOffDuty: 15, phoneSleepsOnWayHome: 60, signsOut: 15 },
  // Of stops.
  ...{
    isInTraffic: 30,
    hasDeadZone: 20,
    phoneSleepsAtStop: 60,
    stopsEngine: 70,
    tapsOnDuty: 60,
    rests: 35,
    appDies: 15,
  },
  ...{ buysFuel: 12, photographs: 60, signs: 50 },
  // Of a change of trucks.
  namesItEarly: 40,
}

/**
 * What the app doesn't have right yet, and why. Such things don't happen unless a test is started with `OPEN=1`. Whoever mends one deletes
 * its line here.
 */
const OPEN: Partial<Record<keyof typeof ODDS, string>> = {
  isInTraffic: 'He has left a customer only when he first stands again, minutes later.',
  forgetsOffDuty: 'His ride home stays Driving, and its miles in the odometer of a truck that stands.',
}
const isPlayed = (what: keyof typeof ODDS) => !(what in OPEN) || process.env.OPEN !== undefined

const clock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`

/** `place`: which of the carrier's drivers he is. */
export function daysOf(random: Random, place: number, drivers: number, days: number): string[] {
  // With two drivers, each keeps to his own truck and the third.
  const trucks = drivers === 1 ? TRUCKS : [TRUCKS[place], 'Truck 207']
  let [truck] = trucks
  return Array.from({ length: days }, (_, day) => {
    const told = dayOf(random, truck, trucks)
    truck = told.truck
    return [day === 0 ? told.begin : `${told.begin} next day`, ...told.steps]
  }).flat()
}

function dayOf(random: Random, usual: string, trucks: string[]) {
  const { chance, below, oneOf } = random
  const does = (what: keyof typeof ODDS) => chance(ODDS[what]) && isPlayed(what)
  const minutes = (least: number, most: number) => `${least + below(most - least + 1)} minutes`
  let truck = usual

  const sent: string[] = []
  const customer = (): string => {
    const name = oneOf(CUSTOMERS.filter((other) => !sent.includes(other)))
    sent.push(name)
    return name
  }
  const stop = (): string[] => [
    `drives to ${customer()}${does('isInTraffic') ? ', in traffic' : ''}`,
    ...(does('hasDeadZone') ? [chance(50) ? 'has no network' : 'has a network'] : []),
    ...(does('tapsOnDuty') ? ['on duty'] : []),
    minutes(1, 8),
    ...(does('buysFuel')
      ? [
          `buys fuel${does('photographs') ? ', photographs the receipt' : ''}${does('signs') ? ', signs' : ''}`,
        ]
      : []),
    ...(does('stopsEngine') ? ['stops the engine'] : []),
    ...(does('phoneSleepsAtStop')
      ? [does('appDies') ? 'the app dies' : 'the phone sleeps', minutes(5, 50), 'looks at the phone']
      : [minutes(1, 10)]),
    ...(does('rests') ? [oneOf(['off duty', 'sleeper']), minutes(10, 40), 'on duty', minutes(1, 5)] : []),
  ]
  const stops = (most: number) => Array.from({ length: 1 + below(most) }, stop).flat()
  const rides = (place: string) => ['gets into his car', `drives to ${place}`, 'gets out']
  const changes = (): string[] => {
    truck = oneOf(trucks.filter((other) => other !== truck))
    const names = `takes ${truck} by ${oneOf(WAYS)}`
    const gets = ['gets out', minutes(1, 5), `gets into ${truck}`]
    return does('namesItEarly') ? [names, ...gets, minutes(1, 5)] : [...gets, names, minutes(1, 5)]
  }
  const steps = [
    ...rides('the yard'),
    'looks at the phone',
    'signs in',
    `gets into ${usual}`,
    minutes(0, 3),
    ...(does('takesAnotherTruck') ? changes() : []),
    'on duty',
    minutes(3, 20),
    ...stops(2),
    ...(does('changesTrucks') ? ['drives to the yard', minutes(1, 10), ...changes(), ...stops(1)] : []),
    'drives to the yard',
    minutes(1, 12),
    ...(does('forgetsOffDuty') ? [] : ['off duty', minutes(0, 2)]),
    'has a network',
    'gets out',
    ...(does('phoneSleepsOnWayHome') ? ['the phone sleeps'] : []),
    ...rides('home'),
    'looks at the phone',
    'off duty',
    minutes(1, 5),
    ...(does('signsOut') ? ['signs out'] : ['the phone sleeps']),
  ]
  return { begin: clock(5 * 60 + 30 + below(120)), steps: [`is sent to ${sent.join(', ')}`, ...steps], truck }
}
