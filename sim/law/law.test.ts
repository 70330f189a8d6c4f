import { expect, test } from 'vitest'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { type Case, differences, RULE_BOOKS } from './differences.ts'
import { DAYS_BEFORE, fortnight } from './driver.ts'
import { DAY } from './log.ts'
import { storyOf } from './story.ts'

/** How often the driver looks at his hours in a day. */
const MOMENTS = 3

test.each(seeds('1-16'))('app and law say the same of each day in a fortnight (%i)', (seed) => {
  const random = randomFrom(seed)
  const book = random.oneOf(RULE_BOOKS)
  const log = fortnight(random, book.law)
  const stories = new Map<string, string>()
  for (let midnight = DAYS_BEFORE * DAY; midnight < log.length - DAY; midnight += DAY) {
    const until = () => 1 + random.below(DAY - 1)
    const moments = Array.from({ length: MOMENTS }, () => log.slice(0, midnight + until()))
    const cases: Case[] = [
      ...moments.map((known) => ({ log: known, ago: 0, book })),
      // What he does today can make yesterday lawful.
      { log: log.slice(0, midnight + DAY + until()), ago: 1, book },
      { log: log.slice(0, midnight + 2 * DAY), ago: 1, book },
      // So can a full rest that ends days later, or its lack make it unlawful.
      { log: log.slice(0, midnight + 4 * DAY), ago: 3, book },
    ]
    for (const found of cases)
      for (const difference of differences(found))
        if (!stories.has(difference.sort)) stories.set(difference.sort, storyOf(found, difference))
  }
  expect([...stories.values()].join('\n')).toBe('')
})
