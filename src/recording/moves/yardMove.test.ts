/*
 * Walks one simulated day through followYard and saveManualMove, where each step starts from the
 * duty and move that the step before it left.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { duty, IN_YARD_MOVE, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { saveManualMove } from './specialMove.ts'
import { followYard } from './yardMove.ts'

test('a yard ends the yard move that it began, and not the one that the driver began elsewhere', async () => {
  const { driver } = await simulatedDay()
  const now = () => [duty.currentDuty, duty.moveType]
  await driver.goes(OFF_DUTY)
  await followYard('in yard')
  expect(now()).toEqual([OFF_DUTY, NO_MOVE])

  await driver.goes(DRIVING)
  await followYard('in yard')
  expect(now()).toEqual([ON_DUTY, IN_YARD_MOVE])
  await followYard('left yard')
  expect(now()).toEqual([ON_DUTY, NO_MOVE])

  // This leaves moveTypeAuto false and manualYardMove true; duty and move type look just as they
  // did after the yard's own entry.
  await saveManualMove(IN_YARD_MOVE)
  await followYard('left yard')
  expect(now()).toEqual([ON_DUTY, IN_YARD_MOVE])
})
