// What a fortnight is told with, for each driver: "6:50; drives his car to the yard; gets into Truck 118; on duty; drives to the mill; …".
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import type { FilePath } from '../../src/platform/storage/files.ts'
import { metersApart } from '../rounds/roads.ts'
import { inPhone } from '../timers.ts'
import { opensFuelStop } from '../weeks/papers/deeds.ts'
import { fuel } from '../weeks/papers/pages.ts'
import { ADDITIONS } from './additions.ts'
import { CORRECTIONS } from './corrections.ts'
import { HANDOVERS } from './handovers.ts'
import { isRead, isStopped } from './judge.ts'
import { limit } from './limits.ts'
import { WAYS } from './manifest.ts'
import { MESSAGE_DEEDS } from './messages.ts'
import { leavesTrailer, MISHAP_DEEDS } from './mishaps.ts'
import { PAPER_DEEDS } from './paperwork.ts'
import {
  chooses,
  DUTIES,
  dies,
  diesMeanwhile,
  fallsAsleep,
  getsNewPhone,
  looksAtPhone,
  looksUp,
  runsByTurns,
  sharers,
  signsInAgain,
  signsOut,
} from './phones.ts'
import { FAR, PLACES } from './places.ts'
import { RESENDING } from './resending.ts'
import {
  drivesTo,
  findsFree,
  getsInBeside,
  getsInto,
  getsOut,
  isCarriedTo,
  leavesWheel,
  othersDrive,
  ridesAlong,
  takesTaxi,
  takesWheel,
} from './travel.ts'
import { CENTRAL, EASTERN, isAwake, milesOf, note, type Person, type World } from './world.ts'
import { YARD_DEEDS } from './yard.ts'

const PLACE = `(${Object.keys(PLACES).join('|')})`

type Deed = (world: World, person: Person, ...told: string[]) => unknown

const ROLLS_IN_METERS = 150
const HEARD_LATE = limit('unheard stop', HOUR)

/** Of his other phones and of his office, without a network. */
const knowsLess = limit(
  'untold phone',
  ({ diary }: World, { name, left, hasNetwork }: Person) =>
    left.some(({ app }) => app?.phone.network.kind() === 'none') ||
    (!hasNetwork && diary.corrections.some(({ who, byOffice }) => who === name && byOffice)),
)

