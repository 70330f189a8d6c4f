// How drivers and trucks get from place to place.
import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { metersApart, type Spot } from '../rounds/roads.ts'
import type { TruckState } from '../truck/truck.ts'
import { FERRY } from './diary.ts'
import { CARRIED, PLACES, placeInYard } from './places.ts'
import { type Person, parks, type Vehicle, type World } from './world.ts'

/** Metres that he walks to a truck. */
const NEAR = 400
const AT_DOOR = 20
/** From his truck to his car. */
const WALK = 20 * SECOND

export const vehicleOf = ({ vehicles }: World, { name }: Person, text: string): Vehicle =>
  vehicles.find((vehicle) => vehicle.name === (text === 'his car' ? `${name}'s car` : text))!

/** He waits for this until it is so, but no longer than a shift. */
export async function waitsFor({ clock }: World, isSo: () => boolean): Promise<void> {
  for (let left = 14 * 60; left > 0 && !isSo(); left--) await clock.passes(MINUTE)
}

/** To a place, or back to his truck. */
export async function takesTaxi(world: World, person: Person, place: string): Promise<void> {
  const name = `${person.name}'s taxi`
  const taxi = vehicleOf(world, person, name) ?? parks(world, name, { vin: '', odometerKm: 90_000 })
  getsOut(person)
  taxi.truck.standAt(person.spot.lat, person.spot.lon)
  person.vehicle = taxi
  taxi.wheel = person
  await drivesTo(world, person, place)
  // He pays.
  await world.clock.passes(MINUTE)
  getsOut(person)
}

/** His colleague may have to bring the truck back. */
export async function findsFree(world: World, person: Person, name: string): Promise<Vehicle> {
  const vehicle = vehicleOf(world, person, name)
  const isTaken = () => person.vehicle !== vehicle && world.people.some((other) => other.vehicle === vehicle)
  await waitsFor(world, () => !isTaken())
  return vehicle
}

const isNear = ({ truck: { state } }: Vehicle, { spot }: Person) => metersApart(state.spot, spot) < NEAR

export async function getsInto(world: World, person: Person, name: string): Promise<void> {
  const vehicle = await findsFree(world, person, name)
  if (!isNear(vehicle, person)) return
  getsOut(person)
  if (!vehicle.id) await world.clock.passes(WALK)
  boards(world, person, vehicle)
  vehicle.wheel = person
  vehicle.truck.startEngine()
}

function boards({ diary }: World, person: Person, vehicle: Vehicle): void {
  person.vehicle = vehicle
  diary.boardings.push({ who: person.name, vehicle: vehicle.name, at: Date.now() })
}

/** Who is alone stops the engine. */
export function getsOut(person: Person): void {
  const { vehicle } = person
  if (vehicle?.wheel === person) {
    vehicle.truck.stopEngine()
    vehicle.wheel = undefined
  }
  person.vehicle = undefined
}

/** Two drive this truck by turns. */
export async function getsInBeside(world: World, person: Person, name: string): Promise<void> {
  const colleague = world.people.find((other) => other.name === name)
  const isThere = () => {
    const truck = colleague?.vehicle
    return (
      truck?.id !== undefined && truck.id > 0 && truck.truck.state.speedKmh === 0 && isNear(truck, person)
    )
  }
  if (!colleague) return
  await waitsFor(world, isThere)
  if (isThere()) boards(world, person, colleague.vehicle!)
}

export function leavesWheel(person: Person): void {
  if (person.vehicle?.wheel === person) person.vehicle.wheel = undefined
}

export async function takesWheel(world: World, person: Person): Promise<void> {
  const { vehicle } = person
  if (!vehicle) return
  await waitsFor(world, () => !vehicle.wheel)
  vehicle.wheel ??= person
}

