import { news } from '../news.ts'
import type { Fix } from '../senses/position.ts'
import { metersBetween } from './metersBetween.ts'

type Limits = { stationaryRadiusMeters: number; stopTimeoutMinutes: number; heartbeatSeconds: number }

/** Tells a phone that is on its way from one that rests. A resting one has a heartbeat. */
export function pace(limits: () => Limits) {
  const changed = news<[moving: boolean, fix: Fix]>()
  const heartbeat = news<[]>()
  let moving = false
  /** From here the phone has not moved away since. */
  let anchor: Fix | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function change(now: boolean): void {
    const { stopTimeoutMinutes, heartbeatSeconds } = limits()
    clearTimeout(timer)
    timer = now
      ? setTimeout(change, stopTimeoutMinutes * 60_000, false)
      : setInterval(heartbeat.tell, heartbeatSeconds * 1000)
    if (now === moving) return
    moving = now
    if (anchor) changed.tell(moving, anchor)
  }

  return {
    onChange: changed.on,
    onHeartbeat: heartbeat.on,
    isMoving: () => moving,
    change,
    follow(fix: Fix): void {
      if (anchor && metersBetween(anchor, fix) <= limits().stationaryRadiusMeters) return
      anchor = fix
      change(true)
    },
    stop(): void {
      clearTimeout(timer)
      moving = false
      anchor = undefined
    },
  }
}
