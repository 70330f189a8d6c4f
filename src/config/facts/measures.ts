import { KM_CONV } from '../../core/text/units.ts'
import { configNumber } from '../settings.ts'

type Form = 'capital' | undefined

const isMetric = () => configNumber('METRIC') !== 0

/** Miles times this is what the driver reads: miles, or kilometres. */
export const getMetricMultiplier = () => (isMetric() ? KM_CONV : 1)

/** From miles to the whole miles or kilometres that the driver reads. */
export const convertOdometerToCountry = (miles: number) => Math.round(miles * getMetricMultiplier())
/** From the miles or kilometres that the driver typed to whole miles. */
export const convertOdometerToMiles = (typed: number) => Math.round(typed / getMetricMultiplier())

export function getDistText(form?: Form): string {
  if (isMetric()) return form ? 'KM' : 'km'
  return form ? 'Miles' : 'miles'
}

export function getVolumeText(form?: Form): string {
  const text = isMetric() ? 'Liters' : 'Gallons'
  return form ? text : text.toLowerCase()
}
