import { expect, test } from 'vitest'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { type Case, type Difference, differences, RULE_BOOKS } from './differences.ts'
import { DAYS_BEFORE, fortnight } from './driver.ts'
import { DAY, dayText, type Log } from './log.ts'
import { shrunk } from './shrink.ts'

/** How often the driver looks at his hours in a day. */
const MOMENTS = 3

function daysOf(log: Log): string {
  const days = []
  for (let midnight = 0; midnight < log.length; midnight += DAY) days.push(dayText(log, midnight))
  return days
    .slice(
      Math.max(
        0,
        days.findIndex((day) => day !== 'off 0-24'),
      ),
    )
    .join('\n  ')
}

function story(found: Case, { sort }: Difference): string {
  const { log, ago, book } = shrunk(found, sort)
  const { detail } = differences({ log, ago, book }).find((difference) => difference.sort === sort)!
  return `${book.name}, ${ago ? 'the day before the last' : 'the last day'}: ${sort}: ${detail}\n  ${daysOf(log)}`
}

test.each(seeds('1-16'))('law and app agree on each day of a driver’s fortnight (%i)', (seed) => {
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
    ]
    for (const found of cases)
      for (const difference of differences(found))
        if (!stories.has(difference.sort)) stories.set(difference.sort, story(found, difference))
  }
  expect([...stories.values()].join('\n')).toBe('')
})
