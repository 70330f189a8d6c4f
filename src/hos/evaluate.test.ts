import { expect, test } from 'vitest'
import { buildOf } from '../core/build.ts'
import { dayDelta, instantOf, setHomeTimeZone } from '../core/clock.ts'
import { HOUR } from '../core/units.ts'
import { ON_DUTY } from '../records/elogRow.ts'
import { evaluate } from './evaluate.ts'
import type { Rules } from './rules.ts'
import { toldLog } from './toldLog.ts'

setHomeTimeZone(-6, false)
const day = instantOf({ year: 2024, month: 6, day: 12 })

const RULES: Rules = {
  isCanadianRuleSet: false,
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
test.each([
  'off 54, drive 5, on 1, drive 6:30, off 5:30',
  'off 54, drive 11:00, off 0:30, drive 1, off 5:30',
  'off 54, drive 5, sleep 7, drive 6',
  'off 54, drive 5, sleep 7, drive 6, off 3, drive 5',
])('%s', (story) => {
  const rows = toldLog(dayDelta(day, -2), story)
  const now = rows.at(-1)!.endtime
  const r = evaluate(day, rows, [], RULES, now)!
  console.log(
    story,
    r.violations,
    JSON.stringify(r.today, (k, v) => (typeof v === 'number' && v < 1e10 ? v / HOUR : v)),
  )
})
