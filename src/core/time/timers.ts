import { LONGEST_TIMER } from '../../platform/longestTimer.ts'

/** For a period that comes from a setting, and is 0 or no number. */
const SHORTEST_PERIOD = 1000

/** Loops whose periods are a multiple of this run at the same moments: the phone wakes up once for all that are due. */
const BEAT = 5000

/** Timeouts and intervals share one kind of handle: `clearTimeout` ends both. */
type Running = Map<string, ReturnType<typeof setTimeout>>

const ofAllOwners: Running[] = []

/** Timers for one file. Their names count only there, so that no file ends another's timer by chance. */
export function ownTimers() {
  const running: Running = new Map()
  ofAllOwners.push(running)

  /** Replaces a loop of the same name. The first run may come up to 5 seconds early, to meet the beat of the others. */
  function every(name: string, ms: number, run: () => void): void {
    cancel(name)
    const period = ms > SHORTEST_PERIOD ? Math.min(ms, LONGEST_TIMER) : SHORTEST_PERIOD
    const sinceBeat = period % BEAT === 0 ? Date.now() % BEAT : 0
    const first = () => {
      running.set(name, setInterval(run, period))
      run()
    }
    running.set(name, setTimeout(first, period - sinceBeat))
  }

  function after(name: string, ms: number, run: () => void): void {
    cancel(name)
    const once = () => {
      running.delete(name)
      run()
    }
    running.set(name, setTimeout(once, Math.min(ms, LONGEST_TIMER)))
  }

  function cancel(name: string): void {
    clearTimeout(running.get(name))
    running.delete(name)
  }

  return { every, after, cancel, isRunning: (name: string) => running.has(name) }
}

/** Ends a test's app: nothing of it runs on into the next one. */
export function cancelAll(): void {
  for (const running of ofAllOwners) {
    for (const timer of running.values()) clearTimeout(timer)
    running.clear()
  }
}

export const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

/** Await this between two pieces of long work, so that taps and drawing come between them. */
export const nextTask = () => wait(0)

/** In ms: two frames of a slow phone. */
const UNTIL_SHOWN = 50

/** Lets the driver see what there is before the work goes on. A page out of sight isn't drawn. */
export const nextFrame = () =>
  Promise.race([new Promise(requestAnimationFrame).then(nextTask), wait(UNTIL_SHOWN)])
