// What a driver does now: his duty, the special move under it, his seat and his break. They change together.

import {
  BY_HAND,
  BY_YARD,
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
import { routeData } from '../records/route/routeData.ts'

export type Present = Pick<
  DutyState,
  | 'currentDuty'
  | 'dutyBefore'
  | 'chosenDuty'
  | 'chosenAt'
  | 'currentDutyWait'
  | 'currentDutyRestBreakOnDuty'
  | 'lastEventStatus'
  | 'moveType'
  | 'moveOrigin'
> & { coDriverNotDriving: boolean; takingBreak: boolean }

export type DutyChoice = {
  /** `BY_DRIVER` if the driver chose to drive. Otherwise the device has recorded it. */
  eventStatus?: number
  /** Oil-field waiting time. */
  waitTime?: boolean
  /** On-duty time that counts as the 30-minute break. */
  restBreakOnDuty?: boolean
  /** The 30-minute break begins with it. */
  takesBreak?: boolean
  /** Truck or phone have noticed the duty. The driver has chosen nothing. */
  isNoticed?: boolean
}

export type PresentEvent =
  | ({ duty: Duty } & DutyChoice)
  | { move: MoveType; origin?: MoveOrigin }
  | { yard: 'in yard' | 'left yard' }
  /** By the driver's own word, unless it `isNoticed`. `isHers`: the whole drive under way is the co-driver's. */
  | { seat: 'wheel' | 'beside'; isNoticed?: true; isHers?: boolean }
  /** For a tablet that is paired with the truck by cable. */
  | { cable: 'talks' | 'silent' }
  /** The phone has slept. */
  | { afterPause: Doing }

export const present = (): Present => {
  const { currentDuty, dutyBefore, chosenDuty, chosenAt, lastEventStatus, moveType, moveOrigin } = duty
  const { currentDutyWait, currentDutyRestBreakOnDuty } = duty
  const doing = { currentDuty, dutyBefore, currentDutyWait, currentDutyRestBreakOnDuty, lastEventStatus }
  const { coDriverNotDriving } = routeData
  const { takingBreak } = hoursLeft
  return { ...doing, chosenDuty, chosenAt, moveType, moveOrigin, coDriverNotDriving, takingBreak }
}

export function take({ coDriverNotDriving, takingBreak, ...doing }: Present): void {
  Object.assign(duty, doing)
  Object.assign(routeData, { coDriverNotDriving })
  hoursLeft.takingBreak = takingBreak
}

export const isSamePresent = (one: Present, other: Present) =>
  Object.entries(one).every(([name, value]) => other[name as keyof Present] === value)

/** What the driver does after an event. An event that doesn't fit what he does changes nothing. */
export function nextPresent(now: Present, event: PresentEvent, at = Date.now()): Present {
  if ('duty' in event) {
    const word = event.isNoticed ? {} : { chosenDuty: event.duty, chosenAt: at }
    return { ...inDuty(now, event.duty, event), ...word }
  }
  if ('move' in event)
    return fitsMove(event.move, now.currentDuty) ? inMove(now, event.move, event.origin) : now
  if ('yard' in event) return event.yard === 'in yard' ? inYard(now) : outsideYard(now)
  if ('afterPause' in event) return awake(now, event.afterPause)
  if ('cable' in event) return event.cable === 'talks' ? atWheel(now) : withoutCable(now)
  return event.seat === 'wheel' ? atWheel(now) : beside(now, event.isHers)
}

const atWheel = (now: Present): Present => ({ ...now, coDriverNotDriving: false })

/** A loose cable ends neither driving nor a special move. */
const withoutCable = (now: Present): Present =>
  now.currentDuty === DRIVING || now.moveType ? now : { ...now, coDriverNotDriving: true }

const awake = (now: Present, { duty, moveType }: Doing): Present => ({
  ...(duty === now.currentDuty ? now : inDuty(now, duty)),
  moveType,
})

const WITHOUT_MOVE = { moveType: NO_MOVE, moveOrigin: BY_HAND } as const

function inDuty(now: Present, to: Duty, choice: DutyChoice = {}): Present {
  return {
    ...now,
    currentDuty: to,
    dutyBefore: to === now.currentDuty ? now.dutyBefore : now.currentDuty,
    currentDutyWait: choice.waitTime ?? false,
    currentDutyRestBreakOnDuty: choice.restBreakOnDuty ?? false,
    lastEventStatus: originOf(now, to, choice),
    ...(fitsMove(now.moveType, to) && !choice.takesBreak ? {} : WITHOUT_MOVE),
    coDriverNotDriving: now.coDriverNotDriving && to !== DRIVING,
    takingBreak: (choice.takesBreak || now.takingBreak) && to === OFF_DUTY,
  }
}

/** Driving that the driver has chosen becomes recorded driving once the device sees it. */
function originOf(now: Present, to: Duty, { eventStatus }: DutyChoice): number {
  if (to !== now.currentDuty) return eventStatus ?? RECORDED
  return to === DRIVING && eventStatus === RECORDED ? RECORDED : now.lastEventStatus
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
  const working = now.moveType === IN_YARD_MOVE ? now : inDuty(now, ON_DUTY)
  return inMove(working, IN_YARD_MOVE, BY_YARD)
}

const outsideYard = (now: Present): Present =>
  now.moveType === IN_YARD_MOVE && now.moveOrigin === BY_YARD ? { ...now, ...WITHOUT_MOVE } : now

/** The co-driver drives now, and this driver no longer does. If he had none of this drive, he goes on with what he did before it. */
const beside = (now: Present, isHers = false): Present => ({
  ...(now.currentDuty === DRIVING ? inDuty(now, isHers ? now.dutyBefore : ON_DUTY) : now),
  ...WITHOUT_MOVE,
  coDriverNotDriving: true,
})
