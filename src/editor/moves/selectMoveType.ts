import { maxAllowedPCOdometerForDay } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { isSpecialExemptionEnabled, setSpecialExemption } from '../../elog/specialExemption.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import { startMotionTest } from '../../engine/motion/motionTest.ts'
import { isDeviceConnected } from '../../engine/signsOfLife.ts'
import { becomeCoDriver } from '../../location/coDriver.ts'
import { totalPCOdometerForDayExceeded } from '../../recording/moves/personalConveyance.ts'
import { saveManualMove } from '../../recording/moves/specialMove.ts'
import { setTakingBreak } from '../../recording/popup/restBreak.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { duty, IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { routeData } from '../../records/route/routeData.ts'
import { closePanel } from '../panels.ts'

/** The driver drives no more on this phone: another one does. */
export const NON_DRIVER = 3
/** The carrier's own exemption, which is driven as personal conveyance. */
export const SPECIAL_EXEMPTION = 4
export type MoveChoice = MoveType | typeof NON_DRIVER | typeof SPECIAL_EXEMPTION

/** Begins or ends a special move, or gives the wheel to another driver. False when that can't be: the driver knows why. */
export function selectMoveType(choice: MoveChoice): boolean {
  if (vehicleInMotion()) return false
  void closePanel()
  const msg = refusalOf(choice)
  if (msg) {
    void modalShowMessage({ title: 'Special Move', msg, buttons: ['Continue'] })
    return false
  }
  if (choice === NON_DRIVER) becomeCoDriver()
  else beginMove(choice)
  return true
}

function refusalOf(choice: MoveChoice): string | undefined {
  const { specialExemptionButton, specialExemptionDesc } = specialExemption
  const personal = 'Authorized Personal Use of CMV'
  if (choice === IN_PERSONAL_CONVEYANCE && totalPCOdometerForDayExceeded())
    return `You have already used the allowed ${maxAllowedPCOdometerForDay()} km for ${personal} for today.`
  if (choice === NON_DRIVER)
    return duty.currentDuty === DRIVING ? 'You are already Driving, move to Off Duty.' : undefined
  if (choice === NO_MOVE) return undefined

  const moves = {
    [IN_YARD_MOVE]: { name: 'Yard Moves', on: ON_DUTY, unless: 'Yard Moves unless you are On Duty.' },
    [IN_PERSONAL_CONVEYANCE]: {
      name: personal,
      on: OFF_DUTY,
      unless: `${personal} unless you are Off Duty.`,
    },
    [SPECIAL_EXEMPTION]: {
      name: specialExemptionButton,
      on: OFF_DUTY,
      unless: `${personal} for ${specialExemptionDesc} unless you are Off Duty.`,
    },
  }
  const { name, on, unless } = moves[choice]
  if (build.canadaSpecific && !isDeviceConnected())
    return `You cannot select ${name} unless you are connected to the engine.`
  return duty.currentDuty === on ? undefined : `You cannot select ${unless}`
}

function beginMove(choice: MoveType | typeof SPECIAL_EXEMPTION): void {
  const isExempt = choice === SPECIAL_EXEMPTION
  const moveType = isExempt ? IN_PERSONAL_CONVEYANCE : choice
  const isSame = duty.moveType === moveType && isSpecialExemptionEnabled() === isExempt
  if (moveType === IN_PERSONAL_CONVEYANCE) setTakingBreak(false)
  routeData.coDriverNotDriving = false
  if (duty.currentDuty !== SLEEPER) startMotionTest()
  setSpecialExemption(isExempt)
  // The log tells it already, and a certified one can't be told anything.
  if (!isSame || duty.moveTypeAuto) void saveManualMove(moveType).then(tellUnstored)
}
