/*
 * Runs setCurrentCountryRules on an emptied simulated phone at a fixed noon, and checks what a
 * change leaves in the settings, in lte and in today's log. The cases cover a plain change, an
 * exempt driver and calls that overlap.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { getEventsForDate } from '../../elog/day/dayEvents.ts'
import { lte } from '../../records/carrier/lte.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { cycleLimit, restartHours } from './driversChoice.ts'
import { setCurrentCountryRules } from './switchCountry.ts'

beforeEach(async () => {
  steppedTime('2024-06-11T12:00')
  await emptyPhone(-1)
})

const notesOfToday = async () => (await getEventsForDate(todayMidnight())).map(({ msg }) => msg)

test.each([
  { country: US_RULES, cycle: 2, restart: 1, hours: [70, 24], note: 'US, US 70 Hour/8 Day' },
  {
    country: CANADIAN_RULES,
    cycle: 6,
    restart: 4,
    hours: [120, 72],
    note: 'Candian, Canada 120 Hour/14 Day - Cycle 2',
  },
  { country: CANADIAN_RULES, cycle: 8, restart: 3, hours: [1000, 36], note: 'Candian, Alberta Provincial' },
] as const)('the driver changes to $note', async ({ country, cycle, restart, hours, note }) => {
  // A US cycle takes its restart from this setting. The Canadian rows don't depend on it: their
  // restart follows from the cycle, 6 giving 4 and 8 giving 3.
  setConfigID('US_RESTART_CYCLE_SELECTION', 1)
  // The log is open at yesterday, yet the note has to land on today, the only day that
  // notesOfToday reads.
  eLogData.currentLogDate = dayDelta(todayMidnight(), -1)
  await setCurrentCountryRules(country, cycle)
  expect([cycleLimit() / HOUR, restartHours()]).toEqual(hours)
  expect([configNumber('CYCLE'), configNumber('RESTART_CYCLE')]).toEqual([cycle, restart])
  expect(lte).toMatchObject({ changes: 1, ruleCountry: country, cycle, restartCycle: restart })
  expect(await notesOfToday()).toEqual([`Setting Country Rules to ${note}`])
})

test('an exempt driver stays so behind the border', async () => {
  // With CYCLE at 0 the driver counts as exempt, so the change moves the country but must not
  // store the cycle 3 that it is given.
  setConfigID('CYCLE', 0)
  await setCurrentCountryRules(CANADIAN_RULES, 3)
  expect([configNumber('RULE_COUNTRY'), configNumber('CYCLE')]).toEqual([CANADIAN_RULES, 0])
  expect(await notesOfToday()).toEqual(['Setting Country Rules to Candian, Exempt Driver'])
})

test('of several border crossings at once the last one counts beside the first', async () => {
  // The first call is still running when the others arrive. The third overwrites the second as the
  // wanted change, and since its country is already in force by then, nothing follows: the cycle
  // stays 2 and doesn't become 1. Awaiting the first call is enough, because it would itself await
  // a follow-up.
  const first = setCurrentCountryRules(US_RULES, 2)
  void setCurrentCountryRules(CANADIAN_RULES, 3)
  void setCurrentCountryRules(US_RULES, 1)
  await first
  expect([configNumber('RULE_COUNTRY'), configNumber('CYCLE')]).toEqual([US_RULES, 2])
})
