import { expect, test } from 'vitest'
import { buildOf } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { byStart, isDutyRow, isViolationRow, planTo } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, type ElogRow, YARD_MOVE } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { evaluate } from '../evaluate.ts'
import type { Rules } from '../rules/rules.ts'
import { toldLog, toldTrack, USUAL_RULES } from '../testing/sampleLog.ts'
import { MONDAY, TUESDAY } from '../testing/story.ts'

const NOW = dayDelta(TUESDAY, 1) - 1
const FARM = buildOf({ agriculture: 1 })

const stop = (given: Partial<RouteItem>) =>
  ({ routeDay: TUESDAY, ItemArrive: 0, ItemDepart: 0, ...given }) as RouteItem
const source = stop({
  JobLocationBased: 5,
  WorkName: '1',
  JobName: 'North Field',
  JobID: 12,
  JobLat: 41.5,
  JobLon: -93.6,
})

const start = stop({ JobName: 'Start of Route' })
const first = stop({ JobName: 'Depot', JobLat: 41.15, JobLon: -93.6 })

/** Leaves the radius at 10:00. */
const track = toldTrack(MONDAY, NOW, 'US', 30).map((point) =>
  point.ts < TUESDAY + 10 * HOUR ? point : { ...point, lon: -100 },
)

type Given = {
  log: string
  rules: Partial<Rules>
  change?: (row: ElogRow) => ElogRow
  more?: Partial<ElogRow>[]
}

/** The rows of Tuesday once it was judged. Judged again, it stays so. */
function judgedRows({ log, rules, change = (row) => row, more = [] }: Given) {
  const marks = more.map((row, index) => ({
    ...newRow({ status: 0, starttime: TUESDAY, endtime: NOW + 1, ...row }),
    rowid: 50 + index,
  }))
  const rows = [...toldLog(MONDAY, log).map(change), ...marks]
  const all = { ...USUAL_RULES, ...rules }
  const first = evaluate(TUESDAY, rows, track, all, NOW)!.rows.map((row, index) => ({
    ...row,
    rowid: 100 + index,
  }))
  const others = rows.filter(({ logdate }) => logdate !== TUESDAY)
  const second = evaluate(TUESDAY, [...others, ...first].sort(byStart), track, all, NOW)!
  expect(planTo(first, second.rows)).toEqual({ inserts: [], updates: [], deletes: [] })
  return first
}

const judgedDuties = (given: Given) => judgedRows(given).filter(isDutyRow)

const texts = (duties: ElogRow[]) =>
  duties.map(({ starttime, reason }) => `${(starttime - TUESDAY) / HOUR} ${reason}`.trim())

const HAUL = { build: FARM, agriculture150: true, route: [source] }
const HAUL_NOTE = '|Agriculture Exemption 395.1(k) - North Field, 0 Air Miles|'

test('a haul is cut where it leaves the radius of its source, and each part has its own notes', () => {
  const duties = judgedDuties({
    log: 'off 30, drive 8, off 10',
    rules: HAUL,
    change: (row) => ({ ...row, eventstatus: 1, reason: '|Other rule| Corn' }),
  })
  expect(texts(duties)).toEqual([
    `0 ${HAUL_NOTE} |Other rule| Corn`,
    `6 ${HAUL_NOTE} |Other rule| Corn`,
    '10 |Other rule| Corn',
    '14 |Other rule| Corn',
  ])
  expect(duties.every(({ eventstatus }) => eventstatus === 1)).toBe(true)
})

test.each([
  {
    haul: 'until 10 this morning',
    log: 'off 30, drive 15:30, off 2:30',
    rules: HAUL,
    finds: ['30 Minute Break Violation at 6:00 PM - US', '11 Hour Driving Violation at 9:00 PM - US'],
  },
  {
    haul: 'until 10, where the 11 hours ran out',
    log: 'off 21, drive 7, on 0:30, drive 5:30, on 0:30, drive 0:30, off 13',
    rules: { ...HAUL, agriculture150: false },
    finds: [],
  },
  {
    haul: 'until midnight',
    log: 'off 18, drive 13, off 17',
    rules: { ...HAUL, route: [{ ...source, routeDay: MONDAY }] },
    finds: [],
  },
])('what is driven within the radius $haul does not count', ({ log, rules, finds }) => {
  const rows = judgedRows({ log, rules })
  expect(rows.filter(isViolationRow).map(({ violation }) => violation)).toEqual(finds)
})

