import { type Finding, findingAt } from './finding.ts'
import { DAY, isDriving, isRest, isWork, type Log } from './log.ts'

/** In minutes, but for the days. */
export type CycleLaw = { limit: number; days: number; restart: number }

/** The first driving of each day beyond the cycle's hours, from a midnight on. */
export const cycleFindings = (log: Log, from: number, law: CycleLaw): Finding[] => {
  const findings: Finding[] = []
  for (let midnight = from; midnight < log.length; midnight += DAY) {
    const at = workedInCycle(log, midnight, law).findIndex(
      (worked, minute) => isDriving(log[midnight + minute]) && worked > law.limit,
    )
    if (at >= 0) findings.push(findingAt('cycle', midnight + at))
  }
  return findings
}

/** The work that counts behind each minute of a day: that of the days of its cycle, since the last restart. */
export function workedInCycle(log: Log, midnight: number, { days, restart }: CycleLaw): number[] {
  const counts: number[] = []
  let [worked, rested] = [0, 0]
  const end = Math.min(midnight + DAY, log.length)
  for (let minute = Math.max(0, midnight - (days - 1) * DAY); minute < end; minute++) {
    rested = isRest(log[minute]) ? rested + 1 : 0
    if (rested >= restart) worked = 0
    if (isWork(log[minute])) worked++
    if (minute >= midnight) counts.push(worked)
  }
  return counts
}
