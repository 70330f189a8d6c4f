import { expect, test } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { createTables } from '../config/database/schema.ts'
import { db, openKVDDatabase } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { setPeopleID } from '../config/signIn.ts'
import { resetRecords } from '../core/record.ts'
import { dayDelta } from '../core/time/clock.ts'
import { adoptRows } from '../elog/adoptRows.ts'
import { lockElog } from '../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { cleanEndTimes } from '../elog/day/cleanEndTimes.ts'
import { updatePendingLocations } from '../elog/day/pendingLocations.ts'
import { fillEldGaps } from '../elog/fillEldGaps.ts'
import { DAY, rowsOf } from '../elog/testing/testLog.ts'
import { getViolations } from '../hos/violations.ts'
import { addCity } from '../places/cityCache.ts'
import { usePhone } from '../platform/phone.ts'
import { fillBlankCityStates } from './minute/blankTowns.ts'

const YESTERDAY = dayDelta(DAY, -1)

/** A day with work for each repair: a hole, a short end, a duty without a town, a place without a name. */
async function untidyDay(): Promise<void> {
  const time = steppedTime('2026-06-10T12:00')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ city: 'Tulsa', state: 'OK', lat: 36.1, lon: -95.9, country: 'US' })
  const [first, ...others] = rowsOf('off 0-6, drive 6-22, on 23-23:57', YESTERDAY)
  const inserts = [{ ...first, city: 'Tulsa', state: 'OK', lat: '36.1', lon: '-95.9' }, ...others]
  await changeDay(YESTERDAY, () => ({ ...NO_CHANGE, inserts }))
  await db.write(`INSERT INTO elog (peopleid, logdate, status, starttime, endtime)
    SELECT -1, logdate, 30, starttime, starttime FROM elog LIMIT 1`)
  await time.settled()
}

test.each([
  { who: 'the repair of the log', writes: () => fillEldGaps(YESTERDAY, { force: true }) },
  { who: 'the clean-up of its ends', writes: cleanEndTimes },
  { who: 'the search for towns', writes: fillBlankCityStates },
  { who: 'the search for places', writes: updatePendingLocations },
  { who: 'the hours rules', writes: () => getViolations(YESTERDAY) },
  { who: 'the adoption of rows that nobody owns', writes: adoptRows },
])('$who changes a day, but not once the driver has certified it', async ({ writes }) => {
  await untidyDay()
  const open = await readDay(YESTERDAY)
  await writes()
  expect(await readDay(YESTERDAY)).not.toEqual(open)

  await untidyDay()
  await lockElog(YESTERDAY)
  const certified = await readDay(YESTERDAY)
  await writes()
  expect(await readDay(YESTERDAY)).toEqual(certified)
})
