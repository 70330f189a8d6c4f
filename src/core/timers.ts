/** 24 days. The platform takes a longer time, as a server's setting may bring one, for no time at all. */
const LONGEST = 2 ** 31 - 1

/** One kind of handle for both: the platform ends a timeout and an interval alike. */
const running = new Map<string, ReturnType<typeof setTimeout>>()

/** A loop of the app. Started again under its name, it replaces the one that runs. */
export function every(name: string, ms: number, run: () => void): void {
  cancel(name)
  running.set(name, setInterval(run, Math.min(ms, LONGEST)))
}

export function after(name: string, ms: number, run: () => void): void {
  cancel(name)
  const once = () => {
    running.delete(name)
    run()
  }
  running.set(name, setTimeout(once, Math.min(ms, LONGEST)))
}

export function cancel(name: string): void {
  clearTimeout(running.get(name))
  running.delete(name)
}

export const isRunning = (name: string) => running.has(name)

export function cancelAll(): void {
  for (const name of [...running.keys()]) cancel(name)
}

export const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
