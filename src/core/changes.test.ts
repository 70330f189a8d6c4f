/*
 * Joins copies of a small vehicle record, with and without a known agreement, and checks field by
 * field whose value is kept.
 */
import { expect, test } from 'vitest'
import { joinFields } from './changes.ts'

const agreed = { truck: 118, trailer: 7, document: '' }

test.each([
  { when: 'nobody has changed anything', joined: agreed },
  {
    when: 'each has changed something else',
    mine: { document: 'BOL 1' },
    theirs: { truck: 207 },
    joined: { truck: 207, trailer: 7, document: 'BOL 1' },
  },
  {
    when: 'both have changed the same',
    mine: { truck: 124 },
    theirs: { truck: 207, trailer: 0 },
    joined: { truck: 124, trailer: 0, document: '' },
  },
])('the vehicle, where $when', ({ mine, theirs, joined }) => {
  const copies = { agreed, mine: { ...agreed, ...mine }, theirs: { ...agreed, ...theirs } }
  expect(joinFields(copies, 'mine')).toEqual(joined)
})

// An unknown agreement compares as nothing, and so do 0 and an empty text. Their trailer 0
// therefore counts as unchanged and our 7 stays, while trucks 118 and 207 both count as changed,
// so `theirs` decides.
test('where nobody knows on what they agreed, the stronger one counts, as far as it says anything', () => {
  const copies = { agreed: undefined, mine: agreed, theirs: { truck: 207, trailer: 0, document: '' } }
  expect(joinFields(copies, 'theirs')).toEqual({ truck: 207, trailer: 7, document: '' })
})
