import { expect, test } from 'vitest'
import { at } from '../../elog/testing/testLog.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, OFF_DUTY, ON_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import { type Circumstances, checkEdit, type Edit } from './checkEdit.ts'

const driven = (start: string, end: string, eventstatus = RECORDED) => ({
  status: DRIVING as typeof DRIVING,
  eventstatus,
  startTime: at(start),
  endTime: at(end),
})
const AROUND: Circumstances = {
  now: at('14:20') + 35_000,
  items: [driven('6', '8'), driven('8', '9', BY_DRIVER)],
  isAOBRD: false,
  allowsPersonalDriving: false,
  personalKm: { driven: 0, allowed: 75 },
  lacksDevice: false,
}
type Wish = Omit<Edit, 'start' | 'end'>
const ON: Wish = { status: ON_DUTY, moveType: NO_MOVE, city: 'Tulsa', state: 'OK' }
const OFF: Wish = { ...ON, status: OFF_DUTY }
const YARD: Wish = { ...ON, moveType: IN_YARD_MOVE }
const PERSONAL: Wish = { ...OFF, moveType: IN_PERSONAL_CONVEYANCE }

test.each<{ is: string; from?: string; to?: string; edit: Wish; around?: object; becomes: string }>([
  { is: 'work in the past', edit: ON, becomes: '10-12' },
  { is: 'work that goes on', from: '10', to: '16', edit: ON, becomes: '10-14:20' },
  { is: 'work to come', from: '15', to: '16', edit: ON, becomes: 'lies ahead' },
  { is: 'work that only begins', from: '14:20', to: '16', edit: ON, becomes: 'lies ahead' },
  { is: 'rest until midnight', from: '10', to: '24', edit: OFF, becomes: '10-24' },
  { is: 'rest that only begins', from: '14:20', to: '24', edit: OFF, becomes: '14:20-24' },
  { is: 'rest up to the next quarter', from: '10', to: '14:30', edit: OFF, becomes: '10-14:30' },
  { is: 'rest until this evening', from: '10', to: '16', edit: OFF, becomes: 'lies ahead' },
  // At 14:20 he corrects 6:10 to 6:30, and picks PM in place of AM.
  { is: 'rest to come', from: '18:10', to: '18:30', edit: OFF, becomes: 'lies ahead' },
  { is: 'work over recorded driving', from: '7', edit: ON, becomes: 'driving stands' },
  { is: 'a yard move over it', from: '7', edit: YARD, becomes: 'driving stands' },
  { is: 'work up to it', from: '5', to: '6', edit: ON, becomes: '5-6' },
  { is: 'work over driving that he entered', from: '8', edit: ON, becomes: '8-12' },
  { is: 'work over it on an AOBRD day', from: '7', edit: ON, around: { isAOBRD: true }, becomes: '7-12' },
  { is: 'a personal trip over it', from: '7', edit: PERSONAL, becomes: 'driving stands' },
  {
    is: 'one that the carrier allows',
    from: '7',
    edit: PERSONAL,
    around: { allowsPersonalDriving: true },
    becomes: '7-12',
  },
  {
    is: 'rest over it, where only personal trips may',
    from: '7',
    edit: OFF,
    around: { allowsPersonalDriving: true },
    becomes: 'driving stands',
  },
  {
    is: 'a personal trip on a day that had enough',
    edit: PERSONAL,
    around: { personalKm: { driven: 76, allowed: 75 } },
    becomes: 'too far in person',
  },
  { is: 'a yard move', edit: YARD, around: { lacksDevice: true }, becomes: 'yard without device' },
  {
    is: 'a personal trip',
    edit: PERSONAL,
    around: { lacksDevice: true },
    becomes: 'personal without device',
  },
  { is: 'work nowhere', edit: { ...ON, state: ' ' }, becomes: 'no location' },
])('$is: $becomes', ({ from = '10', to = '12', edit, around, becomes }) => {
  const answer = checkEdit({ ...edit, start: at(from), end: at(to) }, { ...AROUND, ...around })
  const [start, end] = becomes.split('-')
  expect(answer).toEqual(end ? { start: at(start), end: at(end) } : becomes)
})
