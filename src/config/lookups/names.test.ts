import { expect, test } from 'vitest'
import { nameCityState } from './names.ts'

test.each([
  ['Joplin', 'MO', 'Yard - Joplin, MO'],
  ['Joplin', '', 'Yard - Joplin, '],
  ['', 'MO', 'Yard - MO'],
  ['', '', 'Yard'],
])('a location in "%s", "%s" is listed as "%s"', (JobCity, JobState, label) => {
  expect(nameCityState({ JobName: 'Yard', JobCity, JobState })).toBe(label)
})
