import { expect, test } from 'vitest'
import { IN_YARD_MOVE, type MoveType } from '../../records/log/duty.ts'
import { BY_DRIVER, RECORDED } from '../../records/log/elogRow.ts'
import { getAuthority, setAuthority } from '../rows/authority.ts'
import { at, row, rowsOf, textOf } from '../testing/testLog.ts'
import { spliceDuty } from './spliceDuty.ts'

const splice = (day: string, move?: MoveType) => textOf(spliceDuty(rowsOf(day), row('on* 9-10'), move))

test.each([
  { where: 'rows only touch it', day: 'off 6-9, off 10-12', after: 'off 6-9, on* 9-10, off 10-12' },
  { where: 'it lies inside a row', day: 'off 8-12', after: 'off 8-9, on* 9-10, off* 10-12' },
  {
    where: 'the phone assumed a rest until he took it',
    day: 'off?8 8-12, off* 12-14',
    after: 'off 8-9, on* 9-10, off 10-12, off* 12-14',
  },
  { where: 'a row has its times', day: 'off 8-9, on* 9-10', after: 'off 8-9, on* 9-10' },
  { where: 'it overlaps two', day: 'off 8-9:30, sleep 9:30-11', after: 'off 8-9, on* 9-10, sleep 10-11' },
  { where: 'the driver entered driving', day: 'drive* 8-12', after: 'drive* 8-9, on* 9-10, drive* 10-12' },
  { where: 'a yard move lies', day: 'on 8-12, yard 8-12', after: 'on 8-9, yard 8-9, on* 9-10, on* 10-12' },
  {
    where: 'personal conveyance comes later in the same rest',
    day: 'off 0-24, pc 20-21',
    after: 'off 0-9, on* 9-10, off* 10-24, pc 20-21',
  },
  {
    where: 'one yard move lies over two duties',
    day: 'on 8-11, on* 11-12, yard 8-12',
    after: 'on 8-9, yard 8-9, on* 9-10, on* 10-11, on* 11-12, yard 11-12',
  },
])('an hour on duty at 9, where $where', ({ day, after }) => {
  expect(splice(day)).toBe(after)
})

test('a yard move cuts recorded driving, which stays recorded on both sides', () => {
  const after = 'drive 8-9, on* 9-10, yard 9-10, drive 10-12'
  expect(splice('drive 8-12', IN_YARD_MOVE)).toBe(after)
})

test('a new yard move leaves a later special move as short as it was', () => {
  const after = 'off 0-9, on* 9-10, yard 9-10, off* 10-24, pc 20-21'
  expect(splice('off 0-24, pc 20-21', IN_YARD_MOVE)).toBe(after)
})

test('both ends of a row keep its note, its exemptions and its waiting time', () => {
  const authority = setAuthority('', { waitTime: 'W', long16: 'S' })
  const told = { reason: 'Waiting at the well', authority }
  const ends = spliceDuty([row('off 8-12', told)], row('on* 9-10')).filter(({ status }) => status === 0)
  expect(ends.map(({ reason, authority }) => ({ reason, ...getAuthority(authority) }))).toEqual(
    Array(2).fill(expect.objectContaining({ reason: told.reason, waitTime: 'W', long16: 'S' })),
  )
})

test.each([
  { when: 'they are of one truck', trucks: [41, 41, 41], odometer: 200 },
  { when: 'he had another truck before', trucks: [43, 43, 41], odometer: 300 },
  { when: 'only the end of a drive did', trucks: [41, 41, 41], did: 'drive', odometer: 300 },
])(
  'the odometer comes from before the rows that gave way, when $when',
  ({ trucks, did = 'on', odometer }) => {
    const duties = rowsOf(`off 6-8, ${did} 8-9:30, off 9:30-11`).map((duty, place) => ({
      ...duty,
      odometer: 100 * place + 100,
      assetid: trucks[place],
    }))
    const rows = [row('violation 7-11'), ...duties]
    const spliced = spliceDuty(rows, row('on* 9-10', { assetid: 41 }))
    expect(spliced.find(({ eventstatus }) => eventstatus === 1)?.odometer).toBe(odometer)
  },
)

test.each([
  { duty: 'on* 9-10', eventstatus: BY_DRIVER },
  { duty: 'drive 9-10', eventstatus: RECORDED },
])('behind "$duty", what he did before goes on where he has come since', ({ duty, eventstatus }) => {
  const spliced = spliceDuty([row('off 8-12', { lat: '37.08' })], row(duty, { lat: '36.15' }))
  const behind = { lat: '36.15', eventstatus }
  expect(spliced.find(({ starttime }) => starttime === at('10'))).toMatchObject(behind)
})
