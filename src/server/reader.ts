// Strict readers for replies in which an unreadable value must not become 0, as `fields.ts` makes it: in a log, 0 is off duty.
import { objectOf } from './fields.ts'

/** Reads what the server sent. Undefined if it isn't such a value. */
export type Reader<Value> = (sent: unknown) => Value | undefined

/** Reads a whole number, or a text of its digits. */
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

/** The last instant that a JavaScript date can hold. */
const END_OF_TIME = 8.64e15

/** Reads an instant, in ms since the epoch. 0 is refused: the server sends it for "none". */
export const instant = such(whole, (time) => time > 0 && time < END_OF_TIME)

/** Reads a record with these fields. Undefined if one of them can't be read. */
export const fields =
  <Value extends object>(readers: { [Name in keyof Value]: Reader<Value[Name]> }): Reader<Value> =>
  (sent) => {
    const record = objectOf(sent)
    const read = Object.entries<Reader<unknown>>(readers).map(([name, read]) => [name, read(record[name])])
    return read.every(([, value]) => value !== undefined) ? Object.fromEntries(read) : undefined
  }

export const list =
  <Value>(read: Reader<Value>): Reader<Value[]> =>
  (sent) => {
    const entries = Array.isArray(sent) ? sent.map((entry) => read(entry)) : [undefined]
    return entries.every((entry) => entry !== undefined) ? (entries as Value[]) : undefined
  }
