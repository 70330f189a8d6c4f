// What a driver did while no app ran, or his phone slept. A restart, a sleep, a sign-in after a sign-out and a clock that was behind report
// their pause here, and get one change of what he does, dated back to where the pause began. A sleep tells the log that change like any
// other one. After a restart the log's minute fills the time, and `recording/day/todayReady.ts` adds a rest that is only assumed.
import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { BY_YARD, fitsMove, type MoveOrigin, type MoveType, NO_MOVE } from './duty.ts'
import { DRIVING, type Duty, ON_DUTY } from './elogRow.ts'
import { afterDriving, type HisWord, LONGEST_ABSENCE, SHORTEST_NIGHT, untold } from './hisWord.ts'

/**
 * The app notes twice a minute that it is awake. A shorter silence is no pause: whatever the driver did goes on, also if the app was started
 * again. In a longer sleep of the phone, driving goes on in the log for so long.
 */
export const SHORTEST_PAUSE = 6 * MINUTE

/** What a driver does, and since when. `isChosen`: after a drive, he does what he had chosen before it ended. */
export type Doing = {
  duty: Duty
  moveType: MoveType
  moveOrigin: MoveOrigin
  since: number
  isChosen?: boolean
}

/** `isSleep`: the phone slept, and the app goes on. Otherwise the app had ended. `isWheelOpen`: nobody has said which one of a team drives. */
export type Pause = { from: number; to: number; isSleep?: true; isWheelOpen?: boolean }

/**
 * What the driver does after a pause, and since when. `movedAt`: when his truck was last seen to move before it.
 *
 * | before 9:00          | the phone sleeps until 9:40 | no app runs until 9:40 | no app runs until 10:10      |
 * | -------------------- | --------------------------- | ---------------------- | ---------------------------- |
 * | off duty             | off duty                    | off duty               | off duty                     |
 * | on duty              | on duty                     | on duty                | off duty since 9:00: assumed |
 * | on duty, in a yard   | on duty, in the yard        | on duty since 9:00     | off duty since 9:00: assumed |
 * | driving, moving      | on duty since 9:06          | on duty since 9:00     | off duty since 9:00: assumed |
 * | driving, rest chosen | his rest since 9:00         | his rest since 9:00    | his rest since 9:00          |
 */
export function afterPause(
  did: Doing & HisWord & { movedAt: number },
  { from, to, isSleep, isWheelOpen }: Pause,
): Doing {
  if (to - from <= SHORTEST_PAUSE) return did
  const stopped =
    did.duty === DRIVING
      ? afterDriving(did, { since: did.since, until: did.movedAt })
      : { duty: did.duty, isChosen: true }
  const longest = isSleep ? DAY_UNIX : LONGEST_ABSENCE
  const { status, isHisWord } = untold({ status: stopped.duty, endtime: from }, to, longest)
  // A phone that wakes is told at once if he is elsewhere by now. An app that is started again sees the yard anew.
  const mayHaveLeft = did.moveOrigin === BY_YARD && !isSleep
  const moveType =
    status === did.duty && fitsMove(did.moveType, status) && !mayHaveLeft ? did.moveType : NO_MOVE
  if (status === did.duty && moveType === did.moveType) return did
  const drivesOn = isSleep && !isWheelOpen && isHisWord && !stopped.isChosen
  return {
    ...did,
    duty: status,
    moveType,
    since: drivesOn ? from + SHORTEST_PAUSE - stoodFor(did, from) : from,
    isChosen: isHisWord && stopped.isChosen,
  }
}

/** How long the truck had stood when the phone fell asleep in `from`'s minute. Driving ends when it would have ended without the sleep. */
const stoodFor = ({ since, movedAt }: { since: number; movedAt: number }, from: number) =>
  movedAt < since ? 0 : Math.min(Math.max(from - MINUTE - roundLastMin(movedAt), 0), SHORTEST_PAUSE)

/** 50 miles in 40 minutes: the truck has stood for six minutes at most. 50 miles in an hour: it may have stood for 20. */
export const hasDrivenOn = (ms: number, miles = 0) =>
  ms < HOUR && Math.abs(ms - (miles / FASTEST_MPH) * HOUR) < SHORTEST_PAUSE

const FASTEST_MPH = 75

/** What is known of a pause, once the truck has been heard again. */
export type Shown = {
  ms: number
  /** The driver drove when it began. */
  hasDriven: boolean
  /** Truck or phone are elsewhere now. */
  hasMoved: boolean
  /** It was the truck that moved, and no other car. The driver was at work, and sat at its wheel. */
  isHisWay: boolean
  /** The truck's device has kept what it did. */
  isRemembered: boolean
  /** The driver was at work before, and nobody has said that he rested. */
  isRestAssumed: boolean
}

/** The likeliest answer, if the driver must be asked what he did in a pause. On Duty has no button that stands out. */
export function answerExpected(shown: Shown, { chosenDuty }: HisWord): Duty | undefined {
  const { ms, hasDriven, hasMoved, isHisWay, isRemembered, isRestAssumed } = shown
  const isNight = ms >= SHORTEST_NIGHT
  const drove = hasMoved && (hasDriven || isHisWay)
  // In a night he drove only at first. One answer can't tell both, and a quick tap on Off Duty would hide the drive.
  if (drove && !isRemembered) return isNight ? ON_DUTY : DRIVING
  return isRestAssumed && !isNight ? chosenDuty : undefined
}
