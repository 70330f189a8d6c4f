import { reactive } from 'vue'
import { SECOND } from '../../src/core/text/units.ts'

type Timer = { dueAt: number; everyMs?: number; run: () => void; handle?: number }

/**
 * The browser keeps here how far the page's clock is ahead: if it went back at a reload, the log would lie in the
 * future.
 */
const AHEAD = 'simulated clock is ahead by'

const MOST_LATE = 5 * SECOND
const LONGEST_WAIT = 10 * SECOND

/**
 * Takes the clock of the whole page over, so that a day of driving can pass in minutes: every `Date` and every timer of
 * the app follows it.
 */
export function pageClock() {
  const [RealDate, start, stop] = [Date, window.setTimeout.bind(window), window.clearTimeout.bind(window)]
  const timers = new Map<number, Timer>()
  let lastId = 1_000_000
  const clock = reactive({ speed: 1 })
  let [shownAt, realAt] = [RealDate.now() + Number(localStorage.getItem(AHEAD)), RealDate.now()]

  const now = () => Math.floor(shownAt + Math.max(RealDate.now() - realAt, 0) * clock.speed)

  function arm(id: number, timer: Timer): void {
    stop(timer.handle)
    timer.handle = start(() => ring(id, timer), (timer.dueAt - now()) / clock.speed)
  }

  /** If the clock runs fast and the app falls behind, the clock waits. Else the app would miss what the truck does. */
  function waitForApp(late: number): void {
    if (clock.speed === 1 || late < MOST_LATE) return
    shownAt = now()
    realAt = RealDate.now() + Math.min(late / clock.speed, LONGEST_WAIT)
  }

  function ring(id: number, timer: Timer): void {
    const late = now() - timer.dueAt
    // The clock has waited for the app since this timer was set: it isn't due yet.
    if (late < 0) {
      arm(id, timer)
      return
    }
    waitForApp(late)
    if (timer.everyMs === undefined) timers.delete(id)
    else {
      timer.dueAt = Math.max(timer.dueAt + timer.everyMs, now())
      arm(id, timer)
    }
    timer.run()
  }

  function begin(run: TimerHandler, ms = 0, repeats: boolean, values: unknown[]): number {
    const id = ++lastId
    const everyMs = repeats ? Math.max(ms, 4) : undefined
    const timer = {
      dueAt: now() + ms,
      everyMs,
      run: () => (run as (...values: unknown[]) => void)(...values),
    }
    timers.set(id, timer)
    arm(id, timer)
    return id
  }

  function end(id?: number): void {
    if (id !== undefined) stop(timers.get(id)?.handle ?? id)
    timers.delete(id!)
  }

  Object.assign(window, {
    Date: new Proxy(RealDate, {
      construct: (target, values) => Reflect.construct(target, values.length > 0 ? values : [now()]),
      get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
    }),
    setTimeout: (run: TimerHandler, ms?: number, ...values: unknown[]) => begin(run, ms, false, values),
    setInterval: (run: TimerHandler, ms?: number, ...values: unknown[]) => begin(run, ms, true, values),
    clearTimeout: end,
    clearInterval: end,
  })
  window.addEventListener('pagehide', () => localStorage.setItem(AHEAD, String(now() - RealDate.now())))

  return {
    clock: clock as Readonly<typeof clock>,
    runAt(speed: number): void {
      ;[shownAt, realAt] = [now(), RealDate.now()]
      clock.speed = speed
      for (const [id, timer] of timers) arm(id, timer)
    },
  }
}
