import { expect, test } from 'vitest'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { setAuthority } from '../rows/authority.ts'
import { row, rowsOf, textOf } from '../testing/testLog.ts'
import { withDuty } from './withDuty.ts'

test.each([
  { what: 'goes on', day: 'on 8-10', duty: 'on 10-10:01', after: 'on 8-10:01' },
  { what: 'meets a later one', day: 'on 11-12', duty: 'on 10-11', after: 'on 10-12' },
  { what: 'closes a hole', day: 'on 8-9, on 10-11', duty: 'on 9-10', after: 'on 8-11' },
  { what: 'is entered by the driver', day: 'on 8-10', duty: 'on* 10-11', after: 'on 8-10, on* 10-11' },
  { what: 'is another', day: 'on 8-10', duty: 'off 10-11', after: 'on 8-10, off 10-11' },
  {
    what: 'follows a yard move',
    day: 'on 8-10, yard 8-10',
    duty: 'on 10-11',
    after: 'on 8-10, yard 8-10, on 10-11',
  },
  { what: 'meets recorded driving', day: 'drive 8-10', duty: 'off* 9:30-11', after: 'drive 8-10' },
  { what: 'is there already', day: 'off* 8-10', duty: 'off* 8-10', after: 'off* 8-10' },
])('a duty that $what', ({ day, duty, after }) => {
  expect(textOf(withDuty(rowsOf(day), row(duty), NO_MOVE))).toBe(after)
})

test.each<{ day: string; duty: string; moveType?: MoveType; after: string }>([
  { day: 'on 8-10, yard 8-10', duty: 'on 10-11', moveType: IN_YARD_MOVE, after: 'on 8-11, yard 8-10' },
  { day: 'off 8-10', duty: 'off 10-11', moveType: IN_PERSONAL_CONVEYANCE, after: 'off 8-10, off 10-11' },
  { day: 'on 8-10', duty: 'on 10-11', moveType: undefined, after: 'on 8-10, on 10-11' },
])('$day and $duty under move $moveType', ({ day, duty, moveType, after }) => {
  expect(textOf(withDuty(rowsOf(day), row(duty), moveType))).toBe(after)
})

test('one that goes on keeps the place, the odometer and the note of its beginning', () => {
  const begun = row('on 8-10', { city: 'Laredo', odometer: 1200, reason: 'Loading' })
  const [grown] = withDuty(
    [begun],
    row('on 10-11', { city: 'Cotulla', odometer: 1300, reason: 'Loading' }),
    NO_MOVE,
  )
  expect(grown).toEqual({ ...begun, endtime: row('on 10-11').endtime })
})

test('waiting time and plain duty stay apart', () => {
  const waiting = row('on 8-10', { authority: setAuthority('', { waitTime: 'W' }) })
  expect(withDuty([waiting], row('on 10-11'), NO_MOVE)).toHaveLength(2)
})

test('driving in the next truck is a record of its own', () => {
  const driven = row('drive 8-10', { assetid: 41 })
  const goesOn = (assetid: number) => textOf(withDuty([driven], row('drive 10-10:01', { assetid }), NO_MOVE))
  expect([41, 0, 43].map(goesOn)).toEqual(['drive 8-10:01', 'drive 8-10:01', 'drive 8-10, drive 10-10:01'])
})

test.each([
  { duty: 'drive', truck: 41 },
  { duty: 'on', truck: 0 },
])('who learns his truck in a duty "$duty" had truck $truck since its beginning', ({ duty, truck }) => {
  const begun = row(`${duty} 8-10`, { assetid: 0 })
  const [grown] = withDuty([begun], row(`${duty} 10-10:01`, { assetid: 41 }), NO_MOVE)
  expect(grown.assetid).toBe(truck)
})
