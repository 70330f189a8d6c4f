import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'
import type { Fix, FixFailure } from './position.ts'

/** What isn't named keeps its value; `extras` are replaced whole. */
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
  /** Where each recorded position is posted. */
  url: string
  headers: Record<string, string>
  postTimeoutMs: number
  /** Travel with each post, as they are when it is made. */
  params: Record<string, string | number>
  /** Are attached to each position when it is recorded. */
  extras: Record<string, string | number>
}>

export type TrackerState = {
  enabled: boolean
  moving: boolean
  odometerMeters: number
  params: Record<string, string | number>
  extras: Record<string, string | number>
}

/** With the `body` of the post that it answers. */
export type PostReply = { status: number; text: string; body: Record<string, unknown> }

/** A recorded position with its extras, as it waits in the queue. */
export type QueuedPosition = Record<string, unknown>

/** Records and posts also when the app sleeps or has ended: one position a post, oldest first, from its own queue. */
export type BackgroundPosition = {
  configure(options: TrackerOptions): Promise<void>
  /** The same for what changes every few seconds: it outlives the app only from the next recorded position on. */
  refresh(options: TrackerOptions): Promise<void>
  /** Forgets every earlier option. */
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
  /** While the app runs, each position passes through this on its way from the queue to the server. */
  amendPosts(amend: (position: QueuedPosition) => QueuedPosition): void
  countQueued(): Promise<number>
  /** Before the app ends: then the latest positions outlive it, too. */
  storeQueued(): Promise<void>
  sendQueued(): Promise<Tried<number, 'no answer'>>
  /** The app stays awake while the task runs. */
  runTask(task: () => Promise<void>): Promise<void>
  onPosition(listener: (fix: Fix & { odometerMeters: number; moving: boolean }) => void): Stop
  onFailure(listener: (why: FixFailure) => void): Stop
  onMotionChange(listener: (moving: boolean, fix: Fix) => void): Stop
  onProviderChange(listener: (enabled: boolean) => void): Stop
  onHeartbeat(listener: () => void): Stop
  onPosted(listener: (reply: PostReply) => void): Stop
}
