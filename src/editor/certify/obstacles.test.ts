/*
 * Checks which obstacle `obstacleTo` names first. Each case changes a few facts of a day that
 * passes, under a carrier that demands everything, so the order of the checks shows as well as the
 * checks themselves.
 */
import { expect, test } from 'vitest'
import { certification } from '../../records/log/certification.ts'
import { obstacleTo } from './obstacles.ts'

/**
 * Sits on the limits: 15 minutes are still tolerated, while the case with 16 is stopped, and
 * 'BL-77' has just the 5 characters that `strict` demands.
 */
const complete = {
  unidentifiedDriving: 15,
  isAtWork: false,
  isWhole: true,
  isOld: false,
  hasDriven: true,
  vehicle: { odometer: 411_000, truck: 11, document: 'BL-77' },
  odometers: { start: 410_000, end: 411_000 },
}
const strict = {
  ...certification,
  requireShippingDocOnCertify: true,
  requireEndODOnCertify: true,
  requireTractorIDOnCertify: true,
  ShippingDocMinLen: 5,
}
/**
 * 0 and '' are how a `DayVehicle` says that it has none.
 */
const nothing = { odometer: 0, truck: 0, document: '' }

// The blanks around ' BL7 ' don't count: 3 characters remain, fewer than 5.
test.each([
  { when: 'nothing is missing', day: {}, obstacle: undefined },
  {
    when: 'all is missing',
    day: { unidentifiedDriving: 16, isAtWork: true },
    obstacle: 'unidentified driving',
  },
  { when: 'he works today', day: { isAtWork: true, isWhole: false }, obstacle: 'at work' },
  { when: 'he works and data is missing', day: { isAtWork: true, vehicle: nothing }, obstacle: 'at work' },
  {
    when: 'data and odometers are missing',
    day: { vehicle: nothing, odometers: { start: 0, end: 0 } },
    obstacle: 'required information',
  },
  {
    when: 'the document is too short without its blanks',
    day: { vehicle: { ...complete.vehicle, document: ' BL7 ' } },
    obstacle: 'required information',
  },
  { when: 'the odometers run backwards', day: { odometers: { start: 9, end: 8 } }, obstacle: 'odometers' },
  { when: 'nobody drove', day: { hasDriven: false, vehicle: nothing }, obstacle: undefined },
  { when: 'the day is long past', day: { isOld: true, vehicle: nothing }, obstacle: undefined },
])('what a driver must do before he certifies, when $when', ({ day, obstacle }) => {
  // The spread replaces whole fields, which is why the case of the short document copies the rest
  // of the vehicle.
  expect(obstacleTo({ ...complete, ...day }, strict)).toBe(obstacle)
})
