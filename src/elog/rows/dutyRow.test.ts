import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../config/settings.ts'
import { resetRecords } from '../../core/record.ts'
import { AS_BREAK, AS_ITSELF, AS_WAITING } from '../../records/log/duty.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { type GpsPoint, setGpsPoints } from '../../records/route/gpsList.ts'
import { notePause, setLastPosition } from '../../records/route/lastPosition.ts'
import { type Manifest, routeData } from '../../records/route/routeData.ts'
import { at, DAY, row, rowsOf } from '../testing/testLog.ts'
import { countsAsIn } from './authority.ts'
import { dutyRow, isElsewhere, placeAt, placedIn, truckAt, whereHeWas } from './dutyRow.ts'

const there = { odometer: 256_410, lat: '37.08', lon: '-94.51', city: 'Joplin', state: 'MO' }
const NOW = { lat: 36.15, lon: -95.99 }
const now = { lat: '36.15', lon: '-95.99' }

beforeEach(() => {
  resetRecords()
  setLastPosition({ ...NOW, at: at('20') })
})

test.each([
  {
    told: 'a rest in his truck',
    duty: row('off 8-9', { assetid: 41, ...there }),
    where: { assetid: 41, ...there },
  },
  { told: 'a drive', duty: row('drive 8-9', { assetid: 41, ...there }), where: {} },
  { told: 'a rest without a truck', duty: row('off 8-9', there), where: {} },
  { told: 'nothing', duty: undefined, where: {} },
])('what he tells later of a time for which the log has $told', ({ duty, where }) => {
  expect(whereHeWas(duty)).toEqual(where)
})

test.each([
  { says: 'nothing more', more: {}, holds: { ...now, odometer: 256_410, reason: '' }, counts: AS_ITSELF },
  {
    says: 'where, why and with which odometer',
    more: { lat: 37.08, lon: -94.51, odometer: 256_400, reason: 'Fuel' },
    holds: { lat: '37.08', lon: '-94.51', odometer: 256_400, reason: 'Fuel' },
    counts: AS_ITSELF,
  },
  {
    says: 'that he waited at a well',
    more: { countsAs: AS_WAITING } as const,
    holds: now,
    counts: AS_WAITING,
  },
  { says: 'that it was his break', more: { countsAs: AS_BREAK } as const, holds: now, counts: AS_BREAK },
])('a duty of which the driver says $says', ({ more, holds, counts }) => {
  Object.assign(routeData, { routeODEnd: 256_410 })
  const span = { starttime: at('9'), endtime: at('10') }
  const made = dutyRow({ status: ON_DUTY, ...span, city: '', state: '', assetid: 41, ...more })
  expect(made).toMatchObject(holds)
  expect(countsAsIn(made.authority)).toBe(counts)
})

/** The minute of the day at which the phone was there. */
type Seen = [clock: string, lat: number]

test.each<{ when: string; track: Seen[]; pause?: Seen; isOlderRule?: boolean; lat: string }>([
  { when: 'nothing was tracked', track: [], lat: '36.15' },
  {
    when: 'he had come home in that minute',
    track: [
      ['17:02.8', 37.1],
      ['17:03.8', 37.2],
      ['17:05', 37.3],
    ],
    lat: '37.2',
  },
  {
    when: 'his phone fell asleep in the minute before, and woke elsewhere',
    track: [
      ['16:58', 37.1],
      ['17:07', 37.3],
    ],
    pause: ['17:02.5', 37.2],
    lat: '37.2',
  },
  {
    when: 'his phone fell asleep before it knew a place',
    track: [['17:07', 37.3]],
    pause: ['17:02.5', 0],
    lat: '37.3',
  },
  { when: 'the last known position is nearer in time', track: [['13', 37.1]], lat: '36.15' },
  {
    when: 'the day is kept under the older recorder rule',
    track: [['17:03', 37.1]],
    isOlderRule: true,
    lat: '36.15',
  },
])('where the truck was at 17:03, when $when', ({ track, pause, isOlderRule, lat }) => {
  if (isOlderRule) setConfigID('ALLOW_DRIVE_UPDATE', 1)
  if (pause) notePause(at(pause[0]), { lat: pause[1], lon: -94 }, 0)
  setGpsPoints(track.map(([clock, lat]) => ({ ts: at(clock), lat, lon: -94 }) as GpsPoint))
  expect(placeAt(at('17:03')).lat).toBe(lat)
})

test.each([
  { under: 'a rest whose place he has left since', rest: there, seen: '20', lat: there.lat },
  { under: 'a rest in which the phone was seen only later', rest: there, seen: '11', lat: there.lat },
  { under: 'a rest that began after the last known position', rest: there, seen: '6', lat: there.lat },
  { under: 'a rest in which the phone was seen', rest: there, seen: '8', lat: '36.15' },
  { under: 'a rest without a place', rest: {}, seen: '20', lat: '36.15' },
  { under: 'nothing', rest: undefined, seen: '20', lat: '36.15' },
])('on duty 9-10, entered over $under, was at $lat', ({ rest, seen, lat }) => {
  setLastPosition({ at: at(seen) })
  expect(placedIn(rest ? [row('off 7-12', rest)] : [], row('on 9-10', now)).lat).toBe(lat)
})

test('he was in the truck that his log names, or else in the last one of that day', () => {
  routeData.manifest[DAY] = { RouteTracktorID: 43 } as Manifest
  const [rest, drive] = rowsOf('off 0-6, drive 6-8')
  const rows = [rest, { ...drive, assetid: 41 }]
  expect([truckAt(rows, at('5')), truckAt(rows, at('7')), truckAt(rows, at('9'))]).toEqual([43, 41, 43])
})

test('a truck that has moved on is elsewhere', () => {
  expect([isElsewhere(row('off 8-9', there)), isElsewhere(row('off 8-9', now))]).toEqual([true, false])
})
