import { expect, test } from 'vitest'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { type Case, type Difference, differences, RULE_BOOKS } from './differences.ts'
import { DAYS_BEFORE, fortnight } from './driver.ts'
import { DAY, dayText, type Log } from './log.ts'
import { shrunk } from './shrink.ts'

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

test.each(seeds('1-20'))('law and app agree on each day of a driver’s fortnight (%i)', (seed) => {
  const random = randomFrom(seed)
  const book = random.oneOf(RULE_BOOKS)
  const log = fortnight(random, book.law)
  const stories = new Map<string, string>()
  for (let midnight = DAYS_BEFORE * DAY; midnight < log.length - DAY; midnight += DAY) {
    const cases: Case[] = [
      { log: log.slice(0, midnight + 2 * DAY), ago: 1, book },
      { log: log.slice(0, midnight + 1 + random.below(DAY)), ago: 0, book },
    ]
    for (const found of cases)
      for (const difference of differences(found))
        if (!stories.has(difference.sort)) stories.set(difference.sort, story(found, difference))
  }
  expect([...stories.values()].join('\n')).toBe('')
})
