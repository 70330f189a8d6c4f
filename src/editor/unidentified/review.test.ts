/*
 * Plays the review of unidentified driving from stored engine records to the driver's log.
 * `afterStrangeDriving` sets up a log of plain rest and four drives, opens the search and hands
 * out the actions of `openDriveReview`. The tests then answer the questions, and compare the log,
 * the stored answers and the notes. Where a message appears in the middle of an action, the
 * action's promise is kept, the message is polled for and answered, and only then is the promise
 * awaited.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { checkElogLock, lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { at, DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import {
  minutesOf,
  notes,
  recordAt,
  recordsOf,
  storeRecords,
  TRUCK,
} from '../../engine/upkeep/testing/records.ts'
import { minutesUnassigned, openUnassignedDriving } from '../../recording/unidentified/review.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { ACCEPTED, REJECTED, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { setGpsPoints } from '../../records/route/gpsList.ts'
import { type Manifest, routeData } from '../../records/route/routeData.ts'
import { recapOf } from '../../roadside/view/dayRecord.ts'
import { unidentifiedDrives } from '../../roadside/view/facts.ts'
import { endDriveReview, openDriveReview } from './driveReview.ts'

const YESTERDAY = dayDelta(DAY, -1)
const LONG_AGO = dayDelta(DAY, -20)
const LOG = 'off 0-24'
const POINT = { speed: 55, accuracy: 5, bearing: 90, src: 'O', country: 'US', state: 'All' } as const

/** The truck moved yesterday at six, twenty days ago at nine, and another truck at noon. */
async function afterStrangeDriving({ allDays = false } = {}) {
  const world = await simulatedDay()
  for (const day of [LONG_AGO, YESTERDAY]) {
    // The row ids are dropped because the rows go in as new ones. Each gets the truck, so that its
    // drives count as driving of the log's own truck.
    const inserts = rowsOf(LOG, day).map(({ rowid: _, ...row }) => ({ ...row, assetid: TRUCK }))
    const options = { evenCertified: true, mayCutDriving: 'copy of the server' } as const
    // All rows that the day holds are handed back as deletes, so the day consists of the inserted
    // ones only.
    await changeDay(day, (deletes) => ({ ...NO_CHANGE, deletes, inserts }), options)
    routeData.manifest[day] = { RouteTracktorID: TRUCK } as Manifest
  }
  routeData.manifest[DAY] ??= { RouteTracktorID: 0 } as Manifest
  // One record a minute, the last minute included: 6 to 6:09 makes a drive of ten minutes that
  // ends at 6:10. Yesterday thus has 10 and 20 minutes in the log's truck and 30 in truck 124.
  await storeRecords([
    ...recordsOf('6-6:09, 8-8:19', {}, YESTERDAY),
    ...recordsOf('12-12:29', { assetid: 124 }, YESTERDAY),
    ...recordsOf('9-9:29', {}, LONG_AGO),
  ])
  await openUnassignedDriving({ allDays })
  const log = async (day = YESTERDAY) => textOf((await readDay(day)).filter(isDutyRow), day)
  // Looks in the present list at each call. After a new search it therefore finds the new object,
  // with its new `reviewed`.
  const drive = (clock: string, day = YESTERDAY) =>
    unassignedDriving.drives.find(({ startTime }) => startTime === at(clock, day))!
  return { ...world, ...openDriveReview(), log, drive }
}

const trucks = async () => (await readDay(YESTERDAY)).filter(isDutyRow).map(({ assetid }) => assetid)
const decisions = () => db.read('SELECT starttime, reviewed FROM unassigned_reviewed ORDER BY starttime')

test('an accepted drive goes into its own day, and the list stays as long as it was opened for', async () => {
  const { driver, phone, drive, assignDriveTime, log, time } = await afterStrangeDriving({ allDays: true })
  // Three of yesterday and the one of twenty days ago, which is listed because the page was opened
  // for all days.
  expect(unassignedDriving.drives).toHaveLength(4)
  driver.answers('Yes')
  await assignDriveTime(drive('6'))
  expect(phone.dialogs.toasts.at(-1)?.message).toBe('Unidentified driving assigned.')
  expect(await log()).toBe('off 0-6, drive 6-6:10, off 6:10-24')
  // The search after the answer must again cover all days. With the recent ones alone, the old
  // drive would be missing and two would be left.
  expect(unassignedDriving.drives).toHaveLength(3)
  expect(eLogData.currentLogDate).toBe(YESTERDAY)
  expect(await notes('Reviewed')).toEqual([
    'Reviewed Unidentified Driving Record for 06/09/2026 06:00 to 06:10',
  ])
  await time.passes(SECOND)
})

