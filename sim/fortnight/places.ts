import { BORDER, CUSTOMER, YARD } from '../carrier/places.ts'
import { type Known, placeAt } from '../rounds/office.ts'
import { beside, HOME, type Spot } from '../rounds/roads.ts'

/** Metres north and east of the yard. */
export const PLACES: Record<string, Spot> = {
  'the yard': HOME,
  home: beside(HOME, -5000, 2000),
  'the mill': beside(HOME, 7000, 1000),
  'the store': beside(HOME, 11_000, 7000),
  'the port': beside(HOME, 2000, 15_000),
  'the quarry': beside(HOME, -9000, -6000),
  'the farm': beside(HOME, 4000, -12_000),
  /** Next door to the store. */
  'the market': beside(HOME, 11_000, 7090),
  // Two of them fill a day.
  'the far mill': beside(HOME, 160_000, -20_000),
  'the harbour': beside(HOME, 10_000, 240_000),
  'the mine': beside(HOME, -300_000, 40_000),
  /** There the other country's rules begin, wherever it lies. */
  'the border': beside(HOME, 6000, -5000),
  // Nobody waits for him there.
  'the diner': beside(HOME, 1000, 6500),
  'the scales': beside(HOME, -3000, 4500),
  "the quarry's old gate": beside(HOME, -9000, -5550),
  'the hotel': beside(HOME, -2000, 5000),
}

/** Side by side: a phone hears all devices there. */
export const placeInYard = (nth: number): Spot => beside(HOME, 0, nth * 6)

/** How fast a ferry or a tow truck carries a truck, in metres a second. */
export const CARRIED = 12

/** The customers to whom he may be sent on any day. */
export const NEAR = ['the mill', 'the store', 'the port', 'the quarry', 'the farm']

export const FAR = ['the far mill', 'the harbour', 'the mine']

/** As the carrier lists them. */
const KINDS: Record<string, number> = { 'the yard': YARD, 'the border': BORDER }
export const LISTED: Known[] = ['the yard', ...NEAR, 'the market', ...FAR, 'the border'].map((name, number) =>
  placeAt(number + 1, PLACES[name], KINDS[name] ?? CUSTOMER, PLACES[name], name),
)
