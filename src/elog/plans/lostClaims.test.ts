import { expect, test } from 'vitest'
import {
  BY_DRIVER,
  CERTIFIED,
  type NewElogRow,
  OFF_DUTY,
  ON_DUTY,
  RECORDED,
} from '../../records/log/elogRow.ts'
import { assumed, isAssumed, said } from '../rows/claim.ts'
import { newRow } from '../rows/newRow.ts'
import { at, DAY } from '../testing/testLog.ts'
import { withLostClaims } from './lostClaims.ts'

const row = (status: number, from: string, until: string, other: Partial<NewElogRow> = {}) =>
  newRow({ status, logdate: DAY, starttime: at(from), endtime: at(until), ...other })

/** This phone has told work since six. The carrier has heard it until nine. */
const OWN = [said(row(ON_DUTY, '6', '13', { uploaded: at('9') }), at('6'))]
const WORK = row(ON_DUTY, '6', '9')

test.each<{ so: string; copy: NewElogRow[]; isFilled: boolean }>([
  { so: 'where the carrier last heard this phone', copy: [row(OFF_DUTY, '9', '12')], isFilled: true },
  { so: 'later', copy: [row(OFF_DUTY, '10', '12')], isFilled: false },
  {
    so: 'there, as his own entry',
    copy: [row(OFF_DUTY, '9', '12', { eventstatus: BY_DRIVER })],
    isFilled: false,
  },
  {
    so: 'there, on a day that he has signed',
    copy: [row(OFF_DUTY, '9', '12'), row(CERTIFIED, '0', '0')],
    isFilled: false,
  },
])('a rest without a claim that begins $so is assumed: $isFilled', ({ copy, isFilled }) => {
  const rest = withLostClaims([WORK, ...copy], OWN).find(({ status }) => status === OFF_DUTY)!
  expect(isAssumed(rest)).toBe(isFilled)
})

test('what this phone has told itself bears its claim again', () => {
  expect(withLostClaims([WORK], OWN)).toEqual([{ ...WORK, authority: OWN[0].authority }])
})

test('a claim that the carrier gives back stays', () => {
  const copy = [assumed(row(OFF_DUTY, '10', '12', { eventstatus: RECORDED }), at('6'))]
  expect(withLostClaims(copy, OWN)).toEqual(copy)
})