test.each([
  { device: 'knows its way', isBlind: false, begins: 'Springfield 37.2366' },
  { device: 'finds no satellites any more', isBlind: true, begins: 'Joplin 37.08' },
])(
  'a drive began where the truck set off, and he rests where it stopped, if the device $device',
  async (world) => {
    const { driver, drive, assignDriveTime, time } = await afterStrangeDriving()
    const [springfield, rolla] = [
      { lat: 37.2366, lon: -93.2217 },
      { lat: 37.9437, lon: -91.7611 },
    ]
    // The truck stands at the first place for 45 minutes' worth of records and at the second from
    // then on, so the start and the end of the drive can be told apart.
    const road = minutesOf('14-15:30', YESTERDAY)
    const placeAt = (minute: number) => (minute < 45 ? springfield : rolla)
    const unknown = { lat: 0, lon: 0 }
    await storeRecords(road.map((at, minute) => recordAt(at, world.isBlind ? unknown : placeAt(minute))))
    // Then the phone knows it.
    if (world.isBlind) setGpsPoints(road.map((ts, minute) => ({ ...POINT, ts, ...placeAt(minute) })))
    // The list was made before these records were stored, so it has to be searched again.
    await openUnassignedDriving({ allDays: false })
    driver.answers('Yes')
    // Awaited only after the simulated clock has moved on.
    const accepted = assignDriveTime(drive('14'))
    await time.passes(SECOND)
    await accepted
    await time.passes(SECOND)
    const places = (await readDay(YESTERDAY)).filter(isDutyRow).map(({ city, lat }) => `${city} ${lat}`)
    // The last two rows are the drive and the rest after it. Without satellites the records hold
    // only zeros, so the place of the rest must come from the phone's points.
    expect(places.slice(-2)).toEqual([world.begins, 'Rolla 37.9437'])
  },
)

test('a duty that he began when the truck had stopped keeps its place', async () => {
  const { driver, drive, assignDriveTime } = await afterStrangeDriving()
  const dock = { city: 'Dock 4', lat: '36.1', lon: '-94.1' }
  // The work begins at 14:20, the very minute at which the drive of 14 to 14:19 ends.
  const [rest, work] = rowsOf('off 0-14:20, on 14:20-24', YESTERDAY)
  await changeDay(YESTERDAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts: [rest, { ...work, ...dock }] }))
  await storeRecords(recordsOf('14-14:19', { lat: 0 }, YESTERDAY))
  await openUnassignedDriving()
  driver.answers('Yes')
  await assignDriveTime(drive('14'))
  // Skips the rest before the drive. The row after it must still be the dock and not the place
  // where the truck stopped.
  expect((await readDay(YESTERDAY)).filter(isDutyRow).slice(1)).toMatchObject([{ status: DRIVING }, dock])
})

test('driving of another truck stays out of the log, and the driver hears why', async () => {
  const { driver, phone, drive, assignDriveTime, log } = await afterStrangeDriving()
  driver.answers('Yes')
  const accepted = assignDriveTime(drive('12'))
  await expect.poll(() => phone.dialogs.open.at(-1)?.message).toMatch(/^A different tractor/)
  driver.answers('Close')
  await accepted
  expect(await log()).toBe(LOG)
  // The log is untouched, but his answer is stored, so he isn't asked about this drive again and
  // again.
  expect(await decisions()).toEqual([{ starttime: at('12', YESTERDAY), reviewed: 1 }])
})

test('driving of a truck that nobody knows may be his, in the truck of his log', async () => {
  const { driver, drive, assignDriveTime, log } = await afterStrangeDriving()
  // Asset 0 doesn't count as another truck. The drive is let into the log and takes over the truck
  // of the row that it splits.
  await storeRecords(recordsOf('14-14:19', { assetid: 0 }, YESTERDAY))
  await openUnassignedDriving()
  driver.answers('Yes')
  await assignDriveTime(drive('14'))
  expect(await log()).toBe('off 0-14, drive 14-14:20, off 14:20-24')
  expect(await trucks()).toEqual([TRUCK, TRUCK, TRUCK])
})

test('the carrier is asked for the drives of each truck that the driver had that day', async () => {
  const { server, driver, drive, assignDriveTime } = await afterStrangeDriving()
  // He rests in truck 43 until noon and works in the other one afterwards, so the log names two
  // trucks for the day.
  const inserts = rowsOf('off 0-12, on 12-24', YESTERDAY).map((row, place) => ({
    ...row,
    assetid: [43, TRUCK][place],
  }))
  await changeDay(YESTERDAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts }))
  // Another driver's phone has sent them.
  server.holdings.received.engineRecords = recordsOf('4-4:19', {}, YESTERDAY).map(
    ({ transtime, iosixstr }) => ({ asset: 43, at: transtime, values: iosixstr.split(',') }),
  )
  await setCurrentLogDate(YESTERDAY)
  await openUnassignedDriving()
  // The drive is known from the server alone. `isInLog` is what keeps truck 43 from being treated
  // as a different truck.
  expect(drive('4')).toMatchObject({ assetid: 43, isInLog: true })
  driver.answers('Yes')
  await assignDriveTime(drive('6'))
  // The drive at six splits the rest of truck 43. What comes before it keeps 43, while the drive
  // and the rest after it have the truck that was driven.
  expect(await trucks()).toEqual([43, TRUCK, TRUCK, TRUCK])
})

