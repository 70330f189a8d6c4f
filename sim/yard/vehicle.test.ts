// What a driver enters about his vehicle without a network must not get lost, whatever ends his app.
import { expect, test } from 'vitest'
import { GET_JOBS } from '../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { faultsOf } from './judge.ts'
import {
  arrives,
  changesNetwork,
  enters,
  isKilled,
  isRejected,
  lendsPhone,
  signsOut,
  takes,
} from './trucker.ts'
import { drive, openYard, type Trucker, type Yard } from './yard.ts'

const ENDS: Record<string, (yard: Yard, trucker: Trucker) => Promise<void>> = {
  'he finds his app killed': isKilled,
  'his key is rejected': async (yard, trucker) => {
    changesNetwork(yard, trucker, false)
    await isRejected(yard, trucker)
  },
  'another driver has his phone': async (yard, trucker) => {
    changesNetwork(yard, trucker, false)
    await lendsPhone(yard, trucker, 'Renee')
  },
}

test.each(Object.keys(ENDS))('truck, trailer and document stay his, when %s', async (end) => {
  const yard = openYard()
  const dale = await arrives(yard, 'Dale')
  changesNetwork(yard, dale, true)
  await takes(yard, dale, yard.trucks[2], 'the manifest')
  await enters(yard, dale, { document: 'BOL 99', trailer: 'Trailer 4807' })
  await yard.time.passes(5 * SECOND)
  await ENDS[end](yard, dale)
  expect(dale.app.routeData).toMatchObject({
    routeTractorID: 43,
    routeTrailerID: 63,
    routeTrackingID: 'BOL 99',
  })

  await enters(yard, dale, { document: 'BOL 100', trailer: 'Trailer 4807' })
  changesNetwork(yard, dale, false)
  await yard.time.passes(3 * MINUTE)
  expect(faultsOf(yard)).toEqual([])
})

test('an engine that speaks before the job list has come erases nothing', async () => {
  const yard = openYard()
  const dale = await arrives(yard, 'Dale')
  await enters(yard, dale, { document: 'BOL 99', trailer: 'Trailer 4807' })
  void dale.hands.setCurrentDuty(ON_DUTY)
  await yard.time.passes(MINUTE)
  await drive(yard, [dale], 5)
  yard.carrier.suffer({ kind: 'slow', command: GET_JOBS, ms: 20 * SECOND, times: 100 })
  await signsOut(yard, dale)
  await yard.time.passes(10 * MINUTE)
  expect(faultsOf(yard)).toEqual([])
})
