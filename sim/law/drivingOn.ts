import type { Law } from './finding.ts'
import { DAY, DRIVE, type Log, midnightBefore, OFF } from './log.ts'

/** Nobody is taken to sleep in the berth who hasn't done so yet: behind its end the log goes on off duty. */
export const judged = (log: Log, law: Law, midnight: number) => law(log + OFF.repeat(DAY), midnight)

/** Who drives on for so long, and then goes off duty, does nothing wrong by it. */
export const mayDriveOn = (log: Log, law: Law, minutes: number) =>
  judged(log + DRIVE.repeat(minutes), law, midnightBefore(log.length)).every(
    ({ kind, until }) => kind !== 'off duty' && until < log.length,
  )

/** As long as he wants, or until the law would find something. */
export function lawfulDriving(log: Log, law: Law, wanted: number): number {
  let [lawful, unlawful] = [0, wanted + 1]
  let next = wanted
  while (unlawful - lawful > 1) {
    if (mayDriveOn(log, law, next)) lawful = next
    else unlawful = next
    next = Math.floor((lawful + unlawful) / 2)
  }
  return lawful
}
