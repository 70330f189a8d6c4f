import { buildOf } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, instantOf, setToMidnightTz } from '../../core/time/clock.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Rules } from '../rules/rules.ts'

// For the tests and the bench: a log in the driver's words, with a truck and the usual rules.

const DUTIES: Record<string, number> = {
  off: OFF_DUTY,
  wait: OFF_DUTY,
  sleep: SLEEPER,
  drive: DRIVING,
  on: ON_DUTY,
}

const IOWA = { lat: 41.5, lon: -93.6 }
const MANITOBA = { lat: 50, lon: -97 }
const PLACES = { US: IOWA, CA: MANITOBA }

/** From a midnight on: "off 10, drive 5:30, sleep 7", "wait 3" at an oil well, and "gap 1" for a hole. Rows end with their log day. */
export function toldLog(from: number, story: string): ElogRow[] {
  let at = from
  const rows = story.split(',').flatMap((part) => {
    const [duty, length] = part.trim().split(' ')
    const [hours, minutes = '0'] = length.split(':')
    const starttime = at
    at += Number(hours) * HOUR + Number(minutes) * MINUTE
    if (duty === 'gap') return []
    const authority = duty === 'wait' ? setAuthority('', { waitTime: 'W' }) : ''
    return byDay(
      newRow({ status: DUTIES[duty], starttime, endtime: at, lat: '41.5', lon: '-93.6', authority }),
    )
  })
  return rows.map((row, index) => ({ ...row, rowid: index + 1 }))
}

function byDay(row: DayRow): DayRow[] {
  const nextDay = dayDelta(row.starttime, 1)
  if (row.endtime <= nextDay) return [row]
  const rest = { ...row, starttime: nextDay, logdate: setToMidnightTz(nextDay) }
  return [{ ...row, endtime: nextDay }, ...byDay(rest)]
}

/** A point every so many minutes, in one country. */
export const toldTrack = (from: number, to: number, country: 'US' | 'CA', minutes = 60): GpsPoint[] =>
  Array.from({ length: Math.ceil((to - from) / (minutes * MINUTE)) }, (_, index) => ({
    ts: from + index * minutes * MINUTE,
    ...PLACES[country],
    speed: 0,
    accuracy: 10,
    bearing: 0,
    src: 'A',
    country,
    state: 'All',
  }))

/** The 70-hour cycles of both countries, with their restarts, and no exemption. */
export const USUAL_RULES: Rules = {
  isCanadianRuleSet: false,
  ruleCountrySince: 0,
  cycle: { us: 2, canadian: 3 },
  restart: { us: 2, canadian: 3 },
  newRulesFrom: instantOf({ year: 2020, month: 9, day: 29 }),
  build: buildOf(),
  passengerCarrying: false,
  shortHaul16: false,
  shortHaul100: false,
  agriculture150: false,
  agricultureAlways: false,
  readyMixed: false,
  scra: false,
  oilWaitingTime: false,
  isExempt: false,
  exemptions: [],
  teamDays: [],
  route: [],
  isFarmTruck: false,
  now: {
    duty: ON_DUTY,
    coDriverNotDriving: false,
    agExempt: false,
    latitude: 41.5,
    city: 'Des Moines',
    state: 'IA',
    odometer: 1000,
    tractor: 7,
  },
  engineRecords: [],
}
