import { expect, test } from 'vitest'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { difference, RULE_BOOKS, today } from './differences.ts'
import { DAYS_BEFORE, fortnight } from './driver.ts'
import { DAY, dayText, type Log } from './log.ts'

const story = (log: Log) => {
  const days = []
  for (let midnight = 0; midnight < log.length; midnight += DAY) days.push(dayText(log, midnight))
  const from = days.findIndex((day) => day !== 'off 0-24')
  return days.slice(from).join('\n')
}

test.each(seeds('1-20'))('fortnight %i', (seed) => {
  const random = randomFrom(seed)
  const book = random.oneOf(RULE_BOOKS)
  const log = fortnight(random, book.law)
  const found = []
  for (let midnight = DAYS_BEFORE * DAY; midnight < log.length - DAY; midnight += DAY) {
    const past = log.slice(0, midnight + 2 * DAY)
    const now = log.slice(0, midnight + 1 + random.below(DAY))
    found.push(
      ...difference(past, midnight, book).map((text) => ({ text, log: past })),
      ...difference(now, today(now), book).map((text) => ({ text, log: now })),
    )
  }
  if (found.length > 0) throw new Error(`${book.name}\n${found.map(({ text, log }) => `${text}\n${story(log).split('\n').slice(-3).join('\n')}`).join('\n')}`)
  expect(found).toEqual([])
})
