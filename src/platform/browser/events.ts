import type { Stop } from '../stop.ts'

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
