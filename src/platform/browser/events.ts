import type { Stop } from '../stop.ts'

/** Listens to these events until the returned function is called. */
export function listen(
  target: EventTarget | undefined,
  names: string[],
  listener: (event: Event) => void,
): Stop {
  for (const name of names) target?.addEventListener(name, listener)
  return () => {
    for (const name of names) target?.removeEventListener(name, listener)
  }
}
