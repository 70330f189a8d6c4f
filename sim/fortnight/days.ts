// What a driver does in his days, in the words of `deeds.ts`. Ordinary days come first, and most have three or four odd things at once.
import type { Random } from '../random.ts'
import { limit } from './limits.ts'
import { FAR, NEAR } from './places.ts'
import type { World } from './world.ts'

export const MAKES: World['make'][] = ['IOSiX', 'IOSiX', 'IOSiX', 'PT30', 'OBD-II', 'J1939', 'none']

const TRUCKS = ['Truck 118', 'Truck 124', 'Truck 207']
const WAYS = ['the manifest', 'Start My Day', 'an inspection', 'the office']
/** What his office says, his phone has to hear. */
const names = (truck: string, way: string) =>
  `${way === 'the office' ? 'has a network; ' : ''}takes ${truck} by ${way}`

/** Of a hundred times. */
const ODDS = {
  // Of carriers.
  loadsInYard: 15,
  // Of drivers, and of those who work by night. Of their days.
  ...{ worksByNight: 17, hasNoAppointments: 20, isSentHomeByNight: 50 },
  // Of days. Some of the long ones have a customer too many.
  ...{ isLong: 45, isTooLong: 3 },
  ...{ takesAnotherTruck: 15, changesTrucks: 15, forgetsOffDuty: 15, phoneSleepsOnWayHome: 60, signsOut: 15 },
  ...{ isSentHome: 50, worksOnSaturday: 15, sleepsInTruck: 15, savesPower: 15 },
  // Of evenings with a shared tablet: the yard in which he signs out is a stop of his route.
  signsOutAtStop: 50,
  // Of evenings on which he signs out of his own phone.
  getsNewPhone: 4,
  // Of nights away from home.
  ...{ sleepsInHotel: 20, sleepsBesideColleague: 50 },
  ...{ correctsMorning: 15, isDrivenByNight: 25 },
  // Of stops.
  ...{
    isInTraffic: 30,
    hasDeadZone: 20,
    phoneSleepsAtStop: 60,
    stopsEngine: 70,
    tapsOnDuty: 60,
    rests: 35,
    appDies: 15,
    isReplanned: 8,
    isAddedByHim: 3,
    goesNextDoor: 10,
    isWeighed: 5,
    eatsOnTheWay: 10,
    takesBreak: 90,
    takesWrongGate: 15,
    liesAbroad: 3,
    isServedAgain: 8,
    hasTwoOrders: 5,
    isFerried: 2,
  },
  ...{ buysFuel: 12, photographs: 60, signs: 50 },
  // Of rests.
  ...{ forgetsToSayIt: 10, saysItFromHalt: 20, forgetsItsEnd: 10 },
  // Of the second one's days in a team, and of its changes at the wheel.
  ...{ signsInLate: 30, forgetsToLieDown: 30 },
  // Of a change of trucks.
  ...{ namesItEarly: 40, forgetsToNameIt: 25 },
}

/**
 * What the app doesn't have right yet, and why. Such things don't happen unless a test is started with their names, as
 * `OPEN=isFerried`. Whoever mends one deletes its line here.
 */
const OPEN: Partial<Record<keyof typeof ODDS, string>> = {}
const isPlayed = (what: keyof typeof ODDS) => !(what in OPEN) || process.env.OPEN?.includes(what) === true

const BORDER = 'the border'

