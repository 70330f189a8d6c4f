// The driver's last word: the duty that he chose last. From it follows what the log tells where he says nothing: after a drive, and of a
// pause in which nobody listened (`pause.ts`).
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from './elogRow.ts'

/** The duty that the driver chose last, and when. It stays so while the truck drives, and while a phone assumes something else. */
export type HisWord = { chosenDuty: Duty; chosenAt: number }

/** `since`: the minute in which the drive began. `until`: when the truck last moved. */
type Drive = { since: number; until: number }

/** The driver went off duty and drives again. Within ten minutes, and for less than ten, he only pulls up into his place for the night. */
const PARKS_WITHIN = 10 * MINUTE
/**
 * The driver went on duty and drives again. For less than two minutes, he only pulls up to the dock. A longer drive leads somewhere else.
 */
const PULLS_UP_WITHIN = 2 * MINUTE

export type AfterDriving = { duty: Duty; isChosen: boolean }

/**
 * The driver's duty after a drive: on duty, unless he has chosen one already (`isChosen`). He did so if he tapped it while the truck still
 * rolled, or shortly before he only pulled up once more.
 */
export function afterDriving({ chosenDuty, chosenAt }: HisWord, { since, until }: Drive): AfterDriving {
  const longest = chosenDuty <= SLEEPER ? PARKS_WITHIN : PULLS_UP_WITHIN
  const isChosen = chosenDuty !== DRIVING && since - chosenAt < PARKS_WITHIN && until - since < longest
  return isChosen ? { duty: chosenDuty, isChosen } : { duty: ON_DUTY, isChosen }
}

/** If the driver was at work and no app ran for longer than this, the log assumes that he stopped. */
export const LONGEST_ABSENCE = HOUR

/** The shortest rest after which a new shift may begin: that of drivers in Canada, and of buses. */
export const SHORTEST_NIGHT = 8 * HOUR

type Stretch = {
  status: Duty
  starttime: number
  endtime: number
  /** The duty that the driver had chosen went on. False: nobody said this duty, the phone assumes it. */
  isHisWord: boolean
}

/**
 * What the driver did from the end of his `last` duty until `endtime`, while nobody listened. A rest goes on. So does work, for `longest` at
 * most: on duty until 19:00, and an app that is opened at 6:00, make off duty since 19:00. After driving he was on duty.
 */
export function untold(
  last: { status: number; endtime: number },
  endtime: number,
  longest = LONGEST_ABSENCE,
): Stretch {
  const isResting = last.status <= SLEEPER
  const isHisWord = isResting || endtime - last.endtime <= longest
  const status = isResting ? (last.status as Duty) : isHisWord ? ON_DUTY : OFF_DUTY
  return { status, starttime: last.endtime, endtime, isHisWord }
}
