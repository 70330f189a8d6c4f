import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { at, DAY, rowsOf } from '../../elog/testing/testLog.ts'
import { setDrives, type UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { addDriving } from './addDriving.ts'
import { placeOfStretch } from './missedDriving.ts'

const YESTERDAY = dayDelta(DAY, -1)
const TRUCK = 41
const drive = (start: string, end: string, way: number): UnassignedDrive => ({
  startTime: at(start, YESTERDAY),
  endTime: at(end, YESTERDAY),
  way,
  DRIVEDAY: YESTERDAY,
  assetid: TRUCK,
  isInLog: true,
  lat: '37',
  lon: '-94',
  vin: '',
})

test.each([{ order: [0, 1] }, { order: [1, 0] }])(
  'who takes over two drives out of one rest, in the order $order, has the miles of each',
  async ({ order }) => {
    await simulatedDay()
    const inserts = rowsOf('on 0-7, off 7-12, on 12-24', YESTERDAY).map(({ rowid: _, ...row }) => {
      const odometer = row.starttime < at('12', YESTERDAY) ? 256_400 : 256_460
      return { ...row, assetid: TRUCK, odometer }
    })
    const asGiven = { evenCertified: true, mayCutDriving: 'copy of the server' } as const
    await changeDay(YESTERDAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts }), asGiven)
    const drives = [drive('8', '8:40', 600), drive('10', '10:30', 1200)]
    setDrives(drives)
    for (const nth of order) {
      await addDriving(drives[nth], (rows) => placeOfStretch(rows, drives[nth]))
      setDrives(drives.filter((_, place) => place !== nth))
    }
    const odometers = (await readDay(YESTERDAY)).map(({ odometer }) => Number(odometer) - 256_400)
    expect(odometers).toEqual([0, 0, 0, 20, 20, 60, 60])
  },
)
