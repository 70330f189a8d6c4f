import { isConfigTrue } from '../../config/settings.ts'
import { build, isShortHaulFreight } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { isAgExemptTime } from '../../elog/day/exemptTime.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import {
  BY_DRIVER,
  CANADIAN_VIOLATION,
  DRIVING,
  INTERMEDIATE_LOG,
  type NewElogRow,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  RECORDED,
  SLEEPER,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import { type EngineHistory, engineHoursSoonAfter } from './engineHistory.ts'

export const DUTIES = [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY]
export const DUTIES_AND_MOVES = [...DUTIES, YARD_MOVE, PERSONAL_CONVEYANCE]

/** A row of the log as an officer is shown it. */
export type DutyEntry = {
  startTime: number
  logDate: number
  /** Truck and odometer are 0 if the row has none. */
  assetid: number
  odometer: number
  /** The status that was recorded. */
  status: number
  /** The status with exemptions applied: a drive under the agriculture exemption is off duty. */
  dutyStatus: number
  eventStatus: number
  /** 0, 0 without a position. */
  lat: number
  lon: number
  reason: string
  /** 0 while unknown. */
  engineHours: number
  /** This row is under the agriculture exemption, or an earlier one is. */
  foundAg: boolean
}

export function dutyEntriesOf(rows: NewElogRow[], history: EngineHistory): DutyEntry[] {
  let foundAg = false
  return rows.map((row) => {
    const reason = cleanReason(row.reason ?? '')
    const isExempt = isAgricultureExempt(row, reason)
    foundAg ||= isExempt
    const dutyStatus = isExempt ? OFF_DUTY : withShortHaul(row.status, reason)
    const assetid = row.assetid ?? 0
    return {
      startTime: row.starttime,
      logDate: row.logdate,
      assetid,
      odometer: row.odometer ?? 0,
      status: row.status,
      dutyStatus,
      // In the officer's file, the driver has entered each rest himself, also one that the app has recorded.
      eventStatus: [OFF_DUTY, SLEEPER].includes(dutyStatus) ? BY_DRIVER : (row.eventstatus ?? RECORDED),
      lat: Number(row.lat) || 0,
      lon: Number(row.lon) || 0,
      reason,
      engineHours: engineHoursSoonAfter(history, assetid, row.starttime) || storedHours(row),
      foundAg,
    }
  })
}

/** The engine hours that stand in the row itself, for times without an engine record; 0 if it has none. */
const storedHours = ({ authority }: NewElogRow) =>
  Number(Number.parseFloat(getAuthority(authority).engineHours).toFixed(1)) || 0

function isAgricultureExempt({ status, authority, lat, lon }: NewElogRow, reason: string): boolean {
  const isAllowed = isConfigTrue('SHORT_HAUL_150_AG_EXCEPTION') || Boolean(build.agriculture)
  const manualExemption = getAuthority(authority).manAgExempt
  return isAllowed && status !== CANADIAN_VIOLATION && isAgExemptTime({ reason, manualExemption, lat, lon })
}

const AS_SHORT_HAUL: Record<number, number | undefined> = { [DRIVING]: ON_DUTY, [SLEEPER]: OFF_DUTY }

function withShortHaul(status: number, reason: string): number {
  const isNoted = reason.includes('Short-Haul Exemption')
  const isExempt = isNoted && isShortHaulFreight() && isConfigTrue('SHORT_HAUL_100_EXCEPTION')
  return isExempt ? (AS_SHORT_HAUL[status] ?? status) : status
}

/** The entries of these log days with one of the `statuses`. An intermediate log counts only behind the drive that it belongs to. */
export function entriesOf(
  entries: readonly DutyEntry[],
  statuses: readonly number[],
  firstDay: number,
  lastDay = firstDay,
): DutyEntry[] {
  const end = dayDelta(lastDay, 1)
  const taken: DutyEntry[] = []
  for (const entry of entries) {
    const { dutyStatus, startTime } = entry
    if (!statuses.includes(dutyStatus) || startTime < firstDay || startTime >= end) continue
    const before = taken.at(-1)?.dutyStatus
    if (dutyStatus === INTERMEDIATE_LOG && before !== DRIVING && before !== INTERMEDIATE_LOG) continue
    taken.push(entry)
  }
  return taken
}
