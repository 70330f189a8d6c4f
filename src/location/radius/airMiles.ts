// The exemptions count in air miles, the distances of the app in statute miles.
import { new2020Rules } from '../../config/facts/ruleChoices.ts'

const AIR_MILE = 1.15078

export const airMiles = (miles: number) => Math.round(miles / AIR_MILE)

/** In statute miles, as the two below. */
export const AIR_MILES_150 = 172.5
const AIR_MILES_100 = 115.08

/** The short-haul radius, which the rules of 2020 made larger. */
export const shortHaulMiles = () => (new2020Rules() ? AIR_MILES_150 : AIR_MILES_100)
