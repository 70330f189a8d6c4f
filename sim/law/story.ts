import { type Case, differences } from './differences.ts'
import type { Difference } from './gauges.ts'
import { DAY, type Log, storyText } from './log.ts'
import { shrunk } from './shrink.ts'

/** A difference in the simplest log that shows it, a line for each day from the first work on. */
export function storyOf(found: Case, { sort }: Difference): string {
  const { log, ago, book } = shrunk(found, sort)
  const { detail } = differences({ log, ago, book }).find((difference) => difference.sort === sort)!
  const days = daysOf(log)
  const lines = days.map((day, index) => `${index === days.length - 1 - ago ? '  > ' : '    '}${day}`)
  return [`${book.name}: ${sort}: ${detail()}`, ...lines].join('\n')
}

function daysOf(log: Log): string[] {
  const dayOf = (index: number) => storyText(log.slice(index * DAY, (index + 1) * DAY))
  const count = Math.ceil(log.length / DAY)
  const days = Array.from({ length: count }, (_, index) => dayOf(index))
  return days.slice(days.findIndex((day) => day !== dayOf(0)))
}
