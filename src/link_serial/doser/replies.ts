// What the doser's texts tell. They come cut anywhere, and with whatever else it prints around them.
import type { Quor } from './quor.ts'

/** Field 3 is the doser's own unit. Its menu has a "Status=" too. */
const STATUS = /Status=\s*(\d+),\s*(\d+),\s*(\d+),[^,\n]*,\s*(\d+),\s*(\d+)/

export function readStatus(text: string): Partial<Quor> | undefined {
  const found = STATUS.exec(text)
  if (!found) return undefined
  const [doseStatus, additiveAvailableOunces, additiveAvailablePercent, fuelAmountToTreat, additiveLevel] =
    found.slice(1).map(Number)
  return {
    ...{ doseStatus, additiveAvailableOunces, additiveAvailablePercent },
    ...{ fuelAmountToTreat, additiveLevel },
  }
}

/** What the doser prints before a dose, as far as it has come. */
export function readReadings(text: string): Partial<Quor> {
  const temperature = /T=.(...)/.exec(text)?.[1]
  const level = /Level=([^%]{0,10}%)/.exec(text)?.[1]
  const unit = text.lastIndexOf('KL')
  return {
    ...(temperature && { temperature }),
    ...(level && { level }),
    ...(text.includes('Will Treat') &&
      unit >= 3 && { willTreat: `- Will Treat ${text.slice(unit - 3, unit + 2)}` }),
    ...(text.includes('Warning fill additive tank') && { levelMsg: ', Warning Fill Tank Soon' }),
  }
}

/** " 45%": the last one that it has told of this dose. */
export const readProgress = (text: string) => /Dosing.*?( ?\d+%)[^%]*$/s.exec(text)?.[1]

/** "Complete Dosing?" asks about an earlier dose, and "45% Complete" is only progress: neither counts. */
export const isDoseComplete = (text: string) => /(?<!\b\d?\d% {0,3})Complete(?! ?Dosing)/.test(text)
