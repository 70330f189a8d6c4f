// Several people live at the same time, each by a function of his own that waits for his next moment. Each phone sleeps and wakes by itself.
import { AsyncLocalStorage } from 'node:async_hooks'
import { vi } from 'vitest'
import { HOUR } from '../../src/core/text/units.ts'
import { type SteppedTime, steppedTime } from '../time.ts'

/** What runs in a phone: while it sleeps, its timers wait. */
export type Sleeper = { isAsleep: boolean; held: Map<unknown, () => void> }

const running = new AsyncLocalStorage<Sleeper>()

/** Runs `work` as the phone's: all timers that come of it are the phone's, too. */
export const inPhone = <Result>(phone: Sleeper, work: () => Result): Result => running.run(phone, work)

/** The same for each function of one of its parts, as the world reaches it. */
export const partOf = <Part extends object>(phone: Sleeper, part: Part): Part =>
  new Proxy(part, {
    get(target, name) {
      const value = Reflect.get(target, name)
      return typeof value === 'function'
        ? (...given: unknown[]) => inPhone(phone, () => value.apply(target, given))
        : value
    },
  })

export function wakes(phone: Sleeper): void {
  phone.isAsleep = false
  const due = [...phone.held]
  phone.held.clear()
  for (const [, run] of due) run()
}

type Timer = typeof setTimeout | typeof setInterval

function phonesHaveTimers(): void {
  const { setTimeout: later, setInterval: each, clearTimeout: clear } = globalThis
  const held =
    (start: Timer) =>
    (run: (...given: unknown[]) => void, ms?: number, ...given: unknown[]) => {
      const phone = running.getStore()
      if (!phone) return start(run, ms, ...given)
      const due = () => inPhone(phone, () => run(...given))
      const timer: unknown = start(() => (phone.isAsleep ? void phone.held.set(timer, due) : due()), ms)
      return timer
    }
  const cancel = (timer: Parameters<typeof clear>[0]) => {
    running.getStore()?.held.delete(timer)
    clear(timer)
  }
  Object.assign(globalThis, { setTimeout: held(later), setInterval: held(each) })
  Object.assign(globalThis, { clearTimeout: cancel, clearInterval: cancel })
}

const LONGEST = 30 * 24 * HOUR

export type Clock = ReturnType<typeof worldClock>

/** `isQuiet`: nothing moves, and no phone is awake. Then the time until somebody's next moment passes at once. */
export function worldClock(start: string, isQuiet: () => boolean) {
  // A world before this one has left its timers.
  vi.useRealTimers()
  const time: SteppedTime = steppedTime(start)
  phonesHaveTimers()
  let moments: { at: number; comes(): void }[] = []
  const end = Date.now() + LONGEST
  let isBusy: Promise<unknown> = Promise.resolve()

  return {
    until: (at: number) => new Promise<void>((comes) => moments.push({ at, comes })),
    passes: (ms: number) => new Promise<void>((comes) => moments.push({ at: Date.now() + ms, comes })),
    /** The world stands still for this: an app that loads its files doesn't wait for stepped time. One at a time. */
    standsStill<Result>(work: () => Promise<Result>): Promise<Result> {
      const done = isBusy.then(work)
      isBusy = done.catch(() => undefined)
      return done
    },
    /** Time goes on until all of these lives are told. */
    async goesOn(lives: Promise<unknown>[]): Promise<void> {
      let isOver = false
      const all = Promise.all(lives).finally(() => {
        isOver = true
      })
      all.catch(() => undefined)
      for (;;) {
        await time.settled()
        await isBusy
        if (isOver) return void (await all)
        if (Date.now() > end) throw new Error('They never come to an end')
        const due = moments.filter(({ at }) => at <= Date.now())
        moments = moments.filter(({ at }) => at > Date.now())
        for (const { comes } of due) comes()
        if (due.length > 0) continue
        const next = Math.min(...moments.map(({ at }) => at))
        if (isQuiet() && next < Infinity) time.sleeps(next - Date.now())
        else vi.advanceTimersToNextTimer()
      }
    },
  }
}
