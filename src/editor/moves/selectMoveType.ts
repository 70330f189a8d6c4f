/*
 * Checks the driver's choice of a move and then carries it out. selectMoveType asks refusalOf
 * first: a text from it is shown and ends the call, while undefined lets the choice go on. A
 * change of seat goes straight to become; the other choices go through beginMove, which may have
 * to open today's log before the event is recorded. Both run on after selectMoveType has returned.
 */
import { maxAllowedPCOdometerForDay } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { become } from '../../recording/dutyChange.ts'
import { totalPCOdometerForDayExceeded } from '../../recording/moves/personalConveyance.ts'
import { openToday } from '../../recording/popup/certificationGates.ts'
import type { PresentEvent } from '../../recording/present.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import {
  BY_EXEMPTION,
  duty,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  type MoveType,
  NO_MOVE,
} from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { closePanel } from '../panels.ts'

/** The phone's driver is the co-driver now: somebody else drives. */
export const NON_DRIVER = 3
/** The carrier's own exemption. The log treats it like personal conveyance. */
export const SPECIAL_EXEMPTION = 4
export type MoveChoice = MoveType | typeof NON_DRIVER | typeof SPECIAL_EXEMPTION

/** Begins or ends a special move, or makes the driver the co-driver. False if that isn't possible now: he has been told why. */
export function selectMoveType(choice: MoveChoice): boolean {
  // This comes before closePanel, so the panel stays open while the driver has to wait.
  if (mustWait()) return false
  void closePanel()
  const msg = refusalOf(choice)
  if (msg) {
    void modalShowMessage({ title: 'Special Move', msg, buttons: ['Continue'] })
    return false
  }
  if (choice === NON_DRIVER) void become({ seat: 'beside' })
  else void beginMove(choice)
  // True means that the choice was accepted, not that it is stored: become or beginMove may still
  // be at work.
  return true
}

function refusalOf(choice: MoveChoice): string | undefined {
  const { specialExemptionButton, specialExemptionDesc } = specialExemption
  const personal = 'Authorized Personal Use of CMV'
  if (choice === IN_PERSONAL_CONVEYANCE && totalPCOdometerForDayExceeded())
    return text(
      'You have already used the allowed {0} km for {1} for today.',
      maxAllowedPCOdometerForDay(),
      text(personal),
    )
  if (choice === NON_DRIVER)
    return duty.currentDuty === DRIVING ? 'You are already Driving, move to Off Duty.' : undefined
  // Ending a move needs neither a certain duty nor the engine. The table below has no entry for
  // NO_MOVE, so this return must come before the lookup.
  if (choice === NO_MOVE) return undefined

  const moves = {
    [IN_YARD_MOVE]: {
      name: 'Yard Moves',
      on: ON_DUTY,
      unless: text('You cannot select Yard Moves unless you are On Duty.'),
    },
    [IN_PERSONAL_CONVEYANCE]: {
      name: personal,
      on: OFF_DUTY,
      unless: text('You cannot select {0} unless you are Off Duty.', text(personal)),
    },
    [SPECIAL_EXEMPTION]: {
      name: specialExemptionButton,
      on: OFF_DUTY,
      unless: text(
        'You cannot select {0} for {1} unless you are Off Duty.',
        text(personal),
        specialExemptionDesc,
      ),
    },
  }
  const { name, on, unless } = moves[choice]
  // In a Canadian build this goes before the duty check: a driver who is off duty and not
  // connected, and picks Yard Moves, reads about the engine first.
  if (build.canadaSpecific && engineHeard() !== 'talks')
    return text('You cannot select {0} unless you are connected to the engine.', text(name))
  return duty.currentDuty === on ? undefined : unless
}

async function beginMove(choice: MoveType | typeof SPECIAL_EXEMPTION): Promise<void> {
  // The exemption is recorded as personal conveyance, and only its origin tells the two apart.
  // Choice 4 gives { move: IN_PERSONAL_CONVEYANCE, origin: BY_EXEMPTION }.
  const event: PresentEvent =
    choice === SPECIAL_EXEMPTION ? { move: IN_PERSONAL_CONVEYANCE, origin: BY_EXEMPTION } : { move: choice }
  // A change of seats alone isn't in the log, so a certified today needn't be opened for it.
  const since = event.move === duty.moveType ? {} : await openToday()
  // The empty object counts as true here, so an unchanged move still reaches become. If openToday
  // answers with nothing, no move begins.
  if (since) await tellUnstored(await become(event, since))
}
