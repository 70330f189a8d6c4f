import { getUserKey } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import { calendarOf, dayDelta, homeZoneOf, instantOf, todayMidnight } from '../../core/time/clock.ts'
import { wholeNumber } from '../../core/values.ts'

/** Reads an order of the support, which comes as a message: `!!CMD|code|...`. */
export function readCommand(message: string): { code: number; fields: string[] } | undefined {
  const [, number, ...fields] = message.split('|')
  const code = wholeNumber(number)
  return code === undefined ? undefined : { code, fields }
}

/** Undefined if the text isn't Base64. */
export function decodeText(base64 = ''): string | undefined {
  try {
    return new TextDecoder().decode(stringToBytes(atob(base64))) || undefined
  } catch {
    return undefined
  }
}

/** The fields of an order that names its date and a driver's key. Undefined if it isn't from today, or for another driver. */
export function readOrder(base64?: string): string[] | undefined {
  const [seconds, key, ...fields] = decodeText(base64)?.split('|') ?? []
  const givenAt = ((wholeNumber(seconds) ?? Number.NaN) + build.commandEpoch) * SECOND
  const isOfToday = givenAt > todayMidnight() && givenAt < dayDelta(todayMidnight(), 1)
  return isOfToday && key !== '' && key === getUserKey() ? fields : undefined
}

/** The log day of a date that somebody at the support has typed: "6/10/2026" or "June 10, 2026". */
export function dayOfDate(date = ''): number | undefined {
  const asUtc = Date.parse(`${date} GMT`)
  return Number.isNaN(asUtc) ? undefined : instantOf(dateOf(asUtc))
}

function dateOf(asUtc: number) {
  const { year, month, day } = calendarOf(asUtc, homeZoneOf(0, true))
  return { year, month, day }
}
