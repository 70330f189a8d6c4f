// While the log opens, the driver already sees his duty and the hours that it leaves: the rules judge the log once more as
// the last run knew it, by the present clock.
import { dutyAfterAbsence } from '../../config/store/settleSettings.ts'
import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin, setToMidnightTz } from '../../core/time/clock.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { evaluate } from '../../hos/evaluate.ts'
import { breakLength, type Gauge, type GaugeState, gauges, hasGauges } from '../../hos/gauges/gauges.ts'
import type { Rules } from '../../hos/rules/rules.ts'
import type { MoveType } from '../../records/log/duty.ts'
import type { Duty, ElogRow } from '../../records/log/elogRow.ts'
import { unknownHours } from '../../records/log/hoursLeft.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'

/** What the home page told last, and what it knew that from. */
export type Glance = {
  notedAt: number
  settings: {
    HOME_TIMEZONE: number
    HOME_COUNTRY: number
    CURRENT_LANGUAGE: string
    CURRENT_DUTY: Duty
    SPECIAL_MOVE_TYPE: MoveType
    LAST_TIME_IN_APP: number
  }
  isNight: boolean
  truck: string
  document: string
  /** When and where the duty began. */
  since: number
  place: string
  /** Absent where the hours hang on the way that the truck has gone. */
  log?: { rows: ToldRow[]; track: GpsPoint[]; rules: ToldRules }
  limits: Pick<GaugeState, 'isCanadian' | 'cycle' | 'restart'> & { takingBreak: boolean }
}

/** What the rules read of a row. */
export type ToldRow = Pick<
  ElogRow,
  'logdate' | 'status' | 'starttime' | 'endtime' | 'reason' | 'violation' | 'authority'
>
type ToldRules = Omit<Rules, 'build' | 'route' | 'engineRecords' | 'chosenThen'>

/** The duty with which the app starts now, and since when. */
export function dutyAt(now: number, { settings, notedAt, since, place, log }: Glance) {
  const { CURRENT_DUTY, SPECIAL_MOVE_TYPE } = dutyAfterAbsence(settings, now)
  const present = { duty: CURRENT_DUTY as Duty, moveType: SPECIAL_MOVE_TYPE as MoveType }
  if (present.duty === settings.CURRENT_DUTY) return { ...present, since, place }
  return { ...present, since: log?.rows.findLast(tellsTime)?.endtime ?? notedAt, place: '' }
}

/** The hours that are left now; undefined while only the log itself can tell. */
export function hoursAt(now: number, glance: Glance): Gauge[] | undefined {
  const { log, limits, notedAt } = glance
  const today = setToMidnightTz(now)
  if (!hasGauges(build) || !log || log.rules.isExempt || now < notedAt || today !== setToMidnightTz(notedAt))
    return undefined
  const { duty } = dutyAt(now, glance)
  const rules = {
    ...log.rules,
    isCanadianRuleSet: limits.isCanadian,
    build,
    route: [],
    engineRecords: undefined,
    now: { ...log.rules.now, duty },
  }
  const told = evaluate(today, broughtUpTo(now, log.rows, duty), log.track, rules, now)?.today
  if (!told) return undefined
  const us = { ...unknownHours(), ...told.us }
  const canadian = { ...unknownHours(), ...told.canadian }
  return gauges({
    ...limits,
    hours: { us, canadian, takingBreak: limits.takingBreak },
    hasNewRules: now > rules.newRulesFrom,
    untilBreak: told.untilBreak,
    duty,
    breakTaken: breakLength(limits.isCanadian ? canadian : us, now),
    now,
  })
}

/** What the log lacks since its last row was the present duty. */
function broughtUpTo(now: number, told: ToldRow[], duty: Duty): ElogRow[] {
  const endtime = roundLastMin(now) + MINUTE
  const last = told.findLast(tellsTime)
  const rows = told.map((row) => ({
    ...row,
    endtime: row === last && row.status === duty ? endtime : row.endtime,
    lat: null,
    lon: null,
  }))
  const isNew = last && last.status !== duty && last.endtime < endtime
  const added = isNew ? [newRow({ status: duty, starttime: last.endtime, endtime })] : []
  // All that the rules read: made whole, the rows would cost as much as the judging.
  return [...rows, ...added] as ElogRow[]
}
