// What one tick of the motion test makes of the speeds: when driving begins, and when it ends.
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import type { AfterDriving } from '../../records/log/hisWord.ts'

export type MotionState = {
  /** The truck's speed in mph. It stays while no newer one is known. */
  testSpeed: number
  /**
   * Since when the truck has stood while its driver is driving, and whether he has been asked if he still is. `overdueAt`: the phone has slept
   * until then, and what it knows of the truck is old. The next minute tells whether driving has ended.
   */
  stop?: { since: number; isAsked: boolean; overdueAt?: number }
  /** When the engine last told a speed, 0 too. */
  heardAt?: number
  /** The truck hasn't stood since the driver was last driving. If he taps Off Duty meanwhile, driving may begin again. */
  rolls?: boolean
  /** When the truck last moved. */
  movedAt?: number
  /** Driving has just ended, and did so then. */
  endedAt?: number
}

export type MotionInputs = {
  duty: Duty
  moveType: MoveType
  /** Mph above which the truck moves. */
  threshold: number
  /** When the rule last looked. Since then the phone may have slept, or the app was started again. */
  lookedAt: number
  /** By engine or phone. The engine's broadcast speed alone isn't enough: it stays 0 while the driver rests. */
  isUnderWay: boolean
  /** False also where nobody knows: then the speeds below are 0, too. */
  isSeenStanding: boolean
  /** Undefined without an engine link. */
  engineMph: number | undefined
  speedBroadcasting: boolean
  /** By the distance between the phone's last positions. */
  gpsMph: number
  /** As the phone told it with its last position. */
  phoneMph: number
  /** Which speed counts while the engine's device is missing, or gets no speed from the engine. Undefined while it tells one. */
  standIn: 'gps' | 'gps while driving' | 'zero' | undefined
  drivesFromOffDuty: boolean
  /** Which duty follows the driving, if the truck last moved at `movedAt`. */
  afterDriving: (movedAt: number) => AfterDriving
}

export type MotionAction =
  | 'take gps speed'
  | 'moves'
  | 'moves by the phone only'
  | 'warn off duty'
  | 'begin driving'
  | 'drive on'
  | 'sample position'
  | 'ask'
  | 'end driving'

export type MotionStep = { state: MotionState; actions: MotionAction[] }

export const LOOKS_EVERY = 10 * SECOND
// A second less than whole minutes: a tick that comes a moment early counts, too.
const ASK_AFTER = 5 * MINUTE - SECOND
export const END_AFTER = 6 * MINUTE - SECOND
/**
 * For a driver who has already tapped his next duty, while the truck still rolled, and whose truck is seen to stand. A stop at a traffic
 * light is shorter.
 */
const CHOSEN_AFTER = MINUTE - SECOND
/** If the truck has halted while nobody looked, so much of that time counts at most: it may as well have come to a light just now. */
const LONGEST_UNSEEN = 4 * MINUTE
/** Once the engine is silent, the phone's last positions show a speed until they are so old. */
const SEEN_LATE = 2 * MINUTE

export function nextMotion(state: MotionState, inputs: MotionInputs, now: number): MotionStep {
  const { testSpeed, isByGps } = speedOf(state, inputs)
  const { duty, isUnderWay, threshold } = inputs
  const rolls = isUnderWay && (duty === DRIVING || state.rolls === true)
  const isRestEarly = rolls && leavesRest(inputs)
  const moves = testSpeed > threshold || isRestEarly
  const { actions, ...standing } = moves ? move(state, inputs, now) : stand(state, inputs, now)
  const movedAt = moves || actions.includes('moves by the phone only') ? now : state.movedAt
  if (duty === DRIVING && (isByGps || !moves)) actions.unshift('sample position')
  if (isByGps) actions.unshift('take gps speed')
  return {
    state: {
      testSpeed,
      ...standing,
      heardAt: inputs.speedBroadcasting ? now : state.heardAt,
      rolls,
      movedAt,
    },
    actions,
  }
}

function speedOf(state: MotionState, inputs: MotionInputs) {
  const { standIn, gpsMph, duty, threshold, speedBroadcasting } = inputs
  const known = standIn === 'zero' ? 0 : (inputs.engineMph ?? state.testSpeed)
  // The engine broadcasts no more: this is the last speed it told, perhaps an hour ago.
  const isStale = known > threshold && !speedBroadcasting
  const isByGps = isStale || standIn === 'gps' || (standIn === 'gps while driving' && duty === DRIVING)
  return { testSpeed: isByGps ? gpsMph : known, isByGps }
}

const leavesRest = ({ duty, moveType, speedBroadcasting, drivesFromOffDuty }: MotionInputs) =>
  duty === OFF_DUTY && moveType === NO_MOVE && speedBroadcasting && drivesFromOffDuty

/**
 * The truck has halted, and its engine was heard until then. While that is silent, or after a minute, the phone may ride away in another car, so only
 * the engine can tell that this drive goes on. If the device died on the road, before the halt, the phone goes on telling.
 */
const isParked = ({ stop, heardAt = 0 }: MotionState, { speedBroadcasting }: MotionInputs, now: number) =>
  stop && stop.since - heardAt < SEEN_LATE && now - stop.since >= (speedBroadcasting ? CHOSEN_AFTER : 0)

type Standing = Pick<MotionState, 'stop' | 'endedAt'> & { actions: MotionAction[] }

function move(state: MotionState, inputs: MotionInputs, now: number): Standing {
  if (inputs.duty === ON_DUTY && inputs.moveType !== IN_YARD_MOVE)
    return { actions: ['moves', 'begin driving'] }
  if (leavesRest(inputs)) return { actions: ['moves', 'warn off duty', 'begin driving'] }
  if (!isParked(state, inputs, now)) return { actions: ['moves'] }
  // Somebody else may move the parked truck. Until the driver's phone is seen to move with it, his halt goes on.
  return { stop: state.stop, actions: ['moves', 'drive on'] }
}

function stand(state: MotionState, inputs: MotionInputs, now: number): Standing {
  const { stop: known, movedAt = 0 } = state
  if (inputs.phoneMph > inputs.threshold && !isParked(state, inputs, now))
    return { actions: ['moves by the phone only'] }
  if (inputs.duty !== DRIVING) return { actions: [] }

  // A stop in the future was seen before the phone's clock was set back. It begins anew.
  const haltedAt = Math.min(now, Math.max(inputs.lookedAt, now - LONGEST_UNSEEN))
  const stop = known && known.since <= now ? known : { since: haltedAt, isAsked: false }
  const stood = now - stop.since
  const isChosen = inputs.isSeenStanding && inputs.afterDriving(movedAt).isChosen
  const longest = isChosen ? CHOSEN_AFTER : END_AFTER
  if (stood >= longest) {
    // A halt that nobody has seen may have begun just now.
    const isOverdue = stop === known && stood > longest + 2 * LOOKS_EVERY
    const { overdueAt = now } = stop
    if (isOverdue && !inputs.isSeenStanding && now - overdueAt < MINUTE)
      return { stop: { ...stop, overdueAt }, actions: [] }
    return { actions: ['end driving'], endedAt: isOverdue ? stop.since + longest : now }
  }
  if (stood < ASK_AFTER || stop.isAsked) return { stop, actions: [] }
  return { stop: { ...stop, isAsked: true }, actions: ['ask'] }
}
