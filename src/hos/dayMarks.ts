import { getAuthority } from '../elog/authority.ts'
import type { DayRow } from '../elog/dayRows.ts'
import { hasNote, SHORT_HAUL_16 } from '../elog/notes.ts'

export const LEFT_RADIUS = 40
const CDL_OPTION = 70
const NON_CDL_OPTION = 71
const DEFERRED_FROM = 300
const DEFERRED_TO = 310

/** What a log day says of itself beside its duties. */
export type DayMarks = {
  /** The short-haul radius that the driver claims for the day. */
  option: 'CDL' | 'non-CDL' | undefined
  leftRadius: boolean
  /** Canada: hours off duty that the day leaves to the next one, and that it makes up for. */
  deferredFrom: number
  deferredTo: number
  hasSixteenHours: boolean
  hasSixteenHourNote: boolean
  hasWaitTime: boolean
  hasRestBreakOnDuty: boolean
  isShortHaulByHand: boolean
}

export function marksOf(dayRows: DayRow[]): DayMarks {
  const has = (status: number) => dayRows.some((row) => row.status === status)
  const hoursFrom = (status: number) => [2, 1].find((hours) => has(status + hours)) ?? 0
  const slots = dayRows.map(({ authority }) => getAuthority(authority))
  return {
    option: has(NON_CDL_OPTION) ? 'non-CDL' : has(CDL_OPTION) ? 'CDL' : undefined,
    leftRadius: has(LEFT_RADIUS),
    deferredFrom: hoursFrom(DEFERRED_FROM),
    deferredTo: hoursFrom(DEFERRED_TO),
    hasSixteenHours: slots.some(({ long16 }) => long16 === 'S'),
    hasSixteenHourNote: dayRows.some(({ reason }) => hasNote(reason, SHORT_HAUL_16)),
    hasWaitTime: slots.some(({ waitTime }) => waitTime === 'W'),
    hasRestBreakOnDuty: slots.some(({ fhExempt }) => fhExempt === 'B'),
    isShortHaulByHand: slots.some(({ mile100ManualExemption }) => mile100ManualExemption === 'M'),
  }
}
