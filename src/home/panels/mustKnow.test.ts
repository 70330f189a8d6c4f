/*
 * Tests which notices the home page shows, in which order and with what wording. Each test sets
 * the shared records directly and reads the lines that `MUST_KNOW` yields at that moment; no page
 * is drawn.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { linesNow } from '../../core/screen/lines/line.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { certification } from '../../records/log/certification.ts'
import { BY_YARD, duty, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { setDrives, type UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { locationAccess } from '../../records/route/locationAccess.ts'
import { MUST_KNOW } from './mustKnow.ts'

// The records are shared by the whole app, so without this a notice caused in one test would show
// up in the next.
beforeEach(resetRecords)

const told = () => linesNow(MUST_KNOW, { now: Date.now() })

test('nothing is told while all is well', () => {
  expect(told()).toEqual([])
})

test('what spoils his log comes first, and what can be settled leads there', () => {
  const today = todayMidnight()
  certification.certDayList = [today]
  Object.assign(officeMessages, { messagesWaiting: 4, changeRequestCount: 1 })
  const drive = { DRIVEDAY: today, isInLog: true, startTime: today, endTime: today + 12 * MINUTE }
  setDrives([drive as UnassignedDrive])
  // Set last but expected first: the order comes from the list, not from when something happened.
  locationAccess.isDenied = true

  // Counts of 1 and of several are mixed to cover both wordings. The second value tells whether a
  // tap leads anywhere.
  expect(told().map(({ text, tap }) => [text, tap !== undefined])).toEqual([
    ['Location is denied to this app.', true],
    ['12 minutes of unidentified driving', true],
    ['4 messages', true],
    ['The office asks for a change of your log', true],
    ['1 log to certify', true],
  ])
})

// The last row has no `line`: a yard move begun by the yard itself calls for no warning.
test.each([
  { duty: 'a rest', now: { currentDuty: OFF_DUTY }, line: 'Off Duty' },
  {
    duty: 'a yard move that he began',
    now: { currentDuty: ON_DUTY, moveType: IN_YARD_MOVE },
    line: 'On Duty (Yard Moves)',
  },
  {
    duty: 'a yard move that ends at the gate',
    now: { currentDuty: ON_DUTY, moveType: IN_YARD_MOVE, moveOrigin: BY_YARD },
  },
] as const)('in a truck that moves under $duty he reads: $line', ({ now, line }) => {
  Object.assign(duty, now)
  // Speed and position are both stamped with the present moment, so the truck counts as moving
  // now.
  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  expect(told().map(({ text }) => text)).toEqual(line ? [`The truck moves, and you are ${line}`] : [])
})
