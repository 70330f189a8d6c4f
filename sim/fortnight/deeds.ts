// What a fortnight is told with, for each driver: "6:50; drives his car to the yard; gets into Truck 118; on duty; drives to the mill; …".
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import type { FilePath } from '../../src/platform/storage/files.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { fuel, inspection } from '../media/papers.ts'
import { metersApart } from '../rounds/roads.ts'
import { truthfully } from '../weeks/phoneInCab.ts'
import { DUTY_NAMES } from '../weeks/week.ts'
import { ROADS as WAYS_TO_TRUCK } from '../yard/trucker.ts'
import { inPhone, wakes } from './clock.ts'
import { didAt } from './diary.ts'
import { LISTED, PLACES } from './places.ts'
import { isAwake, milesOf, note, opensApp, type Person, signsIn, type Vehicle, type World } from './world.ts'

const PLACE = `(${Object.keys(PLACES).join('|')})`

const DUTIES: Record<string, Duty> = { 'off duty': OFF_DUTY, sleeper: SLEEPER, 'on duty': ON_DUTY }

/** Metres. */
const NEAR_METERS = 200

type Deed = (world: World, person: Person, ...told: string[]) => unknown

const DEEDS: Record<string, Deed> = {
  '(\\d+) minutes?': ({ clock }, _, minutes) => clock.passes(Number(minutes) * MINUTE),
  /** Today, or so many days after the day on which he last did something. */
  '(\\d+):(\\d\\d)( next day)?': ({ clock }, _, hour, minute, next) =>
    clock.until(dayDelta(todayMidnight(), next ? 1 : 0) + Number(hour) * HOUR + Number(minute) * MINUTE),
  '(off duty|sleeper|on duty)'(world, person, name) {
    says(world, person, DUTIES[name])
    void person.app?.setCurrentDuty(DUTIES[name])
  },
  async 'gets into (.*)'(world, person, name) {
    const vehicle = await findsFree(world, person, name)
    if (metersApart(vehicle.truck.state.spot, person.spot) > NEAR_METERS) return
    person.vehicle = vehicle
    vehicle.truck.startEngine()
  },
  'stops the engine': (_, { vehicle }) => vehicle?.truck.stopEngine(),
  'gets out'(_, person) {
    person.vehicle?.truck.stopEngine()
    person.vehicle = undefined
  },
  async 'takes (.*) by (.*)'(world, person, name, way) {
    if (!isAwake(person)) return
    const vehicle = await findsFree(world, person, name)
    const { id: ID, name: AN, truck } = vehicle
    const { VIN, LP } = world.carrier.holdings.assets.find((asset) => asset.ID === ID)!
    const yard = { time: world.clock, carrier: world.carrier } as never
    if (way === 'an inspection') {
      const made = { who: person.name, paper: inspection(1, 2, false), at: Date.now(), spot: person.spot }
      const miles = milesOf(vehicle)
      world.diary.papers.push({ ...made, vehicle: name, miles, photos: 0, isSigned: false })
    }
    await WAYS_TO_TRUCK[way](yard, person as never, { ID, AN, VIN, LP, truck } as never)
  },
  [`drives to ${PLACE}(, in traffic)?`]: drivesTo,
  'the phone sleeps': (world, person) => fallsAsleep(world, person),
  'looks at the phone': (world, person) => wakesUp(world, person),
  'the app dies'(world, person) {
    if (!isAwake(person)) return
    person.app!.life.ends()
    falls(world, person)
  },
  'is sent to (.*)'({ carrier }, { driver }, names) {
    const stops = names.split(', ').map((name, nth) => {
      const place = LISTED.find(({ JobName }) => JobName === name)!
      return { place, due: `${8 + nth}:00`.padStart(5, '0') }
    })
    carrier.plans(driver, todayMidnight(), stops)
  },
  async 'signs out'(world, person) {
    if (!isAwake(person)) return
    void person.hands.logOut()
    const { lifeCycle } = person.app!.phone
    for (let left = 10; left > 0 && !lifeCycle.exited; left--) await world.clock.passes(15 * SECOND)
    if (!lifeCycle.exited) throw new Error(`${person.name} can't sign out`)
    person.app = undefined
  },
  async 'signs in'(world, person) {
    if (person.app) return
    await opensApp(world, person)
    hearsQuestions(world, person)
    await signsIn(world, person)
  },
  'has (no|a) network'(_, person, which) {
    person.hasNetwork = which === 'a'
    person.app?.phone.network.switchTo(person.hasNetwork ? '4g' : 'none')
  },
  'buys fuel(, photographs the receipt)?(, signs)?': buysFuel,
}

const vehicleOf = ({ vehicles }: World, { name }: Person, text: string): Vehicle =>
  vehicles.find((vehicle) => vehicle.name === (text === 'his car' ? `${name}'s car` : text))!

/** He waits until his colleague has brought the truck back. */
async function findsFree(world: World, person: Person, name: string): Promise<Vehicle> {
  const vehicle = vehicleOf(world, person, name)
  while (world.people.some((other) => other !== person && other.vehicle === vehicle))
    await world.clock.passes(MINUTE)
  return vehicle
}

