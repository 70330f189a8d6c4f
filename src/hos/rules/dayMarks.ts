import { getAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, movedHours } from '../../elog/rows/dayRows.ts'
import { hasNote, SHORT_HAUL_16 } from '../../elog/rows/notes.ts'
import {
  BREAK_ON_DUTY,
  CLAIMED_BY_HAND,
  HOURS_DEFERRED,
  HOURS_MADE_UP,
  LEFT_RADIUS,
  NON_CDL_DAY,
  SHORT_HAUL_DAY,
  SIXTEEN_HOUR_DAY,
  WAITED_AT_WELL,
} from '../../records/log/elogRow.ts'

/** What the rows of a log day say beside its duties: exceptions that the driver claims, and hours that he defers. */
export type DayMarks = {
  /** The short-haul radius that the driver claims for the day. */
  option: 'CDL' | 'non-CDL' | undefined
  leftRadius: boolean
  /** Canada: the hours off duty that the day defers to the next one, and those that it makes up for. */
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
  const slots = dayRows.map(({ authority }) => getAuthority(authority))
  return {
    option: has(NON_CDL_DAY) ? 'non-CDL' : has(SHORT_HAUL_DAY) ? 'CDL' : undefined,
    leftRadius: has(LEFT_RADIUS),
    deferredFrom: movedHours(dayRows, HOURS_DEFERRED),
    deferredTo: movedHours(dayRows, HOURS_MADE_UP),
    hasSixteenHours: slots.some(({ long16 }) => long16 === SIXTEEN_HOUR_DAY),
    hasSixteenHourNote: dayRows.some(({ reason }) => hasNote(reason, SHORT_HAUL_16)),
    hasWaitTime: slots.some(({ waitTime }) => waitTime === WAITED_AT_WELL),
    hasRestBreakOnDuty: slots.some(({ fhExempt }) => fhExempt === BREAK_ON_DUTY),
    isShortHaulByHand: slots.some(({ mile100ManualExemption }) => mile100ManualExemption === CLAIMED_BY_HAND),
  }
}

export const claimsShortHaul = (marks: DayMarks) => marks.option !== undefined || marks.isShortHaulByHand
