// What driver, office and strangers do beside the day's plan, and what goes wrong, in the words of `deeds.ts`.
import { GET_JOBS } from '../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../../src/records/log/duty.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { declare } from '../carrier/holdings.ts'
import { summaryOf } from '../carrier/summaries.ts'
import type { Trouble } from '../carrier/trouble.ts'
import type { Random } from '../random.ts'
import { beside, metersApart } from '../rounds/roads.ts'
import { isListed } from '../truck/equip.ts'
import { isDuty } from '../weeks/audit.ts'
import { PAPERWORK } from '../weeks/papers/deeds.ts'
import { type Diary, dutiesText, type Load } from './diary.ts'
import { MISREAD_KM } from './engines.ts'
import { enters } from './manifest.ts'
import { CENTRAL } from './odometers.ts'
import { chooses, DUTIES, dies, looksAtPhone, tapsWrong } from './phones.ts'
import { FAR, NEAR, PLACES } from './places.ts'
import { drivesTo, getsInto, getsOut } from './travel.ts'
import { fits, isAwake, type Person, parks, signsIn, type Vehicle, type World } from './world.ts'
import { isDriven } from './yard.ts'

const TRAILERS = ['Trailer 5302', 'Trailer 5311', 'Trailer 4807']
const PAPERS = Object.keys(PAPERWORK)
const TROUBLES: Trouble['kind'][] = ['slow', 'down', 'refuses', 'breaks', 'loses replies', 'wi-fi login']

/** Whose phone is full has that for more than one. */
function papers({ below, chance, oneOf }: Random): string {
  const isFull = chance(20)
  const enters = () => `enters a ${oneOf(PAPERS)}${isFull ? `, and ${1 + below(8)} writes fail` : ''}`
  return Array.from({ length: 1 + below(3) }, enters).join('; ')
}

/** Of yesterday, when he may have been at work. */
function correction({ below, oneOf }: Random): string {
  const [from, lasts] = [8 * 60 + below(9 * 60), 1 + below(59)]
  const [begin, end] = [from, from + lasts].map(
    (minute) => `${Math.floor(minute / 60)}:${String(minute % 60).padStart(2, '0')}`,
  )
  return `enters ${oneOf(Object.keys(DUTIES))} for yesterday ${begin}-${end}`
}

/** In the workshop, by night. */
const SWAP = 'Truck 118 and Truck 124 swap their devices'

/** He looks at his phone once more, and lies down. */
const LATE = ['looks at the phone', 'sleeper']

const load = ({ below, oneOf }: Random) => `BOL ${below(100_000)} on ${oneOf(TRAILERS)}`

/** Only who is at work goes on with it then. */
const LENDS = 'off duty; 2 minutes; lends his phone to Renee for'