/** His colleague drives. */
export async function ridesAlong(world: World, { vehicle }: Person, place: string): Promise<void> {
  const isThere = ({ speedKmh, spot }: TruckState) =>
    speedKmh === 0 && metersApart(spot, PLACES[place]) < NEAR
  if (vehicle) await waitsFor(world, () => isThere(vehicle.truck.state))
}

/** By night, men without a phone of the carrier's drive a truck that nobody sleeps in, and bring it back. */
export function othersDrive(world: World, person: Person, name: string, miles: string): void {
  const vehicle = vehicleOf(world, person, name)
  const { state } = vehicle.truck
  if (
    world.people.some((one) => one.vehicle === vehicle) ||
    metersApart(state.spot, PLACES['the yard']) > NEAR
  )
    return
  const begin = state.odometerKm / KM_CONV
  const end = begin + Number(miles)
  Object.assign(state, { odometerKm: end * KM_CONV })
  const [from, to] = [Date.now() - MINUTE, Date.now() - SECOND]
  const { spot } = state
  const way = [
    { at: from, miles: begin, spot },
    { at: to, miles: end, spot },
  ]
  const drive = { who: 'others', riders: [], vehicle: name, from, to, way }
  world.diary.drives.push({ ...drive, miles: [begin, end], spot })
}

/** In the yard each vehicle has a place of its own. */
const spotFor = ({ vehicles }: World, vehicle: Vehicle, place: string): Spot =>
  place === 'the yard'
    ? placeInYard(vehicles.indexOf(vehicle))
    : (PLACES[place] ?? vehicles.find(({ name }) => name === place)!.truck.state.spot)

/** With `how`, there is traffic: he stands for a while every few minutes. 'from light to light': at first so often that he is never fast for half a minute. */
export async function drivesTo(world: World, person: Person, place: string, how?: string): Promise<void> {
  const { vehicle } = person
  if (vehicle?.wheel !== person) return
  const { clock } = world
  const { truck } = vehicle
  const spot = spotFor(world, vehicle, place)
  if (metersApart(truck.state.spot, spot) < AT_DOOR) return
  const { lat, lon } = spot
  truck.driveTo(lat, lon)
  const beganAt = Date.now()
  for (let jams = 1; ; ) {
    await clock.passes(2 * SECOND)
    if (truck.state.speedKmh === 0) return
    const hasLight = how === 'from light to light' && jams < 12
    if (!how || jams > 12 || Date.now() - beganAt < (hasLight ? jams * 42 * SECOND : jams * 3 * MINUTE))
      continue
    truck.brake()
    await clock.passes(hasLight ? 20 * SECOND : ((jams * 40) % 150) * SECOND)
    jams++
    truck.driveTo(lat, lon)
    await clock.passes(2 * SECOND)
  }
}

/** A ferry or a tow truck carries his truck there, and him in it. No wheel turns. */
export async function isCarriedTo(
  { clock, diary }: World,
  { vehicle, name }: Person,
  place: string,
): Promise<void> {
  if (!vehicle || metersApart(vehicle.truck.state.spot, PLACES[place]) < AT_DOOR) return
  const begin = Date.now()
  const { truck } = vehicle
  truck.stopEngine()
  const from = truck.state.spot
  const seconds = metersApart(from, PLACES[place]) / CARRIED
  vehicle.isCarried = true
  for (let passed = 0; passed < seconds; passed += 5) {
    const share = passed / seconds
    truck.standAt(
      from.lat + (PLACES[place].lat - from.lat) * share,
      from.lon + (PLACES[place].lon - from.lon) * share,
    )
    await clock.passes(5 * SECOND)
  }
  truck.standAt(PLACES[place].lat, PLACES[place].lon)
  vehicle.isCarried = false
  const way = [
    { at: begin, miles: 0, spot: from },
    { at: Date.now(), miles: 0, spot: PLACES[place] },
  ]
  const trip = { from: begin, to: Date.now(), spot: PLACES[place], way }
  diary.drives.push({ who: 'the ferryman', riders: [name], vehicle: FERRY, miles: [0, 0], ...trip })
}