const DEEDS: Record<string, Deed> = {
  /** The phone ends the app with one of its next writes, and he opens it again. */
  async '(.*), and the app dies with write (\\d+), which is (stored|lost)'(
    world,
    person,
    step,
    writes,
    last,
  ) {
    await diesMeanwhile(world, person, step, () => does(world, person, step), [
      Number(writes),
      last as 'stored' | 'lost',
    ])
    // His log may have it, or not.
    if (/^enters .* for /.test(step)) await does(world, person, step)
  },
  async '(.*), and (\\d+) writes fail'(world, person, step, count) {
    const { life } = person.app!
    const full = { who: person.name, from: Date.now(), to: Infinity }
    world.diary.full.push(full)
    life.refusesWrites(Number(count))
    await does(world, person, step)
    life.refusesWrites(0)
    full.to = Date.now()
  },
  /** He looks at it again so many minutes later, or at the next stop. */
  '(drives to .*), and (the app dies|the phone sleeps) after (\\d+) minutes?(?:, for (\\d+))?': drivesUnheard,
  /** He taps it some metres before he halts. */
  async '(drives to ([^,]*).*), rolling in (off duty|sleeper|on duty)'(world, person, drive, place, duty) {
    const arrives = does(world, person, drive)
    const isFar = () => metersApart(person.spot, PLACES[place]) > ROLLS_IN_METERS
    while (person.vehicle?.wheel === person && isFar()) await world.clock.passes(2 * SECOND)
    await does(world, person, duty)
    await arrives
  },
  ...MISHAP_DEEDS,
  ...PAPER_DEEDS,
  ...YARD_DEEDS,
  ...HANDOVERS,
  ...ADDITIONS,
  ...CORRECTIONS,
  ...MESSAGE_DEEDS,
  ...RESENDING,
  /** He goes on meanwhile. */
  'in (\\d+) minutes? (.*)': (world, person, minutes, step) =>
    void world.clock.passes(Number(minutes) * MINUTE).then(() => does(world, person, step)),
  '(\\d+) minutes?': ({ clock }, _, minutes) => clock.passes(Number(minutes) * MINUTE),
  /** What he is asked meanwhile stays open. */
  'reads nothing for (\\d+) minutes?'(_, person, minutes) {
    person.readsFrom = Date.now() + Number(minutes) * MINUTE
  },
  /**
   * Today, so many days after the day on which he last did something, or on that day of the fortnight. No two of them wake at the same moment,
   * nor do their phones.
   */
  async '(\\d+):(\\d\\d)(?:( next day)| in (\\d+) days| on day (\\d+))?'(
    { clock, people, since },
    person,
    hour,
    minute,
    next,
    days = next ? '1' : '0',
    nth,
  ) {
    const day = nth ? dayDelta(since, Number(nth) - 1) : dayDelta(todayMidnight(), Number(days))
    await clock.until(day + Number(hour) * HOUR + Number(minute) * MINUTE + people.indexOf(person) * SECOND)
    if (nth) person.days.set(day, Date.now())
  },
  async '(off duty|sleeper|on duty)'(world, person, name) {
    await looksUp(world, person)
    await chooses(world, person, DUTIES[name])
  },
  'gets into (.*)': getsInto,
  '(?:gets in|rides) beside (.*)': getsInBeside,
  'leaves the wheel': (_, person) => leavesWheel(person),
  'takes the wheel': takesWheel,
  [`rides along to ${PLACE}`]: ridesAlong,
  'others drive (.*) (\\d+) miles': othersDrive,
  'takes a taxi to (.*)': takesTaxi,
  'stops the engine': (_, { vehicle }) => vehicle?.truck.stopEngine(),
  'gets out': (_, person) => getsOut(person),
  async 'takes (.*) by (.*)'(world, person, name, way) {
    await looksUp(world, person)
    if (!isAwake(person)) return
    const vehicle = await findsFree(world, person, name)
    if (way === 'the manifest') leavesTrailer(world, person, vehicle)
    await WAYS[way](world, person, vehicle)
    world.diary.named.push({ who: person.name, vehicle: name, at: Date.now() })
  },
  [`drives to ${PLACE}(?:, (in traffic|from light to light))?`]: drivesTo,
  [`is carried to ${PLACE}`]: isCarriedTo,
  'the phone sleeps': fallsAsleep,
  async 'his phone sleeps until (.*)'(world, person, time) {
    fallsAsleep(world, person)
    await does(world, person, time)
    await looksAtPhone(world, person)
  },
  /** He doesn't wait for that: it goes on until he looks at his phone. */
  'the phone saves power': (world, person) => void runsByTurns(world, person),
  'looks at the phone': looksAtPhone,
  /** Amid his work. A tablet that his colleague holds isn't his to show. */
  async 'shows his log'(world, person) {
    if (sharers(world, person).length > 0) return
    await comesToRest(world, person)
    await isRead(world, person)
  },
  /** At the roadside. His papers take him some minutes. */
  async 'is stopped by an officer'(world, person) {
    if (sharers(world, person).length > 0 || knowsLess(world, person)) return
    const { hasNetwork } = person
    for (const step of ['looks at the phone', '3 minutes', 'has no network']) await does(world, person, step)
    if (person.app?.topPage() !== 'login') await isStopped(world, person)
    if (hasNetwork) await does(world, person, 'has a network')
  },
  'the app dies': dies,
  'is (also )?sent( at any time)? to (.*)'({ carrier }, person, also, anyTime, names) {
    if (!also) person.stops = 0
    const day = [...person.days.keys()].at(-1) ?? todayMidnight()
    // A stop belongs to the day on which it is due.
    const first = 8 + (Date.now() < day + 12 * HOUR ? 0 : 12)
    const stops = names.split(', ').map((name) => {
      const place = carrier.holdings.places.find(({ JobName }) => JobName === name)!
      const hour = anyTime ? 0 : Math.min(first + person.stops, 23)
      person.stops += FAR.includes(name) ? 4 : 1
      return { place, due: `${hour}:00`.padStart(5, '0') }
    })
    carrier.plans(person.driver, day, stops)
    // He may serve it before his phone hears of it.
    if (also && !person.hasNetwork) person.dueAnew = day + (first + person.stops - 1) * HOUR
  },
  'is nearly due where he was also sent': ({ clock }, { dueAnew = 0 }) => clock.until(dueAnew - HEARD_LATE),
  'signs out': signsOut,
  'signs in( in Eastern time)?': (world, person, isEastern) =>
    signsInAgain(world, person, isEastern ? EASTERN : CENTRAL),
  'gets a new phone': getsNewPhone,
  /** It stays in the truck that the office has given them. */
  'has the tablet of (.*)'({ people }, person, name) {
    const { handset, driver } = people.find((other) => other.name === name)!
    person.handset = handset
    person.driver.truck = driver.truck
  },
  'adds a stop at (.*)': addsStop,
  'has (no|a) network'(_, person, which) {
    person.hasNetwork = which === 'a'
    person.app?.phone.network.switchTo(person.hasNetwork ? '4g' : 'none')
  },
  'buys fuel(, photographs the receipt)?(, signs)?': buysFuel,
}

