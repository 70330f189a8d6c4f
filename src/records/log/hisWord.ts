// What the driver has chosen last, and what follows from it where he says nothing more.
import { MINUTE } from '../../core/text/units.ts'
import { DRIVING, type Duty, ON_DUTY, SLEEPER } from './elogRow.ts'

/** Whatever truck and phone have made of it since. */
export type HisWord = { chosenDuty: Duty; chosenAt: number }

/** From the minute in which it began until the truck last moved. */
type Drive = { since: number; until: number }

/** Who rests, and drives so soon after that and for no longer, pulls up into his place. */
const PARKS_WITHIN = 10 * MINUTE
/** Who is at work pulls up to the dock; a longer way leads to another one. It counts from the minute in which it began. */
const PULLS_UP_WITHIN = 2 * MINUTE

export type AfterDriving = { duty: Duty; isChosen: boolean }

/** What the end of driving leads to. `isChosen`: he has said so already, while he still rolled or before he pulled up once more. */
export function afterDriving({ chosenDuty, chosenAt }: HisWord, { since, until }: Drive): AfterDriving {
  const longest = chosenDuty <= SLEEPER ? PARKS_WITHIN : PULLS_UP_WITHIN
  const isChosen = chosenDuty !== DRIVING && since - chosenAt < PARKS_WITHIN && until - since < longest
  return isChosen ? { duty: chosenDuty, isChosen } : { duty: ON_DUTY, isChosen }
}
