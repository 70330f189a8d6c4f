import { LONGEST_TIMER } from '../longestTimer.ts'
import { news } from '../news.ts'
import type { Fix } from '../senses/position.ts'
import { metersBetween } from './metersBetween.ts'

type Limits = { stationaryRadiusMeters: number; stopTimeoutMinutes: number; heartbeatSeconds: number }

/** In ms. A carrier's settings may bring any time. */
const SHORTEST = 1000
const within = (ms: number) => (ms > SHORTEST ? Math.min(ms, LONGEST_TIMER) : SHORTEST)

/** Follows whether the phone moves or rests. While it rests, `onHeartbeat` is called in regular intervals. */
export function pace(limits: () => Limits) {
  const heartbeat = news<[]>()
  let moving = false
  /** The phone has stayed near this position since. The first one beyond the radius means that it moves, and replaces it. */
  let anchor: Fix | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let timerMs: number | undefined

  /** In ms. How long a phone must stay in place to count as resting or, while it rests, the time between two heartbeats. */
  const wait = () => within(moving ? limits().stopTimeoutMinutes * 60_000 : limits().heartbeatSeconds * 1000)

  function change(now: boolean): void {
    moving = now
    clearTimeout(timer)
    timerMs = wait()
    timer = moving ? setTimeout(change, timerMs, false) : setInterval(heartbeat.tell, timerMs)
  }

  return {
    onHeartbeat: heartbeat.on,
    isMoving: () => moving,
    change,
    /**
     * Call after new options. The present wait begins anew only if its length has changed: options come every few seconds while the engine
     * is heard.
     */
    heedLimits(): void {
      if (wait() !== timerMs) change(moving)
    },
    follow(fix: Fix): void {
      if (anchor && metersBetween(anchor, fix) <= limits().stationaryRadiusMeters) return
      anchor = fix
      change(true)
    },
    stop(): void {
      clearTimeout(timer)
      moving = false
      anchor = timerMs = undefined
    },
  }
}
