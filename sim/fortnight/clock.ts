// Several people live at the same time, each by a function of his own that waits for his next moment. Each phone sleeps and wakes by itself.
import { HOUR } from '../../src/core/text/units.ts'
import { instantOf } from '../../src/core/time/clock.ts'
import { type Sleeper, settled, stoppedClock } from '../timers.ts'

const LONGEST = 30 * 24 * HOUR

export type Clock = ReturnType<typeof worldClock>

/** `isQuiet`: nothing moves, and no phone is awake. Then the time until somebody's next moment passes at once. */
export function worldClock(start: string, isQuiet: () => boolean) {
  const timers = stoppedClock()
  const [year, month, day, hour, minute, second] = start.split(/\D/).map(Number)
  timers.standStill(instantOf({ year, month, day, hour, minute, second }) - Date.now())
  let moments: { at: number; comes(): void }[] = []
  const end = Date.now() + LONGEST
  let isBusy: Promise<unknown> = Promise.resolve()

  return {
    until: (at: number) => new Promise<void>((comes) => moments.push({ at, comes })),
    passes: (ms: number) => new Promise<void>((comes) => moments.push({ at: Date.now() + ms, comes })),
    /** A wrong clock is set, or put right: nothing else changes. */
    isSet: (ms: number) => timers.standStill(ms),
    /** The world stands still for this: an app that loads its files doesn't wait for stepped time. One at a time. */
    standsStill<Result>(work: () => Promise<Result>): Promise<Result> {
      const done = isBusy.then(work)
      isBusy = done.catch(() => undefined)
      return done
    },
    wakes(phone: Sleeper): void {
      const due = [...phone.held]
      phone.held.clear()
      for (const timer of due) timers.rings(timer)
    },
    /** Time goes on until all of these lives are told. */
    async goesOn(lives: Promise<unknown>[]): Promise<void> {
      let isOver = false
      const all = Promise.all(lives).finally(() => {
        isOver = true
      })
      all.catch(() => undefined)
      for (;;) {
        await settled()
        await isBusy
        if (isOver) return void (await all)
        if (Date.now() > end) throw new Error('They never come to an end')
        const due = moments.filter(({ at }) => at <= Date.now())
        moments = moments.filter(({ at }) => at > Date.now())
        for (const { comes } of due) comes()
        if (due.length > 0) continue
        const next = Math.min(...moments.map(({ at }) => at))
        if (isQuiet() && next < Infinity) timers.standStill(next - Date.now())
        else timers.goOn(next)
      }
    },
  }
}
