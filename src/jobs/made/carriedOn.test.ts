/*
 * Checks which stops carried over from the day before are dropped once the office has planned
 * their day. Each case pairs a copy of yesterday's farm with a planned stop and lets the visits,
 * the edition and the planned farm decide whether the copy goes.
 */
import { afterEach, expect, test } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { instantOf } from '../../core/time/clock.ts'
import { hear } from '../../location/stops/visits.ts'
import type { RouteItem, Visit } from '../../records/route/jobList.ts'
import { routeItem } from '../route/routeItem.ts'
import { needlessSources } from './carriedOn.ts'

// `build` is one object shared by all importers, so a case overwrites its flags in place and they
// have to be put back.
afterEach(() => void Object.assign(build, buildOf()))

const DAY = instantOf({ year: 2026, month: 6, day: 10 })
const at = (hour: number) => DAY + hour * HOUR

const farm = (RouteDetailID: number, JobID: number, known: Partial<RouteItem> = {}) =>
  routeItem({ RouteDetailID, JobID, routeDay: DAY, ...known })

const LOADED = { ItemStart: at(5), ItemArrive: at(6), ItemDepart: at(7) }

type Case = {
  what: string
  known: Partial<RouteItem>
  by?: Visit['by']
  planned?: number
  edition?: Partial<EditionFlags>
  goes: boolean
}

test.each<Case>([
  { what: 'where he has not been', known: {}, goes: true },
  { what: 'where he loaded before he had a plan', known: LOADED, goes: false },
  { what: 'where he loaded, and is to load by the plan', known: LOADED, planned: 70, goes: true },
  { what: 'where he stood all night', known: { ItemStart: at(0), ItemArrive: at(0) }, goes: true },
  { what: 'of whose arrival he has said when', known: { ItemArrive: at(6) }, by: 'driver', goes: false },
  {
    what: "that was a short-haul driver's place to report",
    known: LOADED,
    edition: { waste: 1 },
    goes: true,
  },
])(
  "yesterday's farm $what goes with the office's plan: $goes",
  ({ known, by = 'track', planned = 71, edition, goes }) => {
    Object.assign(build, buildOf(edition ?? { agriculture: 1 }))
    // The copy has the carrier's id 812, which `own` gives for the phone's 100000001, so it counts
    // as carried over and not as a plan. Stop 900 is the plan. With `planned` 71 it leaves farm 70
    // out, with 70 it includes it.
    const [copy, plan] = [farm(812, 70, known), farm(900, planned)]
    const own = new Map([[100_000_001, 812]])
    const visits = hear([], [copy]).map((visit) => ({ ...visit, by }))
    expect(needlessSources([copy, plan], [100_000_001], own, visits)).toEqual(goes ? [copy] : [])
    // Without stop 900 the day has no plan, as 812 is among the replaced ids, so the copy stays in
    // each case.
    expect(needlessSources([copy], [100_000_001], own, visits)).toEqual([])
  },
)