/** How often a driver meets it in a year. `OFTEN=10 WEEKS=…` looks for faults: what is rarer than once a week comes ten times as often. */
const MISHAPS: [times: number, tells: (random: Random) => string][] = [
  [600, (random) => papers(random)],
  [200, (random) => `hauls ${load(random)}`],
  [150, () => 'certifies yesterday'],
  [80, (random) => `his office gives him ${load(random)}`],
  [80, ({ below, oneOf }) => `${1 + below(20)} requests meet trouble: ${oneOf(TROUBLES)}`],
  [100, () => 'his office writes to him'],
  [80, () => 'reads his message'],
  [80, () => 'a stranger parks beside him'],
  [60, () => 'looks at the phone'],
  [30, ({ oneOf }) => `drives privately to ${oneOf(NEAR)}; 20 minutes; drives privately to the yard`],
  [30, () => 'the air is bad for 10 minutes'],
  // Nobody sits in another car that rolls within a minute after that.
  [20, () => 'pulls up; 1 minutes'],
  [20, () => 'somebody moves his truck'],
  [20, ({ oneOf }) => `taps ${oneOf(Object.keys(DUTIES))} by mistake`],
  [40, () => 'takes over his unidentified driving'],
  [30, (random) => correction(random)],
  [12, () => 'his office corrects yesterday'],
  [12, ({ oneOf }) => `his office asks him to correct yesterday, and he ${oneOf(['agrees', 'refuses'])}`],
  [6, (random) => `${correction(random)}; 3 minutes; takes back what he has corrected yesterday`],
  [4, ({ oneOf }) => `adds ${oneOf(['a note', 'deferred hours'])} yesterday at 0:00`],
  [6, () => 'his device misreads the odometer'],
  [4, () => 'his device falls silent for 30 minutes'],
  [2, () => 'has a network; stops the engine; 15 minutes; takes his other phone'],
  // With a phone of his own, and a tablet in the truck. He may name the wrong home terminal there.
  [
    10,
    ({ below, chance }) =>
      `signs in on his other phone${chance(10) ? ' in Eastern time' : ''}; ${5 + below(60)} minutes; signs in on his phone`,
  ],
  [1, () => 'has a network; looks at the phone; 5 minutes; loses his phone, and gets a new one'],
  [2, ({ below }) => `${LENDS} ${20 + below(400)} minutes; 1 minutes; on duty; 2 minutes`],
  [2, () => '1 minutes, and 1000 writes fail'],
  [2, () => 'signs in anew, as his key is rejected'],
  [1, ({ below, oneOf }) => `his clock is ${20 + below(300)} minutes ${oneOf(['fast', 'slow'])}`],
]
/** His working days, waits, drives and taps in a year. */
const [DAYS, WAITS, DRIVES, TAPS] = [250, 4000, 1500, 3000]
const timesOf = (times: number) => (times < 50 ? times * Number(process.env.OFTEN ?? 1) : times)
const LOTS = MISHAPS.flatMap(([times, tells]) => Array<typeof tells>(timesOf(times)).fill(tells))

const IS_STORED = /^(off duty|sleeper|on duty|enters|certifies)/

/** These days, with what else may happen in them. */
export const withMishaps = (random: Random, steps: string[]): string[] => {
  const { below, oneOf, chance } = random
  const beginsDay = (step = '') => step.includes(' day')
  // By night, or with hundreds of miles to go, he may work over midnight.
  const isByNight = Number.parseInt(steps[0], 10) > 12
  const isLong = (place: number) =>
    FAR.some((far) =>
      steps
        .slice(0, place)
        .findLast((step) => step.startsWith('is sent'))
        ?.includes(far),
    )
  const meets = (times: number, of: number) => below(of) < timesOf(times)
  return steps
    .flatMap((step, place) => {
      const happens = step.endsWith('minutes') && below(WAITS) < LOTS.length
      const swaps = beginsDay(step) && meets(1, DAYS)
      const isEvening = step === 'the phone sleeps' && beginsDay(steps[place + 1])
      const wakes = isEvening && !isByNight && !isLong(place) && chance(15)
      const isAtWork = steps.slice(0, place).findLast((one) => one in DUTIES) === 'on duty'
      // Nobody has his log tell that he drives his own car.
      const drivesTruck = step.startsWith('drives to') && steps[place - 1] !== 'gets into his car'
      const taps = drivesTruck && meets(30, DRIVES)
      const tapsEarly = drivesTruck && meets(40, DRIVES)
      return [
        ...(taps ? ['taps driving'] : []),
        tapsEarly ? `${step}, rolling in ${oneOf(['off duty', 'on duty'])}` : step,
        ...(happens ? [oneOf(LOTS)(random)].filter((odd) => isAtWork || !odd.startsWith(LENDS)) : []),
        ...(swaps ? [SWAP] : []),
        ...(wakes ? [`23:${50 + below(10)}`, ...LATE, `in ${1 + below(9)} minutes the phone sleeps`] : []),
      ]
    })
    .map((step) =>
      IS_STORED.test(step) && meets(3, TAPS)
        ? `${step}, and ${oneOf([`${1 + below(8)} writes fail`, ...['stored', 'lost'].map((last) => `the app dies with write ${1 + below(30)}, which is ${last}`)])}`
        : step,
    )
}

