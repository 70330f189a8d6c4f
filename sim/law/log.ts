/** What a driver did in each minute since a midnight, a letter each. */
export type Log = string

export const OFF = 'o'
export const SLEEP = 's'
export const DRIVE = 'd'
export const ON = 'w'
/** Off duty at an oil well, until it is the driver's turn. */
export const WAIT = 'q'
/** Driving in the other country. It counts as driving, but breaks only that country's rules. */
export const ABROAD = 'a'
/** Driving while the driver is exempt from the rules. It counts as driving, but breaks no rule. */
export const EXEMPT = 'x'
const NAMES: Record<string, string> = {
  [OFF]: 'off',
  [SLEEP]: 'sleep',
  [DRIVE]: 'drive',
  [ON]: 'on',
  [WAIT]: 'wait',
  [ABROAD]: 'abroad',
  [EXEMPT]: 'exempt',
}

/** In minutes. */
export const HOUR = 60
export const DAY = 24 * HOUR

export const isRest = (duty: string) => duty === OFF || duty === SLEEP || duty === WAIT
export const isSleep = (duty: string) => duty === SLEEP
export const isAtHome = (duty: string) => duty === DRIVE
export const isDriving = (duty: string) => duty === DRIVE || duty === ABROAD || duty === EXEMPT
export const isWork = (duty: string) => isDriving(duty) || duty === ON

/** Whether the driver was in the other country at that minute: his last driving ended there. */
export const isAbroad = (log: Log, minute: number) =>
  log.lastIndexOf(ABROAD, minute - 1) >
  Math.max(log.lastIndexOf(DRIVE, minute - 1), log.lastIndexOf(EXEMPT, minute - 1))

/** Whether the driver drove exempt on the day that begins at this midnight. */
export const isExemptOn = (log: Log, midnight: number) => log.slice(midnight, midnight + DAY).includes(EXEMPT)

/** Whether the driver was exempt at that minute, by the last driving of that day. */
export const isExemptAt = (log: Log, minute: number) =>
  log
    .slice(midnightBefore(minute - 1), minute)
    .replace(/[^dx]/g, '')
    .endsWith(EXEMPT)

export const midnightBefore = (minute: number) => minute - (minute % DAY)

/** For how many minutes from there on the duty `belongs`. */
export function runFrom(log: Log, from: number, belongs: (duty: string) => boolean): number {
  let end = from
  while (end < log.length && belongs(log[end])) end++
  return end - from
}

/** The longest stretch between two minutes in which the duty `belongs`. */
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

export type Part = { duty: string; length: number }

export function partsOf(log: Log): Part[] {
  const parts: Part[] = []
  for (let from = 0; from < log.length; from += parts.at(-1)!.length)
    parts.push({ duty: log[from], length: runFrom(log, from, (duty) => duty === log[from]) })
  return parts
}

/** "off 6, on 2:30, drive 15:30". */
export const storyText = (log: Log) =>
  partsOf(log)
    .map(({ duty, length }) => `${NAMES[duty]} ${clock(length)}`)
    .join(', ')
