type Running = {
  handle: ReturnType<typeof setTimeout>
  stop: (handle: ReturnType<typeof setTimeout>) => void
}

const running = new Map<string, Running>()

/** A loop of the app. Started again under its name, it replaces the one that runs. */
export function every(name: string, ms: number, run: () => void): void {
  cancel(name)
  running.set(name, { handle: setInterval(run, ms), stop: clearInterval })
}

export function after(name: string, ms: number, run: () => void): void {
  cancel(name)
  const handle = setTimeout(() => {
    running.delete(name)
    run()
  }, ms)
  running.set(name, { handle, stop: clearTimeout })
}

export function cancel(name: string): void {
  const timer = running.get(name)
  timer?.stop(timer.handle)
  running.delete(name)
}

export const isRunning = (name: string) => running.has(name)

export function cancelAll(): void {
  for (const name of [...running.keys()]) cancel(name)
}

export const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
