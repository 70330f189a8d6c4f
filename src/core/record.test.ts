import { expect, test } from 'vitest'
import { record, resetRecords } from './record.ts'

test('a reset brings back the first values, also of lists and of what was added', () => {
  const route = record<{ stops: string[]; id?: number }>(() => ({ stops: ['yard'] }))
  route.stops.push('mill')
  route.id = 7
  resetRecords()
  expect(route).toEqual({ stops: ['yard'] })
})
