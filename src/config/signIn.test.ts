import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { build } from '../core/build.ts'
import { resetRecords } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { usePhone } from '../platform/phone.ts'
import { getAppNumericVer, getAppVer } from './facts/version.ts'
import { getGPSStatus, setGPSStatus } from './serverContact.ts'
import { setConfigID } from './settings.ts'
import { setCompanyID, setStartDayClockTime } from './signIn.ts'

const phone = simulatedPhone()

beforeEach(() => {
  resetRecords()
  usePhone(phone)
})

test.each([
  { RUN_BACKGROUND_MODE: 1, time: 1_700_000_000_999, runs: 'silent' },
  { RUN_BACKGROUND_MODE: 0, time: 1_700_000_000_999, runs: 'off' },
  { RUN_BACKGROUND_MODE: 1, time: 0, runs: 'off' },
])(
  'with the day clocked in at $time the app is $runs in the background',
  ({ RUN_BACKGROUND_MODE, time, runs }) => {
    setConfigID('RUN_BACKGROUND_MODE', RUN_BACKGROUND_MODE)
    setStartDayClockTime(time)
    expect(phone.lifeCycle.runsInBackground).toBe(runs)
  },
)

test('a position service that fails for a minute is reported, from its first failure on', async () => {
  const time = steppedTime()
  setGPSStatus(true)
  await time.passes(59 * SECOND)
  setGPSStatus(true)
  expect(getGPSStatus()).toBe(false)
  await time.passes(2 * SECOND)
  expect(getGPSStatus()).toBe(true)
  setGPSStatus(false)
  expect(getGPSStatus()).toBe(false)
})

test('versions compare as numbers, and only the makers see the build', () => {
  const versions = ['6.0.1.0', '6.0.1'].map((version) => {
    build.appVersion = version
    return getAppNumericVer()
  })
  expect(versions).toEqual([6010, 6010])
  setCompanyID(3)
  expect(getAppVer()).toBe('6.0.1')
  setCompanyID(32)
  expect(getAppVer()).toBe(`6.0.1.${build.buildnum}`)
})
