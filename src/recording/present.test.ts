import fc from 'fast-check'
import { expect, test } from 'vitest'
import {
  AS_BREAK,
  AS_ITSELF,
  AS_WAITING,
  BY_HAND,
  BY_YARD,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  NO_MOVE,
} from '../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { BY_CABLE, BY_HIMSELF, BY_NOBODY } from '../records/route/routeData.ts'
import { nextPresent, type Present, type PresentEvent } from './present.ts'

const RESTING: Present = {
  currentDuty: OFF_DUTY,
  dutyBefore: ON_DUTY,
  chosenDuty: OFF_DUTY,
  chosenAt: 0,
  countsAs: AS_ITSELF,
  chosenCountsAs: AS_ITSELF,
  lastEventStatus: 0,
  moveType: NO_MOVE,
  moveOrigin: BY_HAND,
  coDriverNotDriving: false,
  seatSaidBy: BY_NOBODY,
  wheelSaidAt: 0,
  takingBreak: false,
}

const wakes = (duty: Duty): PresentEvent => ({
  afterPause: { duty, moveType: NO_MOVE, moveOrigin: BY_HAND, since: 0, isChosen: true },
})

const after = (events: PresentEvent[]) => events.reduce(nextPresent, RESTING)

const anything = fc.oneof<fc.Arbitrary<PresentEvent>[]>(
  fc.record({ duty: fc.constantFrom(OFF_DUTY, SLEEPER, DRIVING, ON_DUTY), takesBreak: fc.boolean() }),
  fc.record({ move: fc.constantFrom(NO_MOVE, IN_YARD_MOVE, IN_PERSONAL_CONVEYANCE) }),
  fc.record({ yard: fc.constantFrom('in yard', 'left yard') }),
  fc.record({ seat: fc.constantFrom('wheel', 'beside'), by: fc.constantFrom(BY_HIMSELF, BY_CABLE) }),
)

test('whatever happens, who sits beside neither drives nor moves the truck, and a break is taken off duty', () => {
  const history = fc.array(anything, { maxLength: 12 })
  const isSound = ({ currentDuty, moveType, coDriverNotDriving, takingBreak }: Present) =>
    !(coDriverNotDriving && (currentDuty === DRIVING || moveType !== NO_MOVE)) &&
    !(takingBreak && (currentDuty !== OFF_DUTY || moveType !== NO_MOVE)) &&
    !(moveType === IN_YARD_MOVE && currentDuty !== ON_DUTY) &&
    !(moveType === IN_PERSONAL_CONVEYANCE && currentDuty !== OFF_DUTY)
  fc.assert(fc.property(history, (events) => isSound(after(events))))
})

const WORK: PresentEvent = { duty: ON_DUTY }
const HANDED_OVER: PresentEvent = { seat: 'beside' }
const CABLE_TALKS: PresentEvent = { seat: 'wheel', by: BY_CABLE }
const CABLE_SILENT: PresentEvent = { seat: 'beside', by: BY_CABLE }

test.each<{ story: string; events: PresentEvent[]; ends: Partial<Present> }>([
  {
    story: 'a yard begins a yard move, and its edge ends it',
    events: [WORK, { yard: 'in yard' }, { yard: 'left yard' }],
    ends: { currentDuty: ON_DUTY, moveType: NO_MOVE },
  },
  {
    story: 'whoever drives into a yard is on duty there',
    events: [{ duty: DRIVING }, { yard: 'in yard' }],
    ends: { currentDuty: ON_DUTY, moveType: IN_YARD_MOVE, moveOrigin: BY_YARD },
  },
  {
    story: 'a yard move that he began himself outside of any yard goes on',
    events: [WORK, { move: IN_YARD_MOVE }, { yard: 'left yard' }],
    ends: { moveType: IN_YARD_MOVE, moveOrigin: BY_HAND },
  },
  {
    story: 'who rests on duty in a yard rests on when the phone finds the yard again',
    events: [{ duty: ON_DUTY, countsAs: AS_BREAK }, { yard: 'in yard' }],
    ends: { countsAs: AS_BREAK, moveType: IN_YARD_MOVE },
  },
  {
    story: 'who says that he waits while his truck still rolls waits on when his phone wakes',
    events: [{ duty: OFF_DUTY, countsAs: AS_WAITING }, { duty: DRIVING, isNoticed: true }, wakes(OFF_DUTY)],
    ends: { currentDuty: OFF_DUTY, countsAs: AS_WAITING },
  },
  {
    story: 'and so does who says that he rests on duty',
    events: [{ duty: ON_DUTY, countsAs: AS_BREAK }, { duty: DRIVING, isNoticed: true }, wakes(ON_DUTY)],
    ends: { currentDuty: ON_DUTY, countsAs: AS_BREAK },
  },
  {
    story: 'a yard is nothing to a driver who rests',
    events: [{ duty: SLEEPER }, { yard: 'in yard' }],
    ends: { currentDuty: SLEEPER, moveType: NO_MOVE },
  },
  {
    story: 'whoever hands over the wheel drives no more',
    events: [{ duty: DRIVING }, HANDED_OVER],
    ends: { currentDuty: ON_DUTY, coDriverNotDriving: true },
  },
  {
    story: 'who rested when his colleague set off rests on',
    events: [{ duty: SLEEPER }, { duty: DRIVING, isNoticed: true }, HANDED_OVER],
    ends: { currentDuty: SLEEPER, coDriverNotDriving: true },
  },
  {
    story: 'whoever chooses to drive has taken the wheel',
    events: [HANDED_OVER, { duty: DRIVING }],
    ends: { currentDuty: DRIVING, coDriverNotDriving: false },
  },
  {
    story: 'who goes to work beside his driving colleague is no driver',
    events: [HANDED_OVER, WORK],
    ends: { currentDuty: ON_DUTY, coDriverNotDriving: true },
  },
  {
    story: 'a cable that is loose ends no personal conveyance',
    events: [{ move: IN_PERSONAL_CONVEYANCE }, CABLE_SILENT],
    ends: { moveType: IN_PERSONAL_CONVEYANCE, coDriverNotDriving: false },
  },
  {
    story: 'a cable that talks again takes back its silence',
    events: [CABLE_SILENT, CABLE_TALKS],
    ends: { coDriverNotDriving: false },
  },
  {
    story: 'and not his own word that he is no driver, whatever the cable did before',
    events: [CABLE_SILENT, { seat: 'wheel' }, HANDED_OVER, CABLE_SILENT, CABLE_TALKS],
    ends: { coDriverNotDriving: true },
  },
  {
    story: 'personal conveyance is no break',
    events: [{ duty: OFF_DUTY, takesBreak: true }, { move: IN_PERSONAL_CONVEYANCE }],
    ends: { moveType: IN_PERSONAL_CONVEYANCE, takingBreak: false },
  },
])('$story', ({ events, ends }) => {
  expect(after(events)).toMatchObject(ends)
})
