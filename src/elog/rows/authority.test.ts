import { expect, test } from 'vitest'
import { getAuthority, setAuthority } from './authority.ts'

test.each([
  { text: '', change: { moveType: 2 }, becomes: '|||||||||2||' },
  { text: '17|40', change: { direction: 'Laredo, TX' }, becomes: '17|40|||||||Laredo, TX|||' },
  { text: '', change: { direction: 'A|B', moveType: 1 }, becomes: '||||||||A B|1||' },
  { text: '17|40', change: { jobid: '', dist: null }, becomes: '|40||||||||||' },
  { text: 'a|b|c|d|e|f|g|h|i|j|k|l|more', change: {}, becomes: 'a|b|c|d|e|f|g|h|i|j|k|l|more' },
])('"$text" with $change becomes "$becomes"', ({ text, change, becomes }) => {
  expect(setAuthority(text, change)).toBe(becomes)
})

test('slots that the text doesn’t reach are empty', () => {
  expect(getAuthority('17|40')).toMatchObject({ jobid: '17', dist: '40', waitTime: '', scraExempt: '' })
  expect(getAuthority(null).jobid).toBe('')
})