test.each([
  { haul: 'none', note: '', route: [], hours: 17 },
  { haul: 'known by its note', note: HAUL_NOTE, route: [], hours: 4 },
  { haul: 'known by its source', note: '', route: [source], hours: 4 },
])('work before an exempt haul leaves the cycle: $haul', ({ note, route, hours }) => {
  const rows = toldLog(MONDAY, 'off 6, on 10, off 14, drive 3, sleep 5, off 16, on 4').map((row) =>
    row.status === DRIVING ? { ...row, reason: note } : row,
  )
  const now = rows.at(-1)!.endtime - 1
  const rules = { ...USUAL_RULES, ...HAUL, route }
  const { today } = evaluate(dayDelta(TUESDAY, 1), rows, toldTrack(MONDAY, NOW, 'US', 1), rules, now)!
  expect(today?.us?.cycleHoursRemaining).toBe((70 - hours) * HOUR)
})

test('what the driver marked by hand is neither cut nor noted', () => {
  const byHand = setAuthority('', { manAgExempt: 'M' })
  const duties = judgedDuties({
    log: 'off 30, drive 8, off 10',
    rules: HAUL,
    change: (row) => ({ ...row, authority: byHand, reason: '|Agriculture Exemption 395.1(k)| Corn' }),
  })
  expect(texts(duties)).toHaveLength(3)
  expect(new Set(duties.map(({ reason }) => reason))).toEqual(
    new Set(['|Agriculture Exemption 395.1(k)| Corn']),
  )
})

test('a yard move is cut with its duty', () => {
  const [, , yard] = toldLog(MONDAY, 'off 30, on 8')
  const rows = judgedRows({
    log: 'off 30, on 8, off 10',
    rules: HAUL,
    more: [{ ...yard, status: YARD_MOVE, rowid: 50 }],
  })
  const moves = rows.filter(({ status }) => status === YARD_MOVE)
  expect(moves.map(({ starttime }) => (starttime - TUESDAY) / HOUR)).toEqual([6, 10])
})

const RADIUS = '|150 Air Mile Short-Haul Exemption 395.1(e)(1)|'
const FAR_RADIUS = '|150 Air Mile Short-Haul Exemption 395.1(e)(1), 21 Air Miles|'
const NON_CDL = '|150 Air Mile Non-CDL-Driver Short-Haul Exemption 395.1(e)(2)|'
const OLD_RADIUS = '|100 Air Mile Short-Haul Exemption 395.1(e)(1), 7 Air Miles|'
const BY_HAND = setAuthority('', { mile100ManualExemption: 'M' })

const WASTE = { build: buildOf({ waste: 1 }), shortHaul100: true, route: [start, first] }
const OPTION = { status: 70 }

test.each([
  { day: 'within the radius', was: 'Bins', rules: WASTE, more: [OPTION], is: `${FAR_RADIUS}Bins` },
  {
    day: 'with an older note',
    was: `${OLD_RADIUS}Bins`,
    rules: WASTE,
    more: [OPTION],
    is: `${FAR_RADIUS}Bins`,
  },
  { day: 'without an option', was: `${OLD_RADIUS}|Other rule| Bins`, rules: WASTE, is: '|Other rule| Bins' },
  {
    day: 'with the exception off',
    was: `${NON_CDL}${OLD_RADIUS}Bins`,
    rules: { ...WASTE, shortHaul100: false },
    is: 'Bins',
  },
  { day: 'marked by hand', was: 'Bins', authority: BY_HAND, is: `${RADIUS}Bins` },
  {
    day: 'marked by hand, without a CDL',
    was: `${RADIUS}Bins`,
    authority: BY_HAND,
    more: [{ status: 71 }],
    is: `${NON_CDL}Bins`,
  },
  {
    day: 'marked by hand, within the radius',
    was: `${FAR_RADIUS}Bins`,
    authority: BY_HAND,
    rules: WASTE,
    more: [OPTION],
    is: `${RADIUS}Bins`,
  },
])('the short-haul note of a day $day', ({ was, is, rules = {}, more, authority = '' }) => {
  const change = (row: ElogRow) => ({ ...row, reason: was, authority })
  const reasons = judgedDuties({ log: 'off 48', rules, change, more }).map(({ reason }) => reason)
  expect(reasons).toEqual([is])
})

const DEFERRED = '|SOR/2005-313 Section 16 Deferral of Daily Off-duty Time, 2 hours Deferred From|'

test.each([
  { day: 'defers hours', was: null, more: [{ status: 302 }], is: `${DEFERRED} ` },
  { day: 'no longer defers any', was: `${DEFERRED} |Other rule|`, is: '|Other rule|' },
])('the Canadian note of a day that $day', ({ was, is, more }) => {
  const rules = { isCanadianRuleSet: true }
  const change = (row: ElogRow) => ({ ...row, violation: was })
  expect(judgedDuties({ log: 'off 48', rules, change, more }).map(({ violation }) => violation)).toEqual([is])
})
