import { expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { at, DAY, rowsOf } from '../../elog/testing/testLog.ts'
import { usePhone } from '../../platform/phone.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { personalConveyance } from '../../records/log/personalConveyance.ts'
import { getTotalPCOdometerForDay } from './personalConveyance.ts'

test('the distance on the driver’s own account counts within its moves, for today whatever day is shown', async () => {
  steppedTime('2026-06-10T20:00')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  setPeopleID(7)
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 8-9, pc 8-9, off 10-11, pc 10-11') }))
  const readings = [
    ['7:59', '900'],
    // The engine computer has just woken up.
    ['8', ''],
    ['8:01', '1000.7'],
    ['8:30', '1012.2'],
    ['9', '1050'],
    ['10:05', '1100'],
    ['10:55', '1105'],
  ]
  await db.writeAll(
    'INSERT INTO periodic (peopleid, transtime, iosixstr) VALUES (7, ?, ?)',
    readings.map(([clock, odometer]) => [at(clock), `1,2,${odometer},4`]),
  )
  eLogData.currentLogDate = at('-24')
  await getTotalPCOdometerForDay()
  expect(personalConveyance).toEqual({ totalPCOdometerForDay: 0, totalPCOdometerForCurrentDay: 17 })
})
