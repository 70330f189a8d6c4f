/*
 * Checks how the driver's waiting changes are laid over the route days, and when the next stop is
 * due. The helpers build a day between its start and end items, apply the changes to it and
 * compare names, times and route ids.
 */
import { expect, test } from 'vitest'
import { instantOf, setHomeTimeZone, setToMidnightTz } from '../../../core/time/clock.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import type { RouteItem } from '../../../records/route/jobList.ts'
import { emptyRouteDay, routeItem } from '../../route/routeItem.ts'
import { timeOfNextStop } from '../stops.ts'
import type { RouteChange } from './routeChanges.ts'
import { withRouteChanges } from './withRouteChanges.ts'

// This has to run before the constants below, as `added` and the rows of the last test work out
// their times while the module loads.
setHomeTimeZone(-6, false)

const at = (day: number, hour: number, minute = 0) => instantOf({ year: 2026, month: 6, day, hour, minute })

const stop = (JobName: string, due: number, RouteDetailID = 0): RouteItem =>
  routeItem({ JobName, RouteDetailID, ScheduleDate: due, routeDay: setToMidnightTz(due), RouteID: 4711 })

const day = (...stops: RouteItem[]) => {
  const [start, end] = emptyRouteDay(at(10, 0), [0, 23], 4711)
  return [start, ...stops, end]
}

const FARM = { JobID: 77, JobName: 'Farm', JobLat: 37, JobLon: -94 }
const added: RouteChange = { type: 'N', jobid: 77, stoptime: at(10, 12), stopID: 100000000, workName: '1' }

/**
 * Only location 77 is known here; a new stop at another one would leave the list as it is.
 */
const apply = (items: RouteItem[], ...changes: RouteChange[]) =>
  withRouteChanges(items, changes, (jobID) => (jobID === FARM.JobID ? FARM : undefined))
const namesOf = (items: RouteItem[]) => items.map(({ JobName }) => JobName)

test('a stop that the driver added stands behind the start of its day, as part of its route', () => {
  // The farm is due at 12:00 and still stands before the grocer of 8:00, as a new stop goes right
  // behind the start and is not sorted by time.
  const items = apply(day(stop('Grocer', at(10, 8))), added)
  expect(namesOf(items)).toEqual(['Start of Route', 'Farm', 'Grocer', 'End of Route'])
  expect(items[1]).toMatchObject({
    RouteID: 4711,
    WorkName: '1',
    JobLocationBased: 5,
    RouteDetailID: 100000000,
  })
})

test('a day that nobody has sent begins with it', () => {
  // The first two items are the start and end of the 10th. The made day of the 11th gets one route
  // id for all its items: one above the highest in use, and never below the phone's own range,
  // hence 100000000 and not 4712.
  const items = apply(day(), { ...added, stoptime: at(11, 12) })
  expect(namesOf(items.slice(2))).toEqual(['Start of Route', 'Farm', 'End of Route'])
  expect(new Set(items.slice(2).map(({ RouteID }) => RouteID))).toEqual(new Set([100000000]))
})

test('what the list holds already is not changed again', () => {
  const changes: RouteChange[] = [
    added,
    { type: 'R', stoptime: 0, stopID: 501 },
    { type: 'U', stoptime: 0, stopID: 100000000, newTime: '15:00:00' },
  ]
  const once = apply(day(stop('Grocer', at(10, 8), 501)), ...changes)
  expect(once.map(({ JobName, ScheduleDate }) => `${formatDate(ScheduleDate, 'HH:mm')} ${JobName}`)).toEqual([
    '00:00 Start of Route',
    '15:00 Farm',
    '23:00 End of Route',
  ])
  // A second pass finds the farm by its id and doesn't add it, finds no stop 501 to remove, and
  // sets 15:00 again from the route day, not from the time reached so far.
  expect(apply(once, ...changes)).toEqual(once)
})

test.each([
  { stops: [], due: '07:00' },
  { stops: [stop('Grocer', at(10, 9, 30)), stop('Yesterday', at(9, 20))], due: '10:00' },
  // 24:00 would be the next day's.
  { stops: [stop('Dairy', at(10, 23, 15))], due: '23:59' },
])('the next stop is due at $due', ({ stops, due }) => {
  expect(formatDate(timeOfNextStop(day(...stops), at(10, 0)), 'HH:mm')).toBe(due)
})
