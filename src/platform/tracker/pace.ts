import { news } from '../news.ts'
import type { Fix } from '../senses/position.ts'
import { metersBetween } from './metersBetween.ts'

type Limits = { stationaryRadiusMeters: number; stopTimeoutMinutes: number; heartbeatSeconds: number }

/** What a carrier may have set: the platform takes more than 24 days for no time at all, and beats without pause. */
const [SHORTEST, LONGEST] = [1000, 2 ** 31 - 1]
const within = (ms: number) => (ms > SHORTEST ? Math.min(ms, LONGEST) : SHORTEST)

/** Tells a phone that is on its way from one that rests. A resting one has a heartbeat. */
export function pace(limits: () => Limits) {
  const changed = news<[moving: boolean, fix: Fix]>()
  const heartbeat = news<[]>()
  let moving = false
  /** From here the phone has not moved away since. */
  let anchor: Fix | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let timerMs: number | undefined

  /** In ms: until a moving phone counts as resting, or between the heartbeats of a resting one. */
  const wait = () => within(moving ? limits().stopTimeoutMinutes * 60_000 : limits().heartbeatSeconds * 1000)

  function change(now: boolean): void {
    const isNews = now !== moving
    moving = now
    clearTimeout(timer)
    timerMs = wait()
    timer = moving ? setTimeout(change, timerMs, false) : setInterval(heartbeat.tell, timerMs)
    if (isNews && anchor) changed.tell(moving, anchor)
  }

  return {
    onChange: changed.on,
    onHeartbeat: heartbeat.on,
    isMoving: () => moving,
    change,
    /** Only another length begins the wait anew: options come every few seconds while an engine talks. */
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
