import { beforeEach, expect, test } from 'vitest'
import { HOUR } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { readRouteItem } from './readRouteItem.ts'

beforeEach(() => setHomeTimeZone(-6, false))

const june = (hour: number, minute = 0) => instantOf({ year: 2026, month: 6, day: 10, hour, minute })
const SENT = { ScheduleDate: '06/10/2026 07:30', RouteDetailID: 41 }

test('numbers and times come as texts', () => {
  const sent = {
    ...SENT,
    ScheduleDate: '06-10-2026 07:30',
    RouteDetailID: '41',
    JobID: null,
    JobLocationBased: '5',
    JobLat: '41.25',
    WorkName: 1,
    ItemStart: '2026-06-10 07:05:30',
    ItemDepart: '',
    ItemEnd: '0000-00-00 00:00:00',
    Document: '',
    Document2: null,
    Document3: 'https://carrier.example/invoice.pdf',
  }
  expect(readRouteItem(sent)).toMatchObject({
    routeDay: june(0),
    ScheduleDate: june(7, 30),
    RouteDetailID: 41,
    JobID: 0,
    JobLocationBased: 5,
    JobLat: 41.25,
    WorkName: '1',
    ItemStart: june(7, 5) + 30_000,
    ItemDepart: 0,
    ItemEnd: 0,
    documents: ['', 'https://carrier.example/invoice.pdf'],
  })
})

test.each([
  { corners: ['41.1,-95.2', '41.2,-95.2', '41.2,-95.1'], isFence: true },
  { corners: ['41.1,-95.2', '41.2', '41.2,-95.1'], isFence: false },
  { corners: 'none', isFence: false },
])('$corners as a fence', ({ corners, isFence }) => {
  expect(readRouteItem({ ...SENT, Polygon: corners })?.Polygon).toEqual(isFence ? corners : [])
})

test.each([undefined, 'x', [], { ...SENT, ScheduleDate: null }])('%j is no stop', (sent) => {
  expect(readRouteItem(sent)).toBeUndefined()
})

test('in the night when the clocks go back, the carrier repeats the time that the phone has told it', () => {
  const secondHalfPastOne = instantOf({ year: 2026, month: 11, day: 1, hour: 1, minute: 30 }) + HOUR
  const held = readRouteItem(SENT)!
  held.ItemArrive = secondHalfPastOne
  const sent = { ...SENT, ItemArrive: '2026-11-01 01:30:00' }
  expect(readRouteItem(sent, held)?.ItemArrive).toBe(secondHalfPastOne)
  expect(readRouteItem(sent)?.ItemArrive).toBe(secondHalfPastOne - HOUR)
})

test("what only the phone knows of a stop outlives the carrier's next word", () => {
  const held = {
    ...readRouteItem(SENT)!,
    StartJobLAT: 41.5,
    StartJobLONG: -95.5,
    outside100Nautical: june(12),
  }
  expect(readRouteItem({ ...SENT, JobLat: 0 }, held)).toMatchObject({
    JobLat: 41.5,
    JobLon: -95.5,
    outside100Nautical: june(12),
  })
})
