/*
 * Checks facts that are computed anew at each call from settings and records, so a test changes an
 * input and asks again at once. The records are reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { setConfigID } from '../settings.ts'
import { getRoutingMode } from './appFacts.ts'
import { isUsingV1 } from './engineDevice.ts'
import { convertOdometerToCountry } from './measures.ts'
import { isAlbertaRules, ShowViolationRoadside } from './ruleChoices.ts'

beforeEach(resetRecords)

test('a Bluetooth LE device counts as new from firmware 120 on', () => {
  // Family 4 is above `IOSIX_WIFI`, so the firmware alone decides: 119 is below 120 and old, 120
  // is not.
  setConfigID('ENABLE_ENGINE_CONNECTION', 4)
  const isOld = [119, 120].map((version) => {
    firmware.ioSixFwVersion = version
    return isUsingV1()
  })
  expect(isOld).toEqual([true, false])
})

test('nobody sees the violations of a driver who is exempt from the rules', () => {
  setConfigID('SHOW_VIOLATION_ROADSIDE', '1')
  expect(ShowViolationRoadside()).toBe(true)
  // Cycle 0 means exempt, which outweighs the switch that is still on.
  setConfigID('CYCLE', 0)
  expect(ShowViolationRoadside()).toBe(false)
})

test("Alberta's own rules need a driver in Canada", () => {
  // Cycle 8 isn't enough by itself: while `hoursLeft` names no country, `RULE_COUNTRY` decides.
  setConfigID('CANADA_CYCLE_SELECTION', 8)
  expect(isAlbertaRules()).toBe(false)
  setConfigID('RULE_COUNTRY', 1)
  expect(isAlbertaRules()).toBe(true)
})

test('an odometer reads whole kilometres or miles', () => {
  const read = [1, 0].map((metric) => {
    setConfigID('METRIC', metric)
    return convertOdometerToCountry(100)
  })
  // 100 miles times `KM_CONV` round to 161; without metric the factor is 1.
  expect(read).toEqual([161, 100])
})

test('an ELD works with a route of stops, as the routing mode does and the map mode does not', () => {
  const hasRoute = [1, 2, 3].map((mode) => {
    setConfigID('APP_MODE', mode)
    return getRoutingMode()
  })
  expect(hasRoute).toEqual([true, false, true])
})