test('what the log has recorded meanwhile isn’t written over', async () => {
  const { driver, phone, drive, assignDriveTime, log } = await afterStrangeDriving()
  // Kept from before the log changes, as on a page that has been open for a while.
  const stale = drive('8')
  const recorded = 'off 0-8:10, drive 8:10-8:20, off 8:20-24'
  await changeDay(YESTERDAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts: rowsOf(recorded, YESTERDAY) }))
  driver.answers('Yes')
  await assignDriveTime(stale)
  // The rest now ends at 8:10, before the drive's end at 8:20, so there is no place for the whole
  // drive and the log stays as recorded. The driver gets no message either.
  expect(await log()).toBe(recorded)
  expect(phone.dialogs.open).toEqual([])
})

test('a certified day refuses one drive and closes the review; several open it first', async () => {
  const { driver, drive, page, assignDriveTime, acceptMultipleUDrive, log } = await afterStrangeDriving()
  await lockElog(YESTERDAY)
  driver.answers('Yes')
  driver.answers('Close')
  // Driving of another truck wouldn't change the log, but his answer isn't stored either.
  await assignDriveTime(drive('12'))
  // The refusal comes before anything is stored, and the page has closed after the message.
  expect([topPage(), await log(), await decisions()]).toEqual(['home', LOG, []])

  await pushPage('unassigneddriving')
  // Written in the form of `keyOf`, by which the selection is matched.
  page.uDriveSelected = [drive('6'), drive('8')].map(({ assetid, startTime }) => `${assetid} ${startTime}`)
  driver.answers('Add Drive Time')
  await acceptMultipleUDrive()
  expect(await log()).toBe('off 0-6, drive 6-6:10, off 6:10-8, drive 8-8:20, off 8:20-24')
  expect(await checkElogLock(YESTERDAY)).toBe(false)
  // Both drives lie on the same day, which is unlocked once and stays open.
  expect(await notes('Unlock log')).toHaveLength(1)
})

test('a rejected drive no longer counts, until it is restored', async () => {
  const { drive, rejectDrive, log } = await afterStrangeDriving()
  const minutes = async () => {
    // Closing the page searches again, so the minutes are counted from what is stored and not from
    // the list in memory.
    await endDriveReview()
    return minutesUnassigned(YESTERDAY)
  }
  // 10 and 20 minutes of his own truck. The half hour of truck 124 doesn't count.
  expect(await minutes()).toBe(30)
  await rejectDrive(drive('8'))
  expect(drive('8').reviewed).toBe(REJECTED)
  expect(await minutes()).toBe(10)
  // The same action takes the rejection back, because the drive it gets is marked as rejected.
  await rejectDrive(drive('8'))
  expect(await minutes()).toBe(30)
  // Nobody has answered for it.
  expect([drive('8').reviewed, await decisions()]).toEqual([undefined, []])
  // An officer reads of it all the while, and of the two others.
  expect(unidentifiedDrives(await recapOf(YESTERDAY))).toBe(3)
  expect(await log()).toBe(LOG)
})

test('a drive that he had rejected doesn’t go into the log yet, and nobody is told of it again', async () => {
  const { driver, drive, rejectDrive, assignDriveTime, log } = await afterStrangeDriving()
  // Switched on so that a missing note can only be due to the earlier rejection. The drive at six
  // shows at the end that notes do get written.
  malfunctions.startReportingEldEvents = true
  await rejectDrive(drive('8'))
  driver.answers('Yes')
  await assignDriveTime(drive('8'))
  // Accepting only replaces the rejection: the drive is marked as accepted, the log stays as it
  // was, and the drive isn't reported as found, since it had an answer already.
  expect([await log(), drive('8').reviewed, await notes('Unidentified driving record')]).toEqual([
    LOG,
    ACCEPTED,
    [],
  ])
  driver.answers('Yes')
  await assignDriveTime(drive('6'))
  expect(await notes('Unidentified driving record')).toHaveLength(1)
})

test('an answer that the phone can’t store is no answer', async () => {
  const { driver, phone, drive, assignDriveTime, rejectDrive, log } = await afterStrangeDriving()
  // Without its table, each statement about an answer fails, while the rest of the database goes
  // on working.
  await db.write('ALTER TABLE unassigned_reviewed RENAME TO lost')
  // Three ways to store an answer: together with a change of the log, alone for another truck, and
  // as a rejection.
  for (const [answer, clock] of [
    [assignDriveTime, '6'],
    [assignDriveTime, '12'],
    [rejectDrive, '6'],
  ] as const) {
    // A rejection is stored without a question, so an answer queued for it would be left over for
    // the message.
    if (answer === assignDriveTime) driver.answers('Yes')
    const given = answer(drive(clock))
    await expect.poll(() => phone.dialogs.open.at(-1)?.message).toMatch(/could not store/)
    driver.answers('Ok')
    await given
  }
  // The drive at six could have gone into the log, but it is stored in one step with the answer,
  // so neither remains.
  expect([await log(), drive('6').reviewed]).toEqual([LOG, undefined])
})
