/** 24 days. The platform takes a longer time, as a server's setting may bring one, for no time at all. */
const LONGEST = 2 ** 31 - 1
/** A setting may read 0, or be no number. */
const SHORTEST_PERIOD = 1000

/** Loops whose periods are a multiple of this run at the same moments: the phone wakes up once for all that are due. */
const BEAT = 5000

/** One kind of handle for both: the platform ends a timeout and an interval alike. */
type Running = Map<string, ReturnType<typeof setTimeout>>

const ofAllOwners: Running[] = []

/** The timers of one file. Their names mean nothing anywhere else, so nobody ends another's by chance. */
export function ownTimers() {
  const running: Running = new Map()
  ofAllOwners.push(running)

  /**
   * A loop of the app. Started again under its name, it replaces the one that runs. Its first run may come up to a beat
   * early, never late; then the period holds.
   */
  function every(name: string, ms: number, run: () => void): void {
    cancel(name)
    const period = ms > SHORTEST_PERIOD ? Math.min(ms, LONGEST) : SHORTEST_PERIOD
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
    running.set(name, setTimeout(once, Math.min(ms, LONGEST)))
  }

  function cancel(name: string): void {
    clearTimeout(running.get(name))
    running.delete(name)
  }

  return { every, after, cancel, isRunning: (name: string) => running.has(name) }
}

export function cancelAll(): void {
  for (const running of ofAllOwners) {
    for (const timer of running.values()) clearTimeout(timer)
    running.clear()
  }
}

export const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

/** Between two pieces of long work: taps, and a frame that is due, come first. */
export const nextTask = () => wait(0)
