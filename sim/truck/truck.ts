import { reactive } from 'vue'
import { signal } from '../../src/core/signal.ts'
import { SECOND } from '../../src/core/text/units.ts'
import type { Fix } from '../../src/platform/senses/position.ts'
import { PLACES } from '../carrier/places.ts'
import { staysAlong } from '../carrier/route/trips.ts'
import { ROAD_NAMES, type RoadName, road, roadThrough, type Spot } from './roads.ts'

/** What the truck's own computers know. The engine devices read it. */
export type TruckState = {
  vin: string
  ignition: boolean
  speedKmh: number
  rpm: number
  odometerKm: number
  engineHours: number
  /** Where the truck stands or drives. */
  road: RoadName
  spot: Spot
}

export type SavedTruck = Partial<
  Omit<TruckState, 'spot'> & { km: number; direction: 1 | -1; isDriving: boolean; haltKm: number }
>
export type Truck = ReturnType<typeof simulatedTruck>

const IDLE_RPM = 650
/** How many km/h faster or slower the truck gets in a second. */
const ACCELERATION = 2
const BRAKING = 6
/** How a driver brakes who sees the stop coming. */
const EASY_BRAKING = 3
const ROLLING_KMH = 4
const HARD_BRAKING = 20
/** In seconds. A page whose truck has missed more was asleep, and the truck doesn't make up for all of that. */
const MOST_MISSED = 600

