import { CUSTOMER, YARD } from '../carrier/places.ts'
import { type Known, placeAt } from '../rounds/office.ts'
import { beside, HOME, type Spot } from '../rounds/roads.ts'

/** Metres north and east of the yard. */
export const PLACES: Record<string, Spot> = {
  'the yard': HOME,
  home: beside(HOME, -5000, 2000),
  'the mill': beside(HOME, 7000, 1000),
  'the store': beside(HOME, 11_000, 7000),
  'the port': beside(HOME, 2000, 15_000),
}

export const CUSTOMERS = ['the mill', 'the store', 'the port']

/** As the carrier lists them. */
export const LISTED: Known[] = ['the yard', ...CUSTOMERS].map((name, number) =>
  placeAt(number + 1, PLACES[name], number ? CUSTOMER : YARD, PLACES[name], name),
)