/** Some phones end apps amid a drive every other week, or let them sleep. His own car is none of the carrier's. */
export const withUnheardDrives = ({ below, chance }: Random, steps: string[]): string[] =>
  steps.map((step, place) => {
    const isUnheard =
      step.startsWith('drives to') && steps[place - 1] !== 'gets into his car' && below(DRIVES) < timesOf(30)
    if (!isUnheard) return step
    const ends = chance(67) ? 'the app dies' : 'the phone sleeps'
    const lasts = chance(50) ? `, for ${1 + below(15)}` : ''
    return `${step}, and ${ends} after ${below(7)} minutes${lasts}`
  })

/** What the speaker knows so far. The office may not have heard yet that the same load is on another trailer, or on its first one again. */
function known(
  { diary }: World,
  { name, hasNetwork }: Person,
  document: unknown,
  trailer?: string,
): Load | undefined {
  const such = diary.loads.filter((load) => load.who === name && load.document === document)
  const heard = such.filter(({ isUnheard }) => hasNetwork || !isUnheard)
  return heard.findLast((load) => load.trailer === trailer) ?? such.at(-1)
}

export function says(
  world: World,
  person: Person,
  said: Pick<Load, 'document' | 'trailer'>,
  ...heard: [document: unknown, trailer?: string]
) {
  const after = known(world, person, ...heard)
  // Who only repeats it tells his office nothing new.
  const isNew = after?.document !== said.document || after.trailer !== said.trailer
  const isUnheard = isNew ? !person.hasNetwork : after.isUnheard
  world.diary.loads.push({ ...said, who: person.name, at: Date.now(), after, isUnheard })
}

/** `seen`: the duties on his phone as he signed. His office may have corrected them, and his phone not have heard of it. */
export function hasCertified(
  { certified, corrections }: Diary,
  { name: who, left }: Person,
  day: number,
  rows: ElogRow[],
  seen = rows,
): void {
  const hasUnheard = left.some(({ app }) => app?.phone.network.kind() === 'none')
  const isCorrected = corrections.some(
    (one) =>
      one.byOffice &&
      one.who === who &&
      dayDelta(one.from, 0) === day &&
      seen.some(
        ({ status, starttime, endtime }) => starttime < one.to && one.from < endtime && status !== one.duty,
      ),
  )
  certified.push({ who, day, rows: dutiesText(rows), isOutdated: hasUnheard || isCorrected })
}

async function hauls(world: World, person: Person, document: string, trailer: string): Promise<void> {
  if (!isAwake(person) || person.runsByTurns) return
  says(world, person, { document, trailer }, person.app!.routeData.routeTrackingID)
  await enters(world, person, { document, trailer })
}

/** Who takes another truck on the manifest page leaves his trailer behind. */
export function leavesTrailer(world: World, person: Person, { id }: Vehicle): void {
  const { routeTrackingID: document, routeTractorID } = person.app!.routeData
  if (routeTractorID !== id) says(world, person, { document, trailer: '' }, document)
}

function isGiven(world: World, person: Person, document: string, trailer: string): void {
  const { holdings } = world.carrier
  const { driver } = person
  const { id } = driver
  const { ID } = holdings.assets.find(({ AN }) => AN === trailer)!
  const last = summaryOf({ carrier: holdings, driver, zone: CENTRAL }, todayMidnight())
  const lastTrailer = holdings.assets.find((asset) => asset.ID === Number(last.TRAILERID))?.AN ?? ''
  says(world, person, { document, trailer }, last.ROUTETRACKINGID, lastTrailer)
  declare(holdings, id, todayMidnight(), { ROUTETRACKINGID: document, TRAILERID: ID })
  delete holdings.knownRoutes[id]
  holdings.calledUp.push(id)
}

