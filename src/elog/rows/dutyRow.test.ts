import { expect, test } from 'vitest'
import { row } from '../testing/testLog.ts'
import { whereHeWas } from './dutyRow.ts'

const there = { odometer: 256_410, lat: '37.08', lon: '-94.51', city: 'Joplin', state: 'MO' }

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
