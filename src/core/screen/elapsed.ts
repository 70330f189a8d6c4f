import { HOUR, MINUTE } from '../text/units.ts'

/** As `1h 30m`, `2h` or ` 30m`; empty below a minute. */
export function getFormatedElapsed2(duration: number): string {
  const minutes = Math.floor((Math.max(0, duration) % HOUR) / MINUTE)
  const hours = Math.floor(Math.max(0, duration) / HOUR)
  return (hours ? `${hours}h` : '') + (minutes ? ` ${minutes}m` : '')
}

export const getFormatedElapsed = (from: number, to: number) => getFormatedElapsed2(to - from)
