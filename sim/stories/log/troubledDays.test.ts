/*
 * Plays 29 hours of a driver's work against a server that fails in a new way at nearly every step,
 * then compares both logs row by row. STORY sets the trouble, the duty and the length of each
 * step, and the truck moves or stands to match. Once the server is back, time passes for the
 * waiting rows to be sent. Then the phone's rows are turned into the server's form, and both sides
 * are compared as sorted texts.
 */
import { expect, test } from 'vitest'
import { getPeopleID } from '../../../src/config/signIn.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { textOf } from '../../../src/elog/testing/testLog.ts'
import {
  DRIVING,
  type Duty,
  OFF_DUTY,
  ON_DUTY,
  SLEEPER,
  US_VIOLATION,
} from '../../../src/records/log/elogRow.ts'
import { toServer } from '../../../src/upload/log/logRow.ts'
import type { Row } from '../../carrier/holdings.ts'
import type { Trouble } from '../../carrier/trouble.ts'
import { simulatedDay } from '../../day.ts'

/**
 * Three steps in a row have this trouble, 11, 10 and 3 hours: the server is away for a full day.
 */
const DOWN: Trouble = { kind: 'down' }

/** What the driver does, for how many hours, and how the server is meanwhile. The clocks go back in the night. */
const STORY: [Duty, number, Trouble][] = [
  [ON_DUTY, 1, { kind: 'loses replies' }],
  [DRIVING, 1, { kind: 'slow', ms: 45 * SECOND }],
  [ON_DUTY, 1, { kind: 'refuses' }],
  [DRIVING, 11, DOWN],
  [SLEEPER, 10, DOWN],
  [OFF_DUTY, 3, DOWN],
  [ON_DUTY, 1, { kind: 'wi-fi login' }],
  [DRIVING, 1, { kind: 'loses replies' }],
]

test('the server loses replies, refuses and is away for a day: then it holds the log as the phone does', async () => {
  const { driver, server, time, truck } = await simulatedDay({ from: '2026-10-31T08:00' })
  // Taken before the story starts, because todayMidnight() moves on to the next day while it runs.
  const [firstDay, since] = [todayMidnight(), dayDelta(todayMidnight(), -13)]
  for (const [duty, hours, trouble] of STORY) {
    // The trouble comes before the change of duty, so that the change itself already meets it.
    server.suffer(trouble)
    await driver.goes(duty)
    if (duty === DRIVING) truck.crawl()
    else truck.brake()
    await time.passes(hours * HOUR)
  }
  server.comesBack()
  await time.passes(30.25 * MINUTE)
  await driver.goes(OFF_DUTY)
  await time.passes(20 * SECOND)

  const rows = await readDay(since, { lastDay: todayMidnight() })
  const dutiesOf = (day: number) =>
    textOf(
      rows.filter((row) => isDutyRow(row) && row.logdate === day),
      day,
    )
  // The figures are hours gone by since midnight, not those on a wall clock: ten hours of sleep
  // from 22 end at 8, although the clocks were set back in between. The last drive starts at 12
  // and takes an hour and the half hour after the server's return, so it ends at 13:30.
  expect([firstDay, todayMidnight()].map(dutiesOf)).toEqual([
    'off 0-8, on 8-9, drive 9-10, on 10-11, drive 11-22, sleep 22-24',
    'sleep 0-8, off 8-11, on 11-12, drive 12-13:30, off 13:30-13:31',
  ])
  // He drove 12 hours on the first day, one from 9 and eleven from 11, which is more than the US
  // rules allow.
  expect(rows.filter(({ logdate }) => logdate === firstDay).map(({ status }) => status)).toContain(
    US_VIOLATION,
  )

  const held = server.holdings.logs[getPeopleID()].filter(({ STARTTIME }) => STARTTIME >= since)
  // Sorted, because the server may have received the rows in another order. A row stored twice
  // after a lost reply would still show, as the lists would differ in length.
  expect(held.map(told).sort()).toEqual(rows.map(toServer).map(told).sort())
  expect(rows.filter(({ uploaded }) => uploaded === 0)).toEqual([])
})

const FIELDS =
  `DUTYSTATUS STARTTIME ENDTIME LAT LON CITY STATE INSPECTIONTIME DEFECTS VIOLATION REASON ODOMETER ASSETID
  INSPECTION_ASSETID EVENT_STATUS DRIVE_ODOM_EDIT AUTHORITY`.split(/\s+/)

/** What has no value may be 0 on one side and an empty text on the other. */
const told = (row: Row) => FIELDS.map((name) => (Number(row[name]) === 0 ? '' : row[name])).join(' ')
