import { calendarOf } from '../../core/time/clock.ts'
import { eventCheckValue } from './checkValues.ts'
import { plainText, withoutCommas } from './plainText.ts'

export type Field = string | number

/** A record of the file, still without its line check value. No field can bring a comma or a line end into it. */
export const recordOf = (fields: Field[]): string =>
  fields.map((field) => withoutCommas(plainText(String(field)))).join(',')

/** A record of an event: its last field is a check value of its own. */
export function eventOf(fields: Field[]): string {
  const event = recordOf(fields)
  return `${event},${eventCheckValue(event)}`
}

export const sequenceId = (number: number) => number.toString(16).toUpperCase()

/** MMDDYY, by the home terminal's clock. */
export function convertToEventDate(time: number): string {
  const { month, day, year } = calendarOf(time)
  return [month, day, year % 100].map((part) => String(part).padStart(2, '0')).join('')
}
