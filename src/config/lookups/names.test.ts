import { expect, test } from 'vitest'
import { nameCityState, townOf } from './names.ts'

test.each([
  ['Joplin', 'MO', 'Yard - Joplin, MO'],
  ['Joplin', '', 'Yard - Joplin, '],
  ['', 'MO', 'Yard - MO'],
  ['', '', 'Yard'],
])('a location in "%s", "%s" is listed as "%s"', (JobCity, JobState, label) => {
  expect(nameCityState({ JobName: 'Yard', JobCity, JobState })).toBe(label)
})

test.each([
  ['Joplin', 'MO', 'Joplin, MO'],
  ['', 'MO', 'MO'],
  ['', '', ''],
])('the town of a stop in "%s", "%s" reads "%s"', (JobCity, JobState, town) => {
  expect(townOf({ JobCity, JobState })).toBe(town)
})
