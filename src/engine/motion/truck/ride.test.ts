import { expect, test } from 'vitest'
import { steppedTime } from '../../../../sim/time.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { devicesOnBoard, followRide } from './ride.ts'

test.each([
  { halt: 'a light', lasts: 40 * SECOND, onBoard: ['A1'] },
  { halt: 'a truck stop', lasts: 3 * MINUTE, onBoard: [] },
])('after two minutes, $halt and two minutes more, $onBoard rides along', async ({ lasts, onBoard }) => {
  const time = steppedTime('2026-06-10T07:00')
  const device = { id: '', serial: 'A1', heardSince: Date.now(), wasLinked: false, saved: false }
  const goes = async (isFast: boolean, ms: number) => {
    for (let left = ms; left > 0; left -= 10 * SECOND) {
      followRide(isFast)
      await time.passes(10 * SECOND)
      engineLink.devices = [{ ...device, heardAt: Date.now() }]
    }
  }
  await goes(true, 2 * MINUTE)
  await goes(false, lasts)
  await goes(true, 2 * MINUTE)
  expect(devicesOnBoard().map(({ serial }) => serial)).toEqual(onBoard)
})