async function drivesUnheard(
  world: World,
  person: Person,
  drive: string,
  ends: string,
  after: string,
  lasts = '0',
): Promise<void> {
  const arrives = does(world, person, drive)
  await world.clock.passes(Number(after) * MINUTE)
  await does(world, person, ends)
  if (lasts === '0') await arrives
  await world.clock.passes(Number(lasts) * MINUTE)
  await does(world, person, 'looks at the phone')
  await arrives
}

/** His phone has to know the place. */
async function addsStop({ clock }: World, person: Person, name: string): Promise<void> {
  if (!isAwake(person) || person.runsByTurns) return
  const place = person.app!.referenceLists.activejobs.find(({ JobName }) => JobName === name)
  if (place) void person.app!.changeStops(todayMidnight(), { added: [{ place, stopTime: '20:00' }] })
  await clock.passes(10 * SECOND)
}

async function buysFuel(world: World, person: Person, photo?: string, signs?: string): Promise<void> {
  const { clock, diary } = world
  await looksUp(world, person)
  if (!isAwake(person) || !person.vehicle) return
  const { app, hands, spot, name: who, vehicle } = person
  await app!.pushPage('assets')
  const { page, form, touched, takePicture, sign, exit } = await opensFuelStop(hands, clock)
  if (app!.topPage() !== 'assets') await app!.pushPage('assets')
  const [gallons, fuelCost] = [60 + diary.papers.length, 240 + diary.papers.length]
  diary.papers.push({
    ...{ who, paper: fuel, at: page.time, spot, vehicle: vehicle.name },
    total: `${gallons} gallons for ${fuelCost}`,
    miles: milesOf(vehicle),
    photos: photo ? 1 : 0,
    isSigned: Boolean(signs),
  })
  Object.assign(form, { gallons, fuelCost })
  if (photo) {
    void takePicture()
    await clock.passes(2 * SECOND)
    const camera = app!.openCameraPage(app!.pageStack.pages.at(-1)!.options as never, () => '')
    await camera.selectPicture()
    await clock.passes(5 * SECOND)
    await camera.savePicture()
  }
  if (signs) {
    const signing = sign()
    await clock.passes(2 * SECOND)
    const filePath: FilePath = `cache/tempfiles/${Date.now()}.png`
    await app!.phone.files.write(filePath, 'ink')
    const { signed } = app!.pageStack.pages.pop()!.options as { signed(signature: object): void }
    signed({ dataURL: '', filePath, sigJobContact: 'Hank' })
    await signing
  }
  touched()
  void exit()
  await clock.passes(20 * SECOND)
}

/** In the end each phone is in its driver's hand, with a network, and has time to send what waits. */
export function comesToRest(world: World, person: Person, ...before: string[]): Promise<void> {
  world.carrier.suffer()
  return lives(world, person, [
    ...before,
    ...[
      'looks at the phone',
      'signs in',
      'has a network',
      'gathers his phones',
      'hears what his office has changed',
      'ends what he bills',
      'is nearly due where he was also sent',
      '12 minutes',
    ],
  ])
}

async function does(world: World, person: Person, step: string): Promise<void> {
  const [form, deed] = Object.entries(DEEDS).find(([form]) => new RegExp(`^${form}$`).test(step)) ?? []
  if (!form || !deed) throw new Error(`Nobody knows how: ${step}`)
  if (!/^\d/.test(step)) note(world, person, `- ${step}`)
  await deed(world, person, ...new RegExp(`^${form}$`).exec(step)!.slice(1))
}

/** One driver's fortnight. He signs in when he first comes to work. */
export const lives = (world: World, person: Person, steps: string[]): Promise<void> =>
  inPhone(person, async () => {
    for (const step of steps) await does(world, person, step)
  })