const STRANGER = 'a red truck'

/** A truck of another company stands there for a while with its engine running, and drives off. */
async function strangerParks(world: World, { spot }: Person, minutes = '10'): Promise<void> {
  const { make, vehicles, clock } = world
  let stranger = vehicles.find(({ name }) => name === STRANGER)
  if (!stranger) {
    stranger = parks(world, STRANGER, { vin: '3AKJHHDR2KSKB4471', odometerKm: 702_113 }, -7)
    // Over Bluetooth serial, a phone hears only the devices with which it is paired.
    if (make !== 'none' && isListed(make)) fits(world, stranger, make, '98CDAC5E4471')
  }
  const { truck } = stranger
  if (truck.state.ignition) return
  const { lat, lon } = beside(spot, 0, 25)
  truck.standAt(lat, lon)
  truck.startEngine()
  await clock.passes(Number(minutes) * MINUTE)
  await isDriven(world, stranger, 6000)
}

const isAlone = ({ people }: World, person: Person) =>
  people.every((one) => one === person || one.vehicle !== person.vehicle)

/** He stands beside it meanwhile. Until he does something else in it, a phone that was out of its device's reach has found that again. */
async function isMovedByOthers(world: World, person: Person): Promise<void> {
  const { vehicle } = person
  if (!vehicle || vehicle.wheel !== person || !isAlone(world, person)) return
  getsOut(person)
  await isDriven(world, vehicle, 3000, -3000)
  await getsInto(world, person, vehicle.name)
  await world.clock.passes(2 * MINUTE)
}

async function fallsSilent({ clock, diary }: World, { vehicle }: Person, minutes: string): Promise<void> {
  if (!vehicle?.device?.state.isPlugged) return
  const mute = { vehicle: vehicle.name, from: Date.now(), to: Infinity }
  diary.mute.push(mute)
  vehicle.device.unplug()
  await clock.passes(Number(minutes) * MINUTE)
  vehicle.device.plugIn()
  mute.to = Date.now()
}

const TOWN_METERS = 20_000

/** He says so to his phone, and goes on as before: who had tapped Driving is at work. A co-driver on duty beside him would have the drive in his log. */
async function drivesPrivately(world: World, person: Person, place: string): Promise<void> {
  const { vehicle, name } = person
  if (!isAwake(person) || person.runsByTurns || !vehicle?.id || vehicle.wheel !== person) return
  // Nobody does that from another town.
  if (!isAlone(world, person) || metersApart(person.spot, PLACES['the yard']) > TOWN_METERS) return
  const { clock, diary } = world
  const { selectMoveType } = person.hands
  const { duty } = diary.words.findLast(({ who }) => who === name) ?? { duty: OFF_DUTY }
  await chooses(world, person, OFF_DUTY)
  const from = Date.now()
  selectMoveType(IN_PERSONAL_CONVEYANCE)
  await clock.passes(10 * SECOND)
  await drivesTo(world, person, place)
  await clock.passes(MINUTE)
  selectMoveType(NO_MOVE)
  diary.privately.push({ who: name, from, to: Date.now() })
  await clock.passes(10 * SECOND)
  if (duty !== OFF_DUTY) await chooses(world, person, duty === DRIVING ? ON_DUTY : duty)
}

/** Nobody else may live by this clock, and nothing moves. */
async function hasWrongClock(world: World, _: Person, minutes: string, way: string): Promise<void> {
  const { clock, diary, people, vehicles } = world
  if (people.length > 1 || vehicles.some(({ truck }) => truck.state.speedKmh > 0)) return
  const isAhead = (ms: number) => {
    clock.isSet(ms - world.aheadBy)
    world.aheadBy = ms
    diary.leaps.push(Date.now())
    for (const { device } of vehicles) if (device) device.setUp.clockAheadBy = -ms
  }
  isAhead(Number(minutes) * MINUTE * (way === 'fast' ? 1 : -1))
  await clock.passes(3 * MINUTE)
  isAhead(0)
}

