// What a driver does now: his duty, the special move under it, his seat and his break. They change together.

import {
  AS_ITSELF,
  BY_HAND,
  BY_YARD,
  type CountsAs,
  type DutyState,
  duty,
  fitsMove,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  type MoveOrigin,
  type MoveType,
  NO_MOVE,
} from '../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, RECORDED, SLEEPER } from '../records/log/elogRow.ts'
import { hoursLeft } from '../records/log/hoursLeft.ts'
import type { Doing } from '../records/log/pause.ts'
import {
  BY_CABLE,
  BY_HIMSELF,
  BY_NOBODY,
  type RouteData,
  routeData,
  type SeatWord,
} from '../records/route/routeData.ts'

export type Present = Omit<DutyState, 'todayIsReady' | 'dayClockedIn'> &
  Pick<RouteData, 'coDriverNotDriving' | 'seatSaidBy' | 'wheelSaidAt'> & { takingBreak: boolean }

export type DutyChoice = {
  /** `BY_DRIVER` if the driver chose to drive. Otherwise the device has recorded it. */
  eventStatus?: number
  countsAs?: CountsAs
  /** The 30-minute break begins with it. */
  takesBreak?: boolean
  /** Truck or phone have noticed the duty. The driver has chosen nothing. */
  isNoticed?: boolean
  /** Noticed, too: his drive has ended, and the duty that he had chosen last goes on. */
  isChosen?: boolean
}

export type PresentEvent =
  | ({ duty: Duty } & DutyChoice)
  | { move: MoveType; origin?: MoveOrigin; isNoticed?: true }
  | { yard: 'in yard' | 'left yard' }
  /** By the driver's own word, unless it is `by` somebody else's. */
  | { seat: 'wheel' | 'beside'; by?: SeatWord }
  /** The phone has slept. */
  | { afterPause: Doing }

export const present = (): Present => {
  const { todayIsReady, dayClockedIn, ...doing } = duty
  const { coDriverNotDriving, seatSaidBy, wheelSaidAt } = routeData
  return { ...doing, coDriverNotDriving, seatSaidBy, wheelSaidAt, takingBreak: hoursLeft.takingBreak }
}

export function take({ coDriverNotDriving, seatSaidBy, wheelSaidAt, takingBreak, ...doing }: Present): void {
  Object.assign(duty, doing)
  Object.assign(routeData, { coDriverNotDriving, seatSaidBy, wheelSaidAt })
  hoursLeft.takingBreak = takingBreak
}

/** Whoever has said it, and when. */
export const isSamePresent = ({ seatSaidBy, wheelSaidAt, ...one }: Present, other: Present) =>
  Object.entries(one).every(([name, value]) => other[name as keyof Present] === value)

/** Whether the driver has told it himself. All else is noticed by his truck, his phone or the carrier. */
export const isHisWord = (event: PresentEvent) =>
  'seat' in event
    ? (event.by ?? BY_HIMSELF) === BY_HIMSELF
    : ('duty' in event || 'move' in event) && !event.isNoticed

/** What the driver does after an event. An event that doesn't fit what he does changes nothing. */
export function nextPresent(now: Present, event: PresentEvent, at = Date.now()): Present {
  if ('duty' in event) {
    const next = inDuty(now, event.duty, event, event.isChosen ? now.chosenCountsAs : event.countsAs)
    if (event.isNoticed) return next
    return {
      ...(event.duty === DRIVING ? atWheel(next, BY_HIMSELF, at) : next),
      chosenDuty: event.duty,
      chosenAt: at,
      chosenCountsAs: next.countsAs,
    }
  }
  if ('move' in event) {
    if (!fitsMove(event.move, now.currentDuty)) return now
    const next = inMove(now, event.move, event.origin)
    return event.isNoticed ? next : atWheel(next, BY_HIMSELF, at)
  }
  if ('yard' in event) return event.yard === 'in yard' ? inYard(now) : outsideYard(now)
  if ('afterPause' in event) return awake(now, event.afterPause)
  const { seat, by = BY_HIMSELF } = event
  if (by === BY_CABLE && !isCableRight(now, seat)) return now
  return seat === 'wheel' ? atWheel(now, by, at) : beside(now, by)
}

