// 49 CFR 395 for a truck, as it stands since September 2020.
import { type CycleLaw, cycleFindings } from './cycle.ts'
import { type Finding, findingAt, type Law } from './finding.ts'
import { DAY, HOUR, isDriving, type Log } from './log.ts'
import { type ShiftLaw, shiftFindings } from './shifts.ts'

/** 395.3(a)(1)-(3), 395.1(g)(1). */
const SHIFT: ShiftLaw = {
  wholeRest: 10 * HOUR,
  mayDrive: ({ driven, elapsed }) => driven <= 11 * HOUR && elapsed <= 14 * HOUR,
  isInBerthOnly: false,
  isPair: (first, second) =>
    first.length + second.length >= 10 * HOUR && Math.max(first.asleep, second.asleep) >= 7 * HOUR,
}

/** 395.3(b) and (c). */
export const SIXTY: CycleLaw = { limit: 60 * HOUR, days: 7, restart: 34 * HOUR }
export const SEVENTY: CycleLaw = { limit: 70 * HOUR, days: 8, restart: 34 * HOUR }

export const usLaw =
  (cycle: CycleLaw): Law =>
  (log, from) => [
    ...shiftFindings(log, from, SHIFT),
    ...breakFindings(log, from),
    ...cycleFindings(log, from, cycle),
  ]

/** 395.3(a)(3)(ii): after 8 hours of driving, half an hour of anything else. Each day's first. */
function breakFindings(log: Log, from: number): Finding[] {
  const findings: Finding[] = []
  let [driven, paused, foundIn] = [0, 0, -1]
  for (let minute = Math.max(0, from - 2 * DAY); minute < log.length; minute++) {
    paused = isDriving(log[minute]) ? 0 : paused + 1
    if (paused >= HOUR / 2) driven = 0
    if (!isDriving(log[minute])) continue
    driven++
    const day = Math.floor(minute / DAY)
    if (driven <= 8 * HOUR || minute < from || day === foundIn) continue
    findings.push(findingAt('break', minute))
    foundIn = day
  }
  return findings
}
