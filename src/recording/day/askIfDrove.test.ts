import { expect, test } from 'vitest'
import { HOUR } from '../../core/text/units.ts'
import { rowsOf } from '../../elog/testing/testLog.ts'
import { unloggedWay } from './askIfDrove.ts'

const TRUCK = 41
/** About seven miles north of where he parked. */
const ELSEWHERE = { lat: 39.1, lon: -95 }

test.each([
  { so: 'his truck is elsewhere after a rest', log: 'drive 7-8, on 8-8:10, off 8:10-12', way: 9 },
  { so: 'he has gone to work since', log: 'drive 7-8, off 8-11, on 11-12', way: 9 },
  { so: 'he worked all the time', log: 'drive 7-8, on 8-12', way: undefined },
  { so: 'he has driven since', log: 'drive 7-8, off 8-9, drive 9-9:10', way: undefined },
  { so: 'he has driven for himself', log: 'drive 7-8, off 8-9, pc 8:20-8:50', way: undefined },
  {
    so: 'others have brought it back',
    log: 'drive 7-8, off 8-12',
    here: { lat: 39, lon: -95 },
    way: undefined,
  },
  { so: 'it has just set off', log: 'drive 7-8, off 8-12', miles: 256_402, way: undefined },
])('when the engine is heard again, $so: $way miles unlogged', ({ log, here, miles = 256_409, way }) => {
  const rows = rowsOf(log).map((row) => ({
    ...row,
    assetid: TRUCK,
    odometer: 256_400,
    lat: '39',
    lon: '-95',
  }))
  const heard = { truck: TRUCK, engine: '', miles, at: rows[0].logdate + 12 * HOUR }
  expect(unloggedWay(rows, heard, here ?? ELSEWHERE)?.way).toBe(way)
})