const clock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`

/**
 * Where he begins a day: with which truck, and whether he has slept in it, or in a hotel. `hasForgotten`: he rode home on duty, and his log
 * believes that he drove.
 */
type Morning = { truck: string; slept: 'at home' | 'in his truck' | 'in a hotel'; hasForgotten: boolean }

const KNOWS_FERRIES = limit('no device', (make: World['make']) => make !== 'none')

/** Before his phone has ever heard the engine. */
const DRIVES_FIRST = limit('OBD-II adapter', 1)

/** Only in his truck, if no colleague has driven that since. */
const isAskedAboutRide = limit(
  'ride while others drove his truck',
  (make: World['make'], truck: string) => make !== 'none' && truck !== 'Truck 207',
)

/**
 * `place`: which of the carrier's drivers he is. `sharesTruck`: the second one takes it over in the evening, with the tablet that stays in
 * it. `mayForget`: to name his truck. `loadsInYard`: before each customer. The fortnight begins on a Monday.
 */
export type Fleet = {
  place: number
  drivers: number
  sharesTruck: boolean
  mayForget: boolean
  loadsInYard: boolean
}

export function daysOf(
  random: Random,
  make: World['make'],
  { place, drivers, sharesTruck, mayForget, loadsInYard }: Fleet,
  days: number,
): string[] {
  const own = TRUCKS[sharesTruck ? 0 : place]
  let morning: Morning = { truck: own, slept: 'at home', hasForgotten: false }
  const isByNight = !sharesTruck && random.chance(ODDS.worksByNight)
  const hasNoAppointments = isByNight && isSo(random, 'hasNoAppointments')
  const steps: string[] = []
  for (let day = 0; day < days; day++) {
    const isFree =
      day % 7 === 6 || (day % 7 === 5 && morning.slept === 'at home' && !random.chance(ODDS.worksOnSaturday))
    if (isFree) continue
    // Two drivers have a truck each, and the third one by turns. In the evening it is back in the yard.
    const others = drivers === 1 ? TRUCKS.slice(1) : day % 2 === place ? ['Truck 207'] : []
    const shift = {
      trucks: [own, ...(sharesTruck ? [] : others)],
      maySleepOut: day % 7 < 4,
      sharesTruck,
      mayForget,
      loadsInYard,
      isByNight,
      hasNoAppointments,
    }
    const told = dayOf(random, make, morning, shift)
    const later = isByNight ? 12 : sharesTruck ? place * 10 : 0
    steps.push(`${clock(told.begin + later * 60)} on day ${day + 1}`, ...told.steps)
    morning = told.evening
  }
  return morning.hasForgotten
    ? [...steps, `6:00 on day ${days + 1}`, ...comesTo(morning.truck), 'on duty', '5 minutes']
    : steps
}

export const isSo = ({ chance }: Random, what: keyof typeof ODDS) => chance(ODDS[what]) && isPlayed(what)

function tellerOf(random: Random) {
  const { below, oneOf } = random
  const does = (what: keyof typeof ODDS) => isSo(random, what)
  const minutes = (least: number, most: number) => `${least + below(most - least + 1)} minutes`
  const maybe = (what: keyof typeof ODDS, ...steps: string[]) => (does(what) ? steps : [])
  const begin = () => 5 * 60 + 30 + below(120)

  function rest(): string[] {
    const lasts = 10 + below(31)
    const ends = does('forgetsItsEnd') ? [] : ['on duty', minutes(1, 5)]
    if (does('forgetsToSayIt'))
      return does('saysItFromHalt')
        ? [`${lasts} minutes`, 'has rested since he halted', ...ends]
        : ['on duty', `${lasts + 2} minutes`, `has rested for ${lasts} minutes`, ...ends]
    return [oneOf(['off duty', 'sleeper']), `${lasts} minutes`, ...ends]
  }

  /** At a customer. */
  const stays = (): string[] => [
    ...maybe('hasDeadZone', oneOf(['has no network', 'has a network'])),
    ...maybe('tapsOnDuty', 'on duty'),
    minutes(1, 8),
    ...maybe(
      'buysFuel',
      `buys fuel${does('photographs') ? ', photographs the receipt' : ''}${does('signs') ? ', signs' : ''}`,
    ),
    ...maybe('stopsEngine', 'stops the engine'),
    ...(does('phoneSleepsAtStop')
      ? [does('appDies') ? 'the app dies' : 'the phone sleeps', minutes(5, 50), 'looks at the phone']
      : [minutes(1, 10)]),
    ...(does('rests') ? rest() : []),
  ]
  /** Half an hour that the law wants, after hours at the wheel. */
  const takesBreak = () => maybe('takesBreak', oneOf(['off duty', 'sleeper']), minutes(31, 60), 'on duty')
  return { does, minutes, maybe, begin, rest, stays, takesBreak, oneOf, below }
}

const rides = (place: string) => ['gets into his car', `drives to ${place}`, 'gets out']
const comesTo = (truck: string) => [
  ...rides('the yard'),
  `gets into ${truck}`,
  'looks at the phone',
  'signs in',
]

type Shift = Omit<Fleet, 'place' | 'drivers'> & {
  isByNight: boolean
  hasNoAppointments: boolean
  trucks: string[]
  maySleepOut: boolean
}

function dayOf(
  random: Random,
  make: World['make'],
  { truck: usual, slept, hasForgotten }: Morning,
  { trucks, maySleepOut, sharesTruck, mayForget, loadsInYard, isByNight, hasNoAppointments }: Shift,
) {
  const { does, minutes, maybe, begin, rest, stays, takesBreak, oneOf, below } = tellerOf(random)
  const mayChange = trucks.length > 1
  let truck = usual
  const visited: string[] = []
  const sent: string[] = []

  const customer = (name: string): string => {
    sent.push(name)
    visited.push(name)
    return name
  }
  const arrives = (place: string): string[] => {
    if (KNOWS_FERRIES(make) && does('isFerried') && visited.length > DRIVES_FIRST)
      return ['off duty', `is carried to ${place}`, 'on duty', ...stays()]
    return [
      ...maybe('isWeighed', 'drives to the scales', minutes(2, 6)),
      ...(does('eatsOnTheWay') ? ['drives to the diner', minutes(1, 3), ...rest()] : []),
      ...(place === 'the quarry'
        ? maybe('takesWrongGate', "drives to the quarry's old gate", minutes(1, 4))
        : []),
      `drives to ${place}${does('isInTraffic') ? ', in traffic' : ''}`,
      ...stays(),
    ]
  }
  const stop = (): string[] => {
    const left = NEAR.filter((other) => !visited.includes(other))
    if (left.length === 0) return []
    if (!visited.includes(BORDER) && does('liesAbroad')) {
      const crosses = () => [`drives to ${customer(BORDER)}`, minutes(1, 15)]
      return [...crosses(), ...arrives(customer(oneOf(left))), ...crosses()]
    }
    const loads = loadsInYard ? [`drives to ${customer('the yard')}`, minutes(8, 25)] : []
    const served = visited.slice(0, -1).filter((other) => NEAR.includes(other))
    const place = customer(oneOf(served.length > 0 && does('isServedAgain') ? served : left))
    const isReplanned = sent.length > 1 && does('isReplanned')
    const isAdded = sent.length > 1 && !isReplanned && does('isAddedByHim')
    if (isReplanned || isAdded) sent.pop()
    else if (does('hasTwoOrders')) sent.push(place)
    const nextDoor = place === 'the store' && does('goesNextDoor')
    return [
      ...loads,
      ...(isReplanned ? [`is also sent to ${place}`] : []),
      ...(isAdded ? [`adds a stop at ${place}`] : []),
      ...arrives(place),
      ...(nextDoor ? [`drives to ${customer('the market')}`, ...stays()] : []),
    ]
  }
  const stops = (most: number) => Array.from({ length: 1 + below(most) }, stop).flat()
  /** Hundreds of miles, with an hour at each door. */
  const hauls = (): string[] => {
    const skipped = does('isTooLong') ? undefined : oneOf(FAR)
    return FAR.filter((place) => place !== skipped).flatMap((place) => [
      ...arrives(customer(place)),
      minutes(10, 40),
      ...takesBreak(),
    ])
  }
  const changes = (): string[] => {
    truck = oneOf(trucks.filter((other) => other !== truck))
    const says = names(truck, oneOf(WAYS))
    const gets = ['gets out', minutes(1, 5), `gets into ${truck}`]
    if (mayForget && does('forgetsToNameIt')) return [...gets, minutes(3, 6)]
    return does('namesItEarly') ? [says, ...gets, minutes(1, 5)] : [...gets, says, minutes(1, 5)]
  }
  const byNight = maybe('isDrivenByNight', `others drive ${oneOf(trucks)} ${below(600)} miles`)
  // An old device is heard after more than a minute, and only then he is asked about his ride home.
  const comes = [...(hasForgotten ? [] : byNight), ...comesTo(usual), minutes(hasForgotten ? 3 : 1, 3)]
  const wakes = [
    ...(slept === 'in a hotel' ? [`takes a taxi to ${usual}`] : []),
    // Without a network, his phone doesn't know where he is sent.
    ...['has a network', 'looks at the phone', `gets into ${usual}`],
  ]
  let forgets = false
  const saysOffDuty = () => {
    forgets = !sharesTruck && does('forgetsOffDuty') && isAskedAboutRide(make, truck)
    return forgets ? [] : ['off duty', minutes(0, 2)]
  }
  const goesHome = () => [
    'drives to the yard',
    minutes(1, 12),
    ...saysOffDuty(),
    'has a network',
    ...(sharesTruck ? ['signs out', 'gets out', ...rides('home')] : ridesHome()),
  ]
  const ridesHome = () => [
    'gets out',
    ...maybe('phoneSleepsOnWayHome', 'the phone sleeps'),
    ...rides('home'),
    'looks at the phone',
    'off duty',
    minutes(1, 5),
    ...(does('signsOut')
      ? ['signs out', ...maybe('getsNewPhone', 'gets a new phone')]
      : ['the phone sleeps']),
  ]
  const steps = [
    ...(slept === 'at home' ? comes : wakes),
    ...(!trucks.includes(usual) || (mayChange && slept === 'at home' && does('takesAnotherTruck'))
      ? changes()
      : []),
    'on duty',
    minutes(3, 20),
    ...maybe('correctsMorning', '9 minutes', 'has rested for 3 minutes until 4 minutes ago'),
    ...maybe('savesPower', 'the phone saves power'),
    ...(!sharesTruck && does('isLong') ? hauls() : stops(3)),
    ...(mayChange && does('changesTrucks')
      ? ['drives to the yard', minutes(1, 10), ...changes(), ...stops(1)]
      : []),
  ]
  // Nobody else waits for the truck that is his own.
  const sleepsOut = maySleepOut && !sharesTruck && truck !== 'Truck 207' && does('sleepsInTruck')
  const sleepsInHotel = sleepsOut && does('sleepsInHotel')
  if (!sleepsOut) steps.push(...goesHome())
  else if (sleepsInHotel)
    steps.push('has a network', 'off duty', minutes(1, 10), 'takes a taxi to the hotel', 'the phone sleeps')
  else steps.push('has a network', 'sleeper', minutes(1, 10), 'stops the engine', 'the phone sleeps')
  const sleeps: Morning['slept'] = sleepsInHotel ? 'in a hotel' : sleepsOut ? 'in his truck' : 'at home'
  const isSentHome = isByNight ? 'isSentHomeByNight' : sharesTruck ? 'signsOutAtStop' : 'isSentHome'
  return {
    begin: begin(),
    steps: [
      `is sent${hasNoAppointments ? ' at any time' : ''} to ${[...sent, ...maybe(isSentHome, 'the yard')].join(', ')}`,
      ...steps,
    ],
    evening: { truck, slept: sleeps, hasForgotten: forgets },
  }
}

/** Two drivers in one truck, who take the wheel by turns. Who doesn't drive rests. */
export function teamDays(random: Random, [one, other]: string[], days: number): string[][] {
  const { does, minutes, begin, stays, oneOf, below, maybe } = tellerOf(random)
  const lives: Record<string, string[]> = { [one]: [], [other]: [] }
  let [truck] = TRUCKS
  let areInTruck = false
  for (let day = 0; day < days; day++) {
    if (day % 7 > 4) continue
    const [first, second] = random.chance(50) ? [one, other] : [other, one]
    const at = `${clock(begin())} on day ${day + 1}`
    const comes = [at, ...rides('the yard')]
    const isNew = !areInTruck && does('takesAnotherTruck')
    if (isNew) truck = TRUCKS[1 - TRUCKS.indexOf(truck)]
    const begins = () => ['looks at the phone', 'signs in', ...(isNew ? [names(truck, oneOf(WAYS))] : [])]
    const places = (does('isLong') ? FAR : NEAR.slice(below(3))).slice(0, 1 + below(3))
    const wakes = (...steps: string[]) => [at, ...steps, 'looks at the phone']
    lives[first].push(
      ...(areInTruck ? wakes('takes the wheel') : [...comes, `gets into ${truck}`, ...begins()]),
      ...['on duty', minutes(6, 20)],
    )
    lives[second].push(
      ...(areInTruck
        ? wakes()
        : [
            ...[...comes, `gets in beside ${first}`, ...maybe('signsInLate', `rides along to ${places[0]}`)],
            ...[...begins(), oneOf(['sleeper', 'off duty'])],
          ]),
    )
    let isWorking = false
    for (const [nth, place] of places.entries()) {
      const [drives, rests] = nth % 2 === 0 ? [first, second] : [second, first]
      // The other one has ridden along by then. That she drives now, his phone learns from the carrier: both need a network, and she an awake app.
      const isForgetful = nth > 0 && does('forgetsToLieDown')
      isWorking = isForgetful
      const network = isForgetful ? ['has a network'] : []
      lives[drives].push(
        `drives to ${place}`,
        ...stays(),
        ...(isForgetful ? network : [oneOf(['sleeper', 'off duty'])]),
        'leaves the wheel',
        '3 minutes',
      )
      lives[rests].push(
        ...(isForgetful
          ? network
          : maybe('phoneSleepsAtStop', does('appDies') ? 'the app dies' : 'the phone sleeps')),
        'takes the wheel',
        'looks at the phone',
        'on duty',
        minutes(2, 8),
      )
    }
    const [drives, rests] = places.length % 2 === 0 ? [first, second] : [second, first]
    areInTruck = day % 7 < 4 && does('sleepsBesideColleague')
    if (areInTruck) {
      lives[drives].push('has a network', 'sleeper', 'leaves the wheel', '2 minutes', 'the phone sleeps')
      lives[rests].push('has a network', ...(isWorking ? ['sleeper', '2 minutes'] : []), 'the phone sleeps')
      continue
    }
    lives[drives].push('drives to the yard', minutes(1, 9), 'off duty', '2 minutes')
    lives[rests].push('rides along to the yard', ...(isWorking ? ['off duty'] : []))
    for (const name of [one, other])
      lives[name].push(
        'has a network',
        'gets out',
        ...rides('home'),
        'looks at the phone',
        'off duty',
        '2 minutes',
        'the phone sleeps',
      )
  }
  return [lives[one], lives[other]]
}
