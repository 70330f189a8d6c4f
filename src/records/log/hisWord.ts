// What the driver has chosen last, and what follows from it where he says nothing more.
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from './elogRow.ts'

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

/** Who has been away from the app for longer is no longer at work. */
export const LONGEST_ABSENCE = HOUR

/** Drivers in Canada, and of buses, may drive again after so long. */
export const SHORTEST_NIGHT = 8 * HOUR

type Stretch = {
  status: Duty
  starttime: number
  endtime: number
  /** What he had said went on. Else it is nobody's word: the phone assumes it. */
  isHisWord: boolean
}

/** What he did until then after his last told duty, while no app was there to tell it. A rest goes on, and work for a while. Nobody drives. */
export function untold(last: { status: number; endtime: number }, endtime: number): Stretch {
  const isResting = last.status <= SLEEPER
  const isHisWord = isResting || endtime - last.endtime <= LONGEST_ABSENCE
  const status = isResting ? (last.status as Duty) : isHisWord ? ON_DUTY : OFF_DUTY
  return { status, starttime: last.endtime, endtime, isHisWord }
}
