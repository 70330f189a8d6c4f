import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'
import type { Fix, FixFailure } from './position.ts'

/** An option that isn't named keeps its value. `extras` are replaced as a whole. */
export type TrackerOptions = Partial<{
  desiredAccuracy: 'highest' | 'medium' | 'low'
  distanceFilterMeters: number
  stationaryRadiusMeters: number
  locationUpdateIntervalMs: number
  fastestLocationUpdateIntervalMs: number
  stopTimeoutMinutes: number
  stopDetectionDelayMinutes: number
  disableElasticity: boolean
  heartbeatSeconds: number
  stopOnTerminate: boolean
  startOnBoot: boolean
  newestFirst: boolean
  notification: { title: string; text: string }
  url: string
  headers: Record<string, string>
  postTimeoutMs: number
  /** Sent with each position, with the values that they have when it is posted. */
  params: Record<string, string | number>
  /** Sent with each position, with the values that they had when it was recorded. */
  extras: Record<string, string | number>
}>

export type TrackerState = {
  enabled: boolean
  moving: boolean
  odometerMeters: number
  params: Record<string, string | number>
  extras: Record<string, string | number>
}

export type PostReply = { status: number; text: string; body: Record<string, unknown> }

export type QueuedPosition = Record<string, unknown>

/**
 * Records positions and posts them to the carrier by itself, on some phones even while the app sleeps or has ended. Each post holds one
 * position; those that couldn't be posted wait in a queue.
 */
export type BackgroundPosition = {
  configure(options: TrackerOptions): Promise<void>
  /** Like `configure`, for options that change every few seconds: these are stored for the next run only with a later position. */
  refresh(options: TrackerOptions): Promise<void>
  /** Like `configure`, but all other options go back to their defaults. */
  configureAnew(options: TrackerOptions): Promise<void>
  state(): Promise<TrackerState>
  start(): Promise<void>
  stop(): Promise<void>
  changePace(moving: boolean): Promise<void>
  setOdometer(meters: number): Promise<void>
  current(options: {
    timeoutMs: number
    oldestMs: number
    accuracyMeters: number
    samples: number
    keep: boolean
  }): Promise<Tried<Fix, FixFailure>>
  /** While the app runs, `amend` may change each position just before it is posted. */
  amendPosts(amend: (position: QueuedPosition) => QueuedPosition): void
  countQueued(): Promise<number>
  /** Call before the app ends, so that the latest positions aren't lost. */
  storeQueued(): Promise<void>
  sendQueued(): Promise<Tried<number, 'no answer'>>
  /** Keeps the app awake while the task runs. */
  runTask(task: () => Promise<void>): Promise<void>
  onPosition(listener: (fix: Fix & { odometerMeters: number; moving: boolean }) => void): Stop
  onFailure(listener: (why: FixFailure) => void): Stop
  onProviderChange(listener: (enabled: boolean) => void): Stop
  onHeartbeat(listener: () => void): Stop
  onPosted(listener: (reply: PostReply) => void): Stop
}
