// The driver's present duty. Written by recording/ only (`present.ts`). When the app starts, config/ restores the
// stored values.
import { record } from '../../core/record.ts'
import { type Duty, OFF_DUTY, ON_DUTY, PERSONAL_CONVEYANCE, SLEEPER, YARD_MOVE } from './elogRow.ts'
import type { HisWord } from './hisWord.ts'

export const NO_MOVE = 0
export const IN_YARD_MOVE = 1
export const IN_PERSONAL_CONVEYANCE = 2
export type MoveType = typeof NO_MOVE | typeof IN_YARD_MOVE | typeof IN_PERSONAL_CONVEYANCE

// How the special move began.
export const BY_HAND = 0
/** The truck entered a yard of the carrier's. The move ends when the truck leaves that yard. */
export const BY_YARD = 1
/** By hand, under the carrier's own exemption. The log tells it as personal conveyance. */
export const BY_EXEMPTION = 2
export type MoveOrigin = typeof BY_HAND | typeof BY_YARD | typeof BY_EXEMPTION

/** The status of the log row that a special move has beside the duty row. */
export const MOVE_STATUS = {
  [IN_YARD_MOVE]: YARD_MOVE,
  [IN_PERSONAL_CONVEYANCE]: PERSONAL_CONVEYANCE,
}

/** Yard moves run on duty, personal conveyance off duty. */
export const fitsMove = (move: MoveType, under: Duty) =>
  move === NO_MOVE || under === (move === IN_YARD_MOVE ? ON_DUTY : OFF_DUTY)

/** What a duty counts as, as the setting `CURRENT_DUTY_COUNTS_AS` has it. */
export const AS_ITSELF = 0
/** Waiting time at an oil field, off duty. */
export const AS_WAITING = 1
/** A rest break on duty. */
export const AS_BREAK = 2
export type CountsAs = typeof AS_ITSELF | typeof AS_WAITING | typeof AS_BREAK

export type DutyState = HisWord & {
  currentDuty: Duty
  /** What he did before it. */
  dutyBefore: Duty
  countsAs: CountsAs
  /** The same of the duty that the driver chose last. His truck may have pulled up since. */
  chosenCountsAs: CountsAs
  /** Who said the present duty: `BY_DRIVER` or `RECORDED`. */
  lastEventStatus: number
  moveType: MoveType
  moveOrigin: MoveOrigin
  todayIsReady: boolean
  dayClockedIn: boolean
}

export const duty = record<DutyState>(() => ({
  currentDuty: OFF_DUTY,
  dutyBefore: ON_DUTY,
  chosenDuty: OFF_DUTY,
  chosenAt: 0,
  countsAs: AS_ITSELF,
  chosenCountsAs: AS_ITSELF,
  lastEventStatus: 0,
  moveType: NO_MOVE,
  moveOrigin: BY_HAND,
  todayIsReady: false,
  dayClockedIn: false,
}))

/** The driver was at work, and no app ran for over an hour. The phone assumes that he is off duty: he hasn't said so. */
export const isRestAssumed = () => duty.currentDuty === OFF_DUTY && duty.chosenDuty > SLEEPER
