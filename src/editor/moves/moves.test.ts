/*
 * Tests which special moves a duty permits, and what a chosen move leaves in the log, the settings
 * and the shared records. Each test begins with a simulated day on which the carrier's exemption
 * has been given its names. A refused move shows at once, by a false result and a message. The log
 * rows of an accepted one are read only after simulated time has passed. Two further tests cover
 * the change between driver and co-driver, and the exemption of a single duty.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isSpecialExemptionEnabled } from '../../elog/specialExemption.ts'
import { duty } from '../../records/log/duty.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import { personalConveyance } from '../../records/log/personalConveyance.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { routeData } from '../../records/route/routeData.ts'
import { toggleDriverRole } from './driverRole.ts'
import { type MoveChoice, selectMoveType } from './selectMoveType.ts'
import { setSpecialExempt } from './specialExempt.ts'

async function begin(options: Parameters<typeof simulatedDay>[0] = {}) {
  const day = await simulatedDay(options)
  // Both names are needed, because one refusal quotes the description "Flood relief" and another
  // the button "Relief".
  Object.assign(specialExemption, { specialExemptionDesc: 'Flood relief', specialExemptionButton: 'Relief' })
  return day
}

// Each case pairs a move with a state that forbids it. Choice 4 comes twice: on duty 1 it fails
// because he is not off duty, and off duty it fails in the Canadian edition because no engine is
// connected.
test.each<{ choice: MoveChoice; on: Duty; canadaSpecific?: 1; why: string }>([
  { choice: 1, on: 0, why: 'You cannot select Yard Moves unless you are On Duty.' },
  {
    choice: 2,
    on: 3,
    why: 'You cannot select Authorized Personal Use of CMV unless you are Off Duty.',
  },
  {
    choice: 4,
    on: 1,
    why: 'You cannot select Authorized Personal Use of CMV for Flood relief unless you are Off Duty.',
  },
  { choice: 3, on: 2, why: 'You are already Driving, move to Off Duty.' },
  {
    choice: 4,
    on: 0,
    canadaSpecific: 1,
    why: 'You cannot select Relief unless you are connected to the engine.',
  },
])('on duty $on: $why', async ({ choice, on, why, canadaSpecific }) => {
  // Cases without canadaSpecific pass undefined here, so begin falls back to its empty options.
  const { driver } = await begin(canadaSpecific && { edition: { canadaSpecific } })
  await driver.goes(on)
  expect(selectMoveType(choice)).toBe(false)
  expect(prompt.shown?.modalMsg).toBe(why)
  // A refusal must leave nothing half done: no move, no change of role and no exemption.
  expect([duty.moveType, routeData.coDriverNotDriving, isSpecialExemptionEnabled()]).toEqual([
    0,
    false,
    false,
  ])
})

test('a Canadian driver goes no farther on his own account than a day allows', async () => {
  const { driver } = await begin()
  await driver.goes(0)
  setConfigID('HOME_COUNTRY', 1)
  // One above the limit is refused and exactly 75 is accepted, so the limit itself still counts as
  // allowed.
  personalConveyance.totalPCOdometerForDay = 76
  expect(selectMoveType(2)).toBe(false)
  expect(prompt.shown?.modalMsg).toContain('allowed 75 km')
  personalConveyance.totalPCOdometerForDay = 75
  expect(selectMoveType(2)).toBe(true)
})

test('the carrier’s exemption is driven as personal conveyance, and the log tells both', async () => {
  const { driver, time } = await begin()
  await driver.goes(0)
  await time.passes(5 * MINUTE)
  expect(selectMoveType(4)).toBe(true)
  await time.passes(2 * MINUTE)
  const rows = await readDay(eLogData.currentLogDate)
  expect(rows.at(-1)).toMatchObject({ status: 22 })
  // The exemption is noted on the off-duty row, while the move itself is the last row, with status
  // 22.
  expect(rows.findLast(({ status }) => status === 0)?.reason).toContain('|Flood relief|')
  // Choice 4 is kept as move type 2, the same as personal use, both in memory and in the settings.
  // The type alone therefore does not tell the two apart.
  expect([duty.moveType, configNumber('SPECIAL_MOVE_TYPE')]).toEqual([2, 2])

  // Choice 0 ends the move. It has to switch the exemption off as well and bring the log back to
  // status 0.
  selectMoveType(0)
  await time.passes(2 * MINUTE)
  expect([duty.moveType, isSpecialExemptionEnabled()]).toEqual([0, false])
  expect((await readDay(eLogData.currentLogDate)).at(-1)).toMatchObject({ status: 0 })
})

test('a driver hands the wheel over, and takes it back', async () => {
  const { driver, time } = await begin()
  await driver.goes(3)
  // A yard move is set first, so the test can show that "No" keeps it and that handing over the
  // wheel ends it.
  selectMoveType(1)
  await time.settled()
  driver.answers('No')
  await toggleDriverRole()
  expect([routeData.coDriverNotDriving, duty.moveType]).toEqual([false, 1])
  driver.answers('Yes')
  await toggleDriverRole()
  expect([routeData.coDriverNotDriving, duty.moveType]).toEqual([true, 0])
  driver.answers('Yes')
  await toggleDriverRole()
  expect(routeData.coDriverNotDriving).toBe(false)
  // The wildcard before "Driver" lets the pattern match both modes. Just two events are expected
  // from three calls, as the one answered "No" must write none.
  const events = await db.read<{ msg: string }>(
    "SELECT msg FROM eventlog WHERE msg LIKE 'Setting to %Driver mode%'",
  )
  expect(events.map(({ msg }) => msg)).toEqual([
    'Setting to Non-Driver mode for 06/10/2026',
    'Setting to Driver mode for 06/10/2026',
  ])
})

test('one duty of the day goes under the carrier’s exemption, and out again', async () => {
  await begin()
  const item = eLogData.items[0]
  // The reason already has the note. It must come back with the note only once, and without the
  // blank before the bar.
  const noted = await setSpecialExempt({ ...item, reason: 'sandbags |Flood relief|' }, true)
  expect(noted).toBe('sandbags|Flood relief|')
  expect(eLogData.items[0].reason).toBe(noted)
  // Taking the exemption away leaves just the driver's own words, in the returned text and in the
  // shown log.
  expect(await setSpecialExempt(eLogData.items[0], false)).toBe('sandbags')
  expect(eLogData.items[0].reason).toBe('sandbags')
})
