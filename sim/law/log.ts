/** What a driver did in each minute since a midnight, a letter each. */
export type Log = string

export const OFF = 'o'
export const SLEEP = 's'
export const DRIVE = 'd'
export const ON = 'w'
const NAMES: Record<string, string> = { [OFF]: 'off', [SLEEP]: 'sleep', [DRIVE]: 'drive', [ON]: 'on' }

/** In minutes. */
export const HOUR = 60
export const DAY = 24 * HOUR

export const isRest = (duty: string) => duty === OFF || duty === SLEEP
export const isSleep = (duty: string) => duty === SLEEP
export const isDriving = (duty: string) => duty === DRIVE
export const isWork = (duty: string) => duty === DRIVE || duty === ON

export const midnightBefore = (minute: number) => minute - (minute % DAY)

/** For how many minutes it goes on from there. */
export function runFrom(log: Log, from: number, belongs: (duty: string) => boolean): number {
  let end = from
  while (end < log.length && belongs(log[end])) end++
  return end - from
}

/** The longest stretch of it between two minutes. */
export function longestIn(log: Log, from: number, to: number, belongs: (duty: string) => boolean): number {
  let longest = 0
  let run = 0
  for (let minute = Math.max(0, from); minute < to; minute++) {
    run = belongs(log[minute]) ? run + 1 : 0
    longest = Math.max(longest, run)
  }
  return longest
}

export const clock = (minute: number) => {
  const [hours, rest] = [Math.floor(minute / HOUR), minute % HOUR]
  return rest ? `${hours}:${String(rest).padStart(2, '0')}` : String(hours)
}

/** "off 0-6, on 6-8:30, drive 8:30-24", of the day that begins with that minute. */
export function dayText(log: Log, midnight: number): string {
  const day = log.slice(midnight, midnight + DAY)
  const parts = []
  for (let from = 0; from < day.length; ) {
    const to = from + runFrom(day, from, (duty) => duty === day[from])
    parts.push(`${NAMES[day[from]]} ${clock(from)}-${clock(to)}`)
    from = to
  }
  return parts.join(', ')
}
