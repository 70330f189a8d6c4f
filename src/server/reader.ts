// For what must not be guessed at: `fields.ts` makes 0 of the unreadable, and in a log 0 is off duty.
import { objectOf } from './fields.ts'

/** Makes a value of what the server sent, or refuses it with undefined. */
export type Reader<Value> = (sent: unknown) => Value | undefined

/** A whole number, or its digits as a text. */
export const whole: Reader<number> = (sent) => {
  const number = typeof sent === 'string' && /^-?\d+$/.test(sent) ? Number(sent) : sent
  return Number.isSafeInteger(number) ? (number as number) : undefined
}

export const such =
  <Value>(read: Reader<Value>, isRight: (value: Value) => boolean): Reader<Value> =>
  (sent) => {
    const value = read(sent)
    return value !== undefined && isRight(value) ? value : undefined
  }

/** The last instant that a date can tell. */
const END_OF_TIME = 8.64e15

/** In ms since the epoch. 0 is how "none" travels. */
export const instant = such(whole, (time) => time > 0 && time < END_OF_TIME)

/** These fields of a record: all of them, or nothing. */
export const fields =
  <Value extends object>(readers: { [Name in keyof Value]: Reader<Value[Name]> }): Reader<Value> =>
  (sent) => {
    const record = objectOf(sent)
    const read = Object.entries<Reader<unknown>>(readers).map(([name, read]) => [name, read(record[name])])
    return read.every(([, value]) => value !== undefined) ? Object.fromEntries(read) : undefined
  }

/** All of its entries, or nothing. */
export const list =
  <Value>(read: Reader<Value>): Reader<Value[]> =>
  (sent) => {
    const entries = Array.isArray(sent) ? sent.map((entry) => read(entry)) : [undefined]
    return entries.every((entry) => entry !== undefined) ? (entries as Value[]) : undefined
  }
