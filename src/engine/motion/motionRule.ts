// What one tick of the motion test makes of the speeds: when driving begins, and when it ends.
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import type { AfterDriving } from '../../records/log/hisWord.ts'

export type MotionState = {
  /** Mph. A tick that learns no speed goes on with this one. */
  testSpeed: number
  /** The truck stands in the middle of driving. */
  stop?: { since: number; isAsked: boolean }
  /** It hasn't stood since he drove. */
  rolls?: boolean
  /** When the truck last moved. */
  movedAt?: number
}

export type MotionInputs = {
  duty: Duty
  moveType: MoveType
  /** Mph above which the truck moves. */
  threshold: number
  /** By all that tells of it, whatever he does. */
  isUnderWay: boolean
  /** Undefined without an engine link. */
  engineMph: number | undefined
  speedBroadcasting: boolean
  /** By the way between the phone's last positions, and as the phone itself tells it. */
  gpsMph: number
  phoneMph: number
  /** What stands in for a device that is searched for; undefined while none is. */
  standIn: 'gps' | 'gps while driving' | 'zero' | undefined
  drivesFromOffDuty: boolean
  /** To what his driving leads, had the truck last moved then. */
  afterDriving: (movedAt: number) => AfterDriving
}

export type MotionAction =
  | 'take gps speed'
  | 'moves'
  | 'moves by the phone only'
  | 'warn off duty'
  | 'begin driving'
  | 'sample position'
  | 'ask'
  | 'end driving'

export type MotionStep = { state: MotionState; actions: MotionAction[] }

// A tick may come a moment early: the change must not wait for the next one then.
const ASK_AFTER = 5 * MINUTE - SECOND
const END_AFTER = 6 * MINUTE - SECOND
/** No more than a traffic light: he has said already what he does then. */
const CHOSEN_AFTER = MINUTE - SECOND

export function nextMotion(state: MotionState, inputs: MotionInputs, now: number): MotionStep {
  const { testSpeed, isByGps } = speedOf(state, inputs)
  const { duty, isUnderWay, threshold } = inputs
  const rolls = isUnderWay && (duty === DRIVING || state.rolls === true)
  const isRestEarly = rolls && leavesRest(inputs)
  const moves = testSpeed > threshold || isRestEarly
  const { stop, actions } = moves ? { stop: undefined, actions: move(inputs) } : stand(state, inputs, now)
  const movedAt = moves || actions.includes('moves by the phone only') ? now : state.movedAt
  return {
    state: { testSpeed, stop, rolls, movedAt },
    actions: isByGps ? ['take gps speed', ...actions] : actions,
  }
}

function speedOf(state: MotionState, inputs: MotionInputs) {
  const { standIn, gpsMph, duty, threshold, speedBroadcasting } = inputs
  const known = standIn === 'zero' ? 0 : (inputs.engineMph ?? state.testSpeed)
  // A speed that no engine broadcasts any more is the last one heard, however long ago.
  const isStale = known > threshold && !speedBroadcasting
  const isByGps = isStale || standIn === 'gps' || (standIn === 'gps while driving' && duty === DRIVING)
  return { testSpeed: isByGps ? gpsMph : known, isByGps }
}

const leavesRest = ({ duty, moveType, speedBroadcasting, drivesFromOffDuty }: MotionInputs) =>
  duty === OFF_DUTY && moveType === NO_MOVE && speedBroadcasting && drivesFromOffDuty

function move(inputs: MotionInputs): MotionAction[] {
  if (inputs.duty === ON_DUTY && inputs.moveType !== IN_YARD_MOVE) return ['moves', 'begin driving']
  return leavesRest(inputs) ? ['moves', 'warn off duty', 'begin driving'] : ['moves']
}

type Standing = { stop?: MotionState['stop']; actions: MotionAction[] }

function stand({ stop: known, movedAt = 0 }: MotionState, inputs: MotionInputs, now: number): Standing {
  const samples: MotionAction[] = inputs.duty === DRIVING ? ['sample position'] : []
  if (inputs.phoneMph > inputs.threshold) return { actions: [...samples, 'moves by the phone only'] }
  if (inputs.duty !== DRIVING) return { actions: [] }

  // After the clock was set back the stop is seen anew.
  const stop = known && known.since <= now ? known : { since: now, isAsked: false }
  const stood = now - stop.since
  if (stood >= (inputs.afterDriving(movedAt).isChosen ? CHOSEN_AFTER : END_AFTER))
    return { actions: ['end driving'] }
  if (stood < ASK_AFTER || stop.isAsked) return { stop, actions: samples }
  return { stop: { ...stop, isAsked: true }, actions: [...samples, 'ask'] }
}
