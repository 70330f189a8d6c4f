// What the driver does now. Written by recording/ only (`present.ts`, `minute/drivesOn.ts`); the settings load brings the stored values back.
import { record } from '../../core/record.ts'
import { DRIVING, type Duty, OFF_DUTY, PERSONAL_CONVEYANCE, SLEEPER, YARD_MOVE } from './elogRow.ts'
import type { HisWord } from './hisWord.ts'

export const NO_MOVE = 0
export const IN_YARD_MOVE = 1
export const IN_PERSONAL_CONVEYANCE = 2
export type MoveType = typeof NO_MOVE | typeof IN_YARD_MOVE | typeof IN_PERSONAL_CONVEYANCE

// Who began the special move.
export const BY_HAND = 0
/** No other place ends it than that yard's edge. */
export const BY_YARD = 1
/** By hand, under the carrier's own exemption: it is driven as personal conveyance. */
export const BY_EXEMPTION = 2
export type MoveOrigin = typeof BY_HAND | typeof BY_YARD | typeof BY_EXEMPTION

/** The log row that a special move leaves beside the duty row. */
export const MOVE_STATUS = {
  [IN_YARD_MOVE]: YARD_MOVE,
  [IN_PERSONAL_CONVEYANCE]: PERSONAL_CONVEYANCE,
}

export type DutyState = HisWord & {
  currentDuty: Duty
  /** The app has just started in a truck that drove when it ended. Until it is known to stand, or the log tells the drive whole. */
  seemsDriving: boolean
  /** Oil-field waiting time, and a rest break on duty, of the running row. */
  currentDutyWait: boolean
  currentDutyRestBreakOnDuty: boolean
  lastEventStatus: number
  moveType: MoveType
  moveOrigin: MoveOrigin
  /** With which duty today's log begins while it has no row. */
  startAppDuty: Duty
  /** Today's log has a duty row. */
  todayIsReady: boolean
  dayClockedIn: boolean
}

export const duty = record<DutyState>(() => ({
  currentDuty: OFF_DUTY,
  chosenDuty: OFF_DUTY,
  chosenAt: 0,
  seemsDriving: false,
  currentDutyWait: false,
  currentDutyRestBreakOnDuty: false,
  lastEventStatus: 0,
  moveType: NO_MOVE,
  moveOrigin: BY_HAND,
  startAppDuty: OFF_DUTY,
  todayIsReady: false,
  dayClockedIn: false,
}))

/** He was at work, and then away from the app for long: nobody has said that he rests. */
export const isRestAssumed = () => duty.currentDuty === OFF_DUTY && duty.chosenDuty > SLEEPER

/** For the driver's eyes only: the log goes by `currentDuty`. */
export const shownDuty = (): Duty => (duty.seemsDriving ? DRIVING : duty.currentDuty)
