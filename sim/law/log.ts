/** What a driver did in each minute since a midnight. */
export type Duty = 'off' | 'sleep' | 'drive' | 'on'
export type Log = Duty[]

/** In minutes. */
export const HOUR = 60
export const DAY = 24 * HOUR

export const isRest = (duty: Duty) => duty === 'off' || duty === 'sleep'
export const isSleep = (duty: Duty) => duty === 'sleep'
export const isDriving = (duty: Duty) => duty === 'drive'
export const isWork = (duty: Duty) => duty === 'drive' || duty === 'on'

export const midnightBefore = (minute: number) => minute - (minute % DAY)
export const lasting = (duty: Duty, minutes: number): Log => Array(minutes).fill(duty)

/** For how many minutes it goes on from there. */
export function runFrom(log: Log, from: number, belongs: (duty: Duty) => boolean): number {
  let end = from
  while (end < log.length && belongs(log[end])) end++
  return end - from
}

export function countIn(log: Log, from: number, to: number, counts: (duty: Duty) => boolean): number {
  let count = 0
  for (let minute = Math.max(0, from); minute < to; minute++) if (counts(log[minute])) count++
  return count
}

/** The longest stretch of it between two minutes. */
export function longestIn(log: Log, from: number, to: number, belongs: (duty: Duty) => boolean): number {
  let longest = 0
  let run = 0
  for (let minute = Math.max(0, from); minute < to; minute++) {
    run = belongs(log[minute]) ? run + 1 : 0
    longest = Math.max(longest, run)
  }
  return longest
}

const clock = (minute: number) => {
  const [hours, rest] = [Math.floor(minute / HOUR), minute % HOUR]
  return rest ? `${hours}:${String(rest).padStart(2, '0')}` : String(hours)
}

/** "off 0-6, on 6-8:30, drive 8:30-24", of the day that begins with that minute. */
export function dayText(log: Log, midnight: number): string {
  const day = log.slice(midnight, midnight + DAY)
  const parts: string[] = []
  for (let from = 0; from < day.length; ) {
    const to = from + runFrom(day, from, (duty) => duty === day[from])
    parts.push(`${day[from]} ${clock(from)}-${clock(to)}`)
    from = to
  }
  return parts.join(', ')
}

export const length = clock
