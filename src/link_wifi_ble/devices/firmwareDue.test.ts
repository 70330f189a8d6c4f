/*
 * Checks `decideUpdate` with a table of cases, each changing a few facts about an outdated device.
 * The time is fixed and passed in, so the waits don't depend on when the test runs.
 */
import { expect, test } from 'vitest'
import { MINUTE } from '../../core/text/units.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { decideUpdate } from './firmwareDue.ts'

const NOW = Date.UTC(2026, 5, 10, 12)
/**
 * The second generation compares 312 with 325, the old one its version with 119. Fields not named
 * here keep the values of `firmware`, among them the wait that the 10-minute case relies on.
 */
const outdated = { ...firmware, UPDATE_FW: '119', UPDATE_FW2: '325', ioSixFwVersion: 312 }

test.each([
  { when: 'the device is outdated', known: {}, isDue: true },
  {
    when: 'the last try was 10 minutes ago',
    known: { lastUpdateBegunAt: NOW - 10 * MINUTE },
    isDue: false,
  },
  {
    when: 'the last try was 12 minutes ago, and the carrier wants one every 11',
    known: { lastUpdateBegunAt: NOW - 12 * MINUTE, timeBetweenTries: 11 * MINUTE },
    isDue: true,
  },
  {
    when: 'that one still runs',
    known: {
      updateBegunAt: NOW - 12 * MINUTE,
      lastUpdateBegunAt: NOW - 12 * MINUTE,
      timeBetweenTries: 11 * MINUTE,
    },
    isDue: false,
  },
  {
    when: 'the support forces it while an upload runs',
    known: { updateBegunAt: NOW, forceFWUpdate: true },
    isDue: false,
  },
  { when: 'the carrier wants none', known: { UPDATE_FW2: '' }, isDue: false },
  { when: 'it is of the old generation', known: { ioSixFwVersion: 118 }, isDue: false },
  { when: 'it is an old one', known: { ioSixFwVersion: 118 }, isSecondGeneration: false, isDue: true },
  { when: 'the driver is at work', known: { forceFWUpdate: true }, isGood: false, isDue: false },
])('an update is due, when $when: $isDue', ({ known, isDue, isSecondGeneration = true, isGood = true }) => {
  // `known` is spread last, so a case's own values win over the outdated ones.
  expect(decideUpdate({ ...outdated, ...known }, { now: NOW, isSecondGeneration, isGood })).toBe(isDue)
})
