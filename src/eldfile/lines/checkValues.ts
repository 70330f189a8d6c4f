import { singleHexVal } from '../../core/bytes/bytes.ts'
import { circularLeftShift3 } from '../../core/eldValues.ts'

const LINE = 0x96
const EVENT = 0xc3
const FILE = 0x969c

const ZERO = 48
const COUNTED = /[1-9A-Za-z]/g

/** Letters and digits count with their character code less 48. All other characters count nothing. */
function checkValue(text: string, mask: number): number {
  let sum = 0
  for (const [character] of text.matchAll(COUNTED)) sum += character.charCodeAt(0) - ZERO
  return circularLeftShift3(sum & 0xff) ^ mask
}

export const lineCheckValue = (line: string): number => checkValue(line, LINE)
export const eventCheckValue = (event: string): string => singleHexVal(checkValue(event, EVENT))

/** `lineSum`: the sum of all line check values. Each of its two bytes is shifted by itself. */
export function fileCheckValue(lineSum: number): string {
  const shifted = (circularLeftShift3((lineSum >> 8) & 0xff) << 8) | circularLeftShift3(lineSum & 0xff)
  return (shifted ^ FILE).toString(16).toUpperCase().padStart(4, '0')
}