const atWheel = (now: Present, by: SeatWord, at: number): Present => ({
  ...now,
  coDriverNotDriving: false,
  seatSaidBy: by === BY_HIMSELF ? by : BY_NOBODY,
  wheelSaidAt: by === BY_HIMSELF ? at : now.wheelSaidAt,
})

/** Plugged in, a paired tablet takes back only what it said when it was pulled out. Pulled out, it ends neither driving nor a special move. */
const isCableRight = (
  { seatSaidBy, coDriverNotDriving, currentDuty, moveType }: Present,
  seat: 'wheel' | 'beside',
) =>
  seat === 'wheel'
    ? seatSaidBy === BY_CABLE || seatSaidBy === BY_NOBODY
    : !coDriverNotDriving && currentDuty !== DRIVING && !moveType

/** He may have said that he waits at the well, or rests on duty, while his truck still rolled there. */
const awake = (now: Present, { duty, moveType, isChosen }: Doing): Present => ({
  ...(duty === now.currentDuty ? now : nextPresent(now, { duty, isChosen, isNoticed: true })),
  moveType,
})

const WITHOUT_MOVE = { moveType: NO_MOVE, moveOrigin: BY_HAND } as const

function inDuty(now: Present, to: Duty, choice: DutyChoice = {}, as: CountsAs = AS_ITSELF): Present {
  const isBeside = now.coDriverNotDriving && to !== DRIVING
  // His word that he drives is of one drive, and doesn't outlast a rest.
  const isWordOver =
    Math.min(to, now.currentDuty) <= SLEEPER || (now.currentDuty === DRIVING && to !== DRIVING)
  return {
    ...now,
    currentDuty: to,
    dutyBefore: to === now.currentDuty ? now.dutyBefore : now.currentDuty,
    countsAs: as,
    lastEventStatus: originOf(now, to, choice),
    ...(fitsMove(now.moveType, to) && !choice.takesBreak ? {} : WITHOUT_MOVE),
    coDriverNotDriving: isBeside,
    wheelSaidAt: to <= SLEEPER ? 0 : now.wheelSaidAt,
    seatSaidBy: isBeside || (!now.coDriverNotDriving && !isWordOver) ? now.seatSaidBy : BY_NOBODY,
    takingBreak: (choice.takesBreak || now.takingBreak) && to === OFF_DUTY,
  }
}

/** Driving that the driver has chosen becomes recorded driving once the device sees it. His tap doesn't change recorded driving. */
function originOf(now: Present, to: Duty, { eventStatus = RECORDED, isNoticed }: DutyChoice): number {
  const isNews = to !== now.currentDuty || (to === DRIVING && (isNoticed || eventStatus === RECORDED))
  return isNews ? eventStatus : now.lastEventStatus
}

const inMove = (now: Present, moveType: MoveType, moveOrigin: MoveOrigin = BY_HAND): Present => ({
  ...now,
  moveType,
  moveOrigin,
  coDriverNotDriving: false,
  takingBreak: now.takingBreak && moveType !== IN_PERSONAL_CONVEYANCE,
})

/** In a yard of the route, a driver at work makes a yard move. If he had begun one by hand, it now ends with the yard. */
function inYard(now: Present): Present {
  if (now.currentDuty <= SLEEPER || now.coDriverNotDriving) return now
  const working = now.currentDuty === ON_DUTY ? now : inDuty(now, ON_DUTY)
  return inMove(working, IN_YARD_MOVE, BY_YARD)
}

const outsideYard = (now: Present): Present =>
  now.moveType === IN_YARD_MOVE && now.moveOrigin === BY_YARD ? { ...now, ...WITHOUT_MOVE } : now

/** The co-driver drives now, and this driver no longer does. If he never said that he did, he goes on with what he did before this drive. */
const beside = (now: Present, by: SeatWord): Present => ({
  ...(now.currentDuty === DRIVING ? inDuty(now, now.chosenDuty === DRIVING ? ON_DUTY : now.dutyBefore) : now),
  ...WITHOUT_MOVE,
  coDriverNotDriving: true,
  seatSaidBy: by,
})
