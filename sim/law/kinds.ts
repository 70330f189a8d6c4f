import type { Kind } from './judge.ts'

const KINDS: [RegExp, Kind][] = [
  [/^Less than 10 Hours Off Duty/, 'off duty'],
  [/^14 Day /, 'day off'],
  [/ Day Violation/, 'day'],
  [/ Week /, 'cycle'],
  [/ Break /, 'break'],
  [/ (Shift|Driving|On Duty) Violation/, 'shift'],
]

/** The law's rule that a violation's text is about. */
export const kindOf = (text: string): Kind => KINDS.find(([form]) => form.test(text))![1]