/** In traffic, he stands for a while every few minutes. */
async function drivesTo(
  world: World,
  { vehicle }: Person,
  place: string,
  isInTraffic?: string,
): Promise<void> {
  if (!vehicle) return
  const { lat, lon } = PLACES[place]
  const { truck } = vehicle
  if (metersApart(truck.state.spot, PLACES[place]) < NEAR_METERS) return
  truck.driveTo(lat, lon)
  const beganAt = Date.now()
  for (let jams = 1; ; ) {
    await world.clock.passes(2 * SECOND)
    if (truck.state.speedKmh === 0) return
    if (!isInTraffic || Date.now() - beganAt < jams * 3 * MINUTE) continue
    truck.brake()
    await world.clock.passes(((jams++ * 40) % 150) * SECOND)
    truck.driveTo(lat, lon)
    await world.clock.passes(2 * SECOND)
  }
}

async function buysFuel(
  { clock, diary }: World,
  person: Person,
  photo?: string,
  signs?: string,
): Promise<void> {
  if (!isAwake(person) || !person.vehicle) return
  const { app, hands, spot, name: who, vehicle } = person
  await app!.pushPage('assets')
  const { page, form, touched, takePicture, sign, exit } = hands.openFuelStop()
  diary.papers.push({
    ...{ who, paper: fuel, at: page.time, spot, vehicle: vehicle.name },
    miles: milesOf(vehicle),
    photos: photo ? 1 : 0,
    isSigned: Boolean(signs),
  })
  Object.assign(form, { gallons: 90, fuelCost: 300 })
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

export function fallsAsleep(world: World, person: Person): void {
  if (!isAwake(person)) return
  person.app!.phone.lifeCycle.pause()
  person.isAsleep = true
  falls(world, person)
}

const falls = ({ diary }: World, { name: who }: Person) =>
  diary.silences.push({ who, from: Date.now(), to: Infinity })

export async function wakesUp(world: World, person: Person): Promise<void> {
  if (!person.app || isAwake(person)) return
  world.diary.silences.findLast(({ who }) => who === person.name)!.to = Date.now()
  if (person.app.life.isDead()) {
    await opensApp(world, person)
    return hearsQuestions(world, person)
  }
  wakes(person)
  inPhone(person, () => person.app!.phone.lifeCycle.resume())
  await world.clock.passes(10 * SECOND)
}

function says(world: World, person: Person, duty: Duty): void {
  note(world, person, `says ${DUTY_NAMES[duty]}`)
  world.diary.words.push({ who: person.name, at: Date.now(), duty })
}

/** He answers what he is asked, and what he says is true. */
export function hearsQuestions(world: World, person: Person): void {
  const app = person.app!
  const looks = setInterval(() => {
    if (app.life.isDead()) return clearInterval(looks)
    const { prompt, modalButton, phone } = app
    const { shown } = prompt
    const asked = { who: person.name, at: Date.now() }
    if (shown) {
      const did = didAt(world.diary, person.name, lastSilence(world, person))
      const button = truthfully(shown.buttons, did)
      const answer = shown.buttons[button - 1]
      note(world, person, `is asked: ${shown.modalTitle} ${shown.modalMsg} He says ${answer}`)
      world.diary.questions.push({ ...asked, title: shown.modalTitle, text: shown.modalMsg, answer })
      modalButton(button)
    }
    for (const { title, message, choices } of phone.dialogs.open.toReversed()) {
      note(world, person, `is told: ${title} ${message} ${choices}`)
      world.diary.questions.push({ ...asked, title, text: message, answer: choices[0] })
      phone.dialogs.answer(choices[0] ?? 'dismisses')
    }
  }, 5 * SECOND)
}

const lastSilence = ({ diary }: World, { name }: Person) =>
  diary.silences.findLast(({ who }) => who === name) ?? { from: Date.now() - MINUTE, to: Date.now() }

/** In the end each phone is in its driver's hand, with a network, and has time to send what waits. */
export const comesToRest = (world: World, person: Person): Promise<void> =>
  inPhone(person, async () => {
    for (const step of ['looks at the phone', 'signs in', 'has a network', '12 minutes'])
      await does(world, person, step)
  })

async function does(world: World, person: Person, step: string): Promise<void> {
  const [form, deed] = Object.entries(DEEDS).find(([form]) => new RegExp(`^${form}$`).test(step)) ?? []
  if (!form || !deed) throw new Error(`Nobody knows how: ${step}`)
  if (!/^\d/.test(step)) note(world, person, `- ${step}`)
  await deed(world, person, ...new RegExp(`^${form}$`).exec(step)!.slice(1))
}

/** One driver's fortnight. */
export const lives = (world: World, person: Person, steps: string[]): Promise<void> =>
  inPhone(person, async () => {
    await opensApp(world, person)
    hearsQuestions(world, person)
    await signsIn(world, person)
    for (const step of steps) await does(world, person, step)
  })
