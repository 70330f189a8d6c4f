import { news } from '../news.ts'
import { once } from '../once.ts'
import type { Phone } from '../phone.ts'
import { report } from '../report.ts'
import type { BackgroundPosition, TrackerOptions } from '../senses/backgroundPosition.ts'
import type { Fix, FixFailure, Position } from '../senses/position.ts'
import type { Stop } from '../stop.ts'
import { done } from '../tried.ts'
import { metersBetween } from './metersBetween.ts'
import { pace } from './pace.ts'
import { type PositionQueue, posting } from './posting.ts'
import { queueInHand } from './queueInHand.ts'

/** `countedFrom`: where the phone was when the odometer stood there. */
type Remembered = {
  options: TrackerOptions
  enabled: boolean
  odometerMeters: number
  countedFrom?: Fix
}
export type TrackerStore = PositionQueue & {
  load(): Promise<Remembered | undefined>
  save(remembered: Remembered): Promise<void>
}
type Needs = Pick<Phone, 'http' | 'network' | 'device' | 'lifeCycle'> & {
  position: Position
  store: TrackerStore
}

/** In ms. What a killed app has counted since, the next run counts again, as the crow flies. */
const ODOMETER_KEPT_EVERY = 60_000

const DEFAULTS = {
  locationUpdateIntervalMs: 5000,
  distanceFilterMeters: 10,
  stationaryRadiusMeters: 50,
  stopTimeoutMinutes: 5,
  heartbeatSeconds: 300,
  params: {},
  extras: {},
} satisfies TrackerOptions

/** Metres a second. */
const ROLLING = 1
const isRolling = ({ speedMetersPerSecond = 0 }: Fix) => speedMetersPerSecond > ROLLING

/** The position service of a browser. It records and posts positions while the app's page is open. The next run posts what is left. */
export function positionTracker({
  position,
  store,
  http,
  network,
  device,
  lifeCycle,
}: Needs): BackgroundPosition {
  let options: TrackerOptions & typeof DEFAULTS = DEFAULTS
  let enabled = false
  let odometerMeters = 0
  let rememberedAt = 0
  let last: Fix | undefined
  /** Where the phone is; undefined while the service is off. */
  let here: Fix | undefined
  let countedFrom: Fix | undefined
  let isProviding = true
  let stopWatching: Stop = () => undefined

  const recorded = news<[Fix & { odometerMeters: number; moving: boolean }]>()
  const failed = news<[FixFailure]>()
  const providing = news<[boolean]>()
  const movement = pace(() => options)
  const positions = queueInHand(store)
  const { send, sendQueued, amendPosts, onPosted } = posting(positions, http, () => options)

  // If the phone can't store anything, recording goes on all the same.
  const remember = () => {
    rememberedAt = Date.now()
    return store.save({ options, enabled, odometerMeters, countedFrom }).catch(report)
  }

  /** Begins with the app's first call, and goes on as the last run did. */
  const ready = once(async () => {
    network.onChange(send)
    lifeCycle.onPause(positions.storeWaiting)
    const remembered = await store.load().catch(report)
    if (!remembered) return
    options = { ...DEFAULTS, ...remembered.options }
    ;({ odometerMeters, countedFrom } = remembered)
    if (remembered.enabled && options.stopOnTerminate === false) begin()
    send()
  })

  function apply(news: TrackerOptions, before: TrackerOptions): void {
    options = { ...DEFAULTS, ...before, ...news }
    if (enabled) movement.heedLimits()
  }

  async function configure(news: TrackerOptions, before: TrackerOptions): Promise<void> {
    apply(news, before)
    await remember()
  }

  function begin(): void {
    enabled = true
    stopWatching()
    stopWatching = position.watch(take, (why) => {
      if (why === 'not allowed') provide(false)
      failed.tell(why)
    })
  }

  function end(): void {
    enabled = false
    here = undefined
    stopWatching()
    movement.stop()
  }

  function provide(now: boolean): void {
    if (now !== isProviding) providing.tell(now)
    isProviding = now
  }

  function take(fix: Fix): void {
    provide(true)
    // The first position at which the truck stands tells when the driver has arrived: it counts at once.
    // The service may have started anew while he braked.
    const before = here ?? last
    const hasHalted = before && isRolling(before) && !isRolling(fix)
    here = fix
    movement.follow(fix)
    // If the phone's clock ran ahead and is set right, the next position seems older than the last: `abs` lets it count.
    const isSoon = last && Math.abs(fix.at - last.at) < options.locationUpdateIntervalMs
    const isNear = last && metersBetween(last, fix) < options.distanceFilterMeters
    if (hasHalted || (movement.isMoving() && !isSoon && !isNear)) record(fix)
  }

  function record(fix: Fix): void {
    if (countedFrom) odometerMeters += metersBetween(countedFrom, fix)
    last = countedFrom = fix
    queue(fix, options.extras)
    recorded.tell({ ...fix, odometerMeters, moving: movement.isMoving() })
  }

  async function queue({ lat, lon, at, headingDegrees = 0 }: Fix, extras: object): Promise<void> {
    const battery = await device.battery()
    const { level, charging } = battery === 'not readable' ? { level: -1, charging: false } : battery
    // The carrier's server tells the six values apart by their order.
    const location = [lat, lon, new Date(at).toISOString(), headingDegrees, level, charging]
    await positions.add({ ...extras, location })
    send()
    if (Math.abs(Date.now() - rememberedAt) >= ODOMETER_KEPT_EVERY) await remember()
  }

  /** Takes up to `samples` positions and returns the best one. A position that is exact enough ends the search. */
  async function search({ timeoutMs, oldestMs, accuracyMeters, samples }: Search) {
    const end = Date.now() + timeoutMs
    let best: Fix | undefined
    for (let sample = 0; sample < samples && Date.now() <= end; sample++) {
      const options = { timeoutMs: end - Date.now(), oldestMs: best ? 0 : oldestMs, highAccuracy: true }
      const found = await position.current(options)
      if (!found.ok) return best ? done(best) : found
      if (!best || found.value.accuracyMeters < best.accuracyMeters) best = found.value
      if (best.accuracyMeters <= accuracyMeters) break
    }
    return done(best!)
  }

  return {
    configure: (news) => ready().then(() => configure(news, options)),
    refresh: (news) => ready().then(() => apply(news, options)),
    configureAnew: (news) => ready().then(() => configure(news, {})),
    async state() {
      await ready()
      const { params, extras } = options
      return { enabled, moving: movement.isMoving(), odometerMeters, params, extras }
    },
    async start() {
      await ready()
      begin()
      await remember()
    },
    async stop() {
      await ready()
      end()
      await remember()
    },
    async changePace(moving) {
      await ready()
      if (enabled) movement.change(moving)
    },
    async setOdometer(meters) {
      await ready()
      odometerMeters = meters
      countedFrom = here
      await remember()
    },
    async current(options) {
      await ready()
      const found = await search(options)
      if (found.ok && options.keep) record(found.value)
      return found
    },
    amendPosts,
    countQueued: () => positions.count(),
    storeQueued: () => positions.storeWaiting().catch(report),
    sendQueued: () => ready().then(sendQueued),
    runTask: (task) => task(),
    onPosition: recorded.on,
    onFailure: failed.on,
    onProviderChange: providing.on,
    onHeartbeat: movement.onHeartbeat,
    onPosted,
  }
}

type Search = Parameters<BackgroundPosition['current']>[0]
