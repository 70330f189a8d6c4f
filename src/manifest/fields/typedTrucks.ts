import { dayDelta } from '../../core/time/clock.ts'
import type { DayEvent } from '../../elog/day/dayEvents.ts'

/** An edit of the manifest, as `editEvents` tells it to the office. */
const CHANGE = /^(?!Trailer )\S+ Number changed from (.*) to /
const NO_NUMBER = 'NONE'

/**
 * The trucks of a day in the lite edition. Its log knows one truck, and the driver types the number of each that he takes: his edits of that
 * day tell when. The `last` one keeps the log's id, the others get ids of their own.
 */
export function typedTrucks(day: number, events: DayEvent[], id: number, last: string) {
  const left = events.flatMap(({ eventTime, msg }) => {
    const [, number] = CHANGE.exec(msg) ?? []
    // What he changes later corrects that day, and is no other truck.
    const isTaken = number && number !== NO_NUMBER && eventTime < dayDelta(day, 1)
    return isTaken ? [{ at: eventTime, number }] : []
  })
  const numbers = [...new Set([last, ...left.map(({ number }) => number)])]
  // The id -1 stands for an unknown truck.
  const idOf = (number: string) => (number === last ? id : -1 - numbers.indexOf(number))
  return {
    truckAt: (time: number) => idOf(left.find(({ at }) => time < at)?.number ?? last),
    names: new Map(numbers.map((number) => [idOf(number), number])),
  }
}