/** From now on the truck lives second by second, and tells the phone on its dashboard where they are: `moved`. */
export function simulatedTruck(moved: (fix: Fix) => void, saved: SavedTruck = {}) {
  // `km` along the road, and in which `direction`: at the end of its road the truck turns round.
  // `haltKm` is the stop ahead at which it will halt.
  let { km = 0, direction = 1, isDriving = false, haltKm, ...known } = saved
  let way = road(known.road ?? ROAD_NAMES[0])
  let topSpeedKmh = Infinity
  let braking = BRAKING
  let aheadBy = 0
  let keepsUp = false
  let beatAt = Date.now()
  let heartbeat: ReturnType<typeof setInterval> | undefined
  const secondPassed = signal()

  const state: TruckState = reactive({
    vin: '1XKYDP9X1KJ253118',
    ignition: false,
    speedKmh: 0,
    rpm: 0,
    odometerKm: 412_618.4,
    engineHours: 9874.2,
    road: ROAD_NAMES[0],
    ...known,
    spot: way.at(km),
  })

  function moveOn(): void {
    if (isDriving || state.ignition || state.rpm > 0 || state.speedKmh > 0) drivesOn()
    secondPassed.emit()
  }

  function drivesOn(): void {
    const wanted = isDriving ? Math.min(trafficSpeed(km), topSpeedKmh, speedBeforeHalt()) : 0
    const change = Math.min(Math.max(wanted - state.speedKmh, -braking), ACCELERATION)
    state.speedKmh = Math.max(state.speedKmh + change, 0)
    state.rpm = state.ignition ? IDLE_RPM + state.speedKmh * 8 : 0
    if (state.ignition) state.engineHours += 1 / 3600

    const driven = state.speedKmh / 3600
    const isThere = haltKm !== undefined && driven >= (haltKm - km) * direction
    km = isThere ? haltKm! : Math.min(Math.max(km + driven * direction, 0), way.lengthKm)
    state.odometerKm += driven
    state.spot = way.at(km)
    if (isDriving && km === (direction === 1 ? way.lengthKm : 0)) arrive()
    if (isDriving && isThere) halt()
  }

  function speedBeforeHalt(): number {
    if (haltKm === undefined) return Infinity
    const left = Math.max((haltKm - km) * direction - state.speedKmh / 3600, 0)
    return Math.max(Math.sqrt(2 * EASY_BRAKING * 3600 * left), ROLLING_KMH)
  }

  function halt(): void {
    isDriving = false
    haltKm = undefined
    state.speedKmh = 0
  }

  function arrive(): void {
    halt()
    turn()
  }

  const heading = () => (state.spot.headingDegrees + (direction === 1 ? 0 : 180)) % 360

  function tellPhone(): void {
    const { lat, lon } = state.spot
    const at = Date.now()
    // A parked phone's position is never quite still.
    const drift = 0.00003 * Math.sin(at / (7 * SECOND))
    moved({
      at,
      lat: lat + drift,
      lon,
      accuracyMeters: 6,
      speedMetersPerSecond: state.speedKmh / 3.6,
      headingDegrees: heading(),
    })
  }

  function livesOn(): void {
    clearInterval(heartbeat)
    heartbeat = setInterval(beat, SECOND)
    tellPhone()
  }

  function beat(): void {
    const missed = keepsUp ? Math.floor((Date.now() - beatAt) / SECOND) - 1 : 0
    beatAt = Date.now()
    for (aheadBy = -Math.min(missed, MOST_MISSED) * SECOND; aheadBy < 0; aheadBy += SECOND) moveOn()
    aheadBy = 0
    moveOn()
    tellPhone()
  }

  function driveAt(speedKmh: number, halt?: number): void {
    state.ignition = isDriving = true
    topSpeedKmh = speedKmh
    braking = BRAKING
    haltKm = halt
  }

  /** Where on its road the truck comes to the carrier's next stop. After the last one it turns round. */
  function nextStop(): number {
    const stops = staysAlong(state.road).map(({ place }) =>
      way.kmOf(PLACES[place].JobLat, PLACES[place].JobLon),
    )
    const isAhead = (stop: number) => (stop - km) * direction > 0.05
    if (!stops.some(isAhead)) turn()
    const ahead = stops.filter(isAhead)
    return direction === 1 ? Math.min(...ahead, way.lengthKm) : Math.max(...ahead, 0)
  }

  function turn(): void {
    direction = direction === 1 ? -1 : 1
  }

  livesOn()

  return {
    state: state as Readonly<TruckState>,
    secondPassed,
    heading,
    now: () => Date.now() + aheadBy,
    /** Starts the truck's timer again, after it was cleared with those of a killed app. */
    livesOn,
    /** For a page whose clock runs fast: the truck's timer rings too seldom there, and the truck makes up for it. */
    keepsUpWithClock(): void {
      keepsUp = true
    },
    /** Lives through the coming time at once, without telling the phone. The caller then sets the clock on by as much. */
    runsAhead(ms: number): void {
      for (aheadBy = SECOND; aheadBy <= ms; aheadBy += SECOND) moveOn()
      aheadBy = 0
    },
    saved(): SavedTruck {
      const { spot: _, ...rest } = state
      return { ...rest, km, direction, isDriving, haltKm }
    },
    startEngine(): void {
      state.ignition = true
    },
    drive: () => driveAt(Infinity),
    driveAt: (speedKmh: number) => driveAt(speedKmh),
    /** The truck goes back the way it came. */
    turn,
    /** Drives on, and halts at the door of the carrier's next stop. */
    driveToNextStop: () => driveAt(Infinity, nextStop()),
    /** Fast enough for driving to go on, too slow for the phone alone to begin it. */
    crawl: () => driveAt(15),
    brakeHard(): void {
      isDriving = false
      braking = HARD_BRAKING
    },
    brake(): void {
      isDriving = false
    },
    stopEngine(): void {
      isDriving = false
      state.ignition = false
    },
    /** Puts the truck at the start of another road. */
    take(name: RoadName): void {
      way = road(name)
      km = state.speedKmh = 0
      direction = 1
      isDriving = false
      haltKm = undefined
      state.road = name
      state.spot = way.at(0)
    },
    /** Puts the truck anywhere. */
    standAt(lat: number, lon: number): void {
      halt()
      way = roadThrough([
        [state.spot.town, lat, lon],
        [state.spot.town, lat + 0.1, lon],
      ])
      km = 0
      state.spot = way.at(0)
    },
    /** Sets off across country, straight to this place, and halts there. */
    driveTo(lat: number, lon: number): void {
      const { town, ...from } = state.spot
      way = roadThrough([
        [town, from.lat, from.lon],
        [town, lat, lon],
      ])
      km = 0
      direction = 1
      driveAt(Infinity, way.lengthKm)
    },
  }
}

/** How fast the traffic lets the truck go. Now and then there is a slower truck ahead, or roadworks. */
const trafficSpeed = (km: number) => (km % 40 < 2 ? 70 : 102 + 4 * Math.sin(km))