export const MISHAP_DEEDS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  'hauls (.*) on (.*)': hauls,
  'his office gives him (.*) on (.*)': isGiven,
  '(\\d+) requests meet trouble: (.*)': ({ carrier }, _, times, kind) =>
    carrier.suffer({ kind: kind as Trouble['kind'], times: Number(times) }),
  'the job list comes slowly': ({ carrier }) =>
    carrier.suffer({ kind: 'slow', command: GET_JOBS, ms: 20 * SECOND, times: 100 }),
  'a stranger parks beside him(?: for (\\d+) minutes)?': (world, person, minutes) =>
    void strangerParks(world, person, minutes),
  async 'certifies yesterday'({ clock, diary }, person) {
    if (!isAwake(person) || person.runsByTurns) return
    const day = dayDelta(todayMidnight(), -1)
    const seen = (await person.app!.readDay(day)).filter(isDuty)
    let outcome = ''
    void person.app!.lockElog(day).then((told) => {
      outcome = told
    })
    await clock.passes(20 * SECOND)
    if (!isAwake(person)) return
    const rows = (await person.app!.readDay(day)).filter(isDuty)
    if (outcome === 'changed') hasCertified(diary, person, day, rows, seen)
  },
  /** In the evening: his rest fills the day until midnight. */
  async 'certifies today'({ clock, diary }, person) {
    const { certifyDay, phone } = await person.app!.hands()
    const day = todayMidnight()
    const filePath = `cache/tempfiles/${day}.png` as const
    await phone.files.write(filePath, 'Dale')
    void certifyDay(day, { filePath, sigJobContact: person.name })
    await clock.passes(20 * SECOND)
    hasCertified(diary, person, day, (await person.app!.readDay(day)).filter(isDuty))
  },
  /** He has started the engine: without it, the app takes his word back. */
  'taps driving'(world, person) {
    person.vehicle?.truck.startEngine()
    return chooses(world, person, DRIVING)
  },
  'taps (off duty|sleeper|on duty) by mistake': (world, person, name) =>
    tapsWrong(world, person, DUTIES[name]),
  'somebody moves his truck': isMovedByOthers,
  'drives privately to (.*)': drivesPrivately,
  'his clock is (\\d+) minutes (fast|slow)': hasWrongClock,
  'his device misreads the odometer'({ clock }, { vehicle }) {
    const setUp = vehicle?.device?.setUp
    if (!setUp) return
    setUp.slipsToKm = MISREAD_KM
    void clock.passes(20 * SECOND).then(() => {
      setUp.slipsToKm = undefined
    })
  },
  'his device falls silent for (\\d+) minutes': (world, person, minutes) =>
    void fallsSilent(world, person, minutes),
  /** Of what his device says, a part gets lost. */
  'the air is bad for (\\d+) minutes': ({ clock }, { vehicle }, minutes) => {
    const air = vehicle?.device?.air
    if (!air) return
    let packets = 0
    air.trouble = () => (++packets % 50 === 0 ? 'lost' : undefined)
    void clock.passes(Number(minutes) * MINUTE).then(() => {
      air.trouble = undefined
    })
  },
  /** A colleague may sign in on his phone meanwhile. */
  async 'signs in anew, as his key is rejected(?:, behind (.*))?'(world, person, colleague) {
    if (!isAwake(person) || !person.hasNetwork) return
    const { driver } = person
    for (const user of [...(colleague ? [world.carrier.driver(colleague)] : []), driver]) {
      await person.hands.keepRouteTimes()
      await person.app!.storeSettings({ USERID: '', USER_KEY: '' })
      dies(world, person)
      await looksAtPhone(world, person)
      await signsIn(world, Object.assign(person, { driver: user }))
    }
  },
}
