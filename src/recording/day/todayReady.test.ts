import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { codeOf } from '../../config/facts/dutySince.ts'
import { noteSilence, openSilences } from '../../config/facts/silences.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { storeSettings } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { said } from '../../elog/rows/claim.ts'
import { at, DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { usePhone } from '../../platform/phone.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { begunDays } from '../../records/log/begunDays.ts'
import { duty } from '../../records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { updateElog } from '../minute/minuteUpdate.ts'
import recording from '../start.ts'
import { lookBackLater } from './askUntold.ts'
import { processMidnight } from './midnight.ts'
import { isTodayReady } from './todayReady.ts'

let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T08:00:20')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  await storeSettings({ CURRENT_DUTY_SINCE: at('-1') })
  recording.listen()
  return cancelAll
})

const log = async () => textOf(await readDay(DAY))
const beginWith = (currentDuty: Duty) => {
  Object.assign(duty, { currentDuty })
  return isTodayReady()
}
const answers = async (button: number) => {
  modalButton(button)
  await expect.poll(openSilences).toEqual([])
}
const isAsked = async () => {
  await time.passes(MINUTE)
  await expect.poll(() => prompt.shown?.modalTitle).toBe('LOG IS NOT UP TO DATE')
}

/** He was at work until 6:00, when the app ended. It is opened again at 8:00. */
async function isAskedAboutTwoHours(): Promise<void> {
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 0-5, on 5-6') }))
  await storeSettings({ CURRENT_DUTY_SINCE: at('5') })
  Object.assign(duty, { chosenDuty: ON_DUTY, chosenAt: at('5') })
  await beginWith(OFF_DUTY)
  noteSilence({
    from: at('6'),
    until: at('8'),
    hasDriven: false,
    stand: { odometer: 0, lat: 0, lon: 0 },
  })
  lookBackLater()
  await isAsked()
}

test.each([0, 4, 64])(
  'who taps On Duty while the phone reads his log after a sign-in (in turn %i) is at work',
  async (turns) => {
    await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 0-7:50') }))
    await storeSettings({ CURRENT_DUTY_SINCE: codeOf('as logged') })
    const isReady = beginWith(OFF_DUTY)
    for (let turn = 0; turn < turns; turn++) await undefined
    await Promise.all([isReady, setCurrentDuty(ON_DUTY)])
    await updateElog()
    expect(duty.currentDuty).toBe(ON_DUTY)
    // What the log lacks before that, its repair fills.
    expect(await log()).toMatch(/^off 0-.*, on 8-8:01$/)
  },
)

test('a day that begins at rest is told from midnight, and noted', async () => {
  await beginWith(OFF_DUTY)
  expect(await log()).toBe('off 0-8:01')
  expect(await db.read('SELECT msg FROM eventlog')).toEqual([
    { msg: 'Updating log from midnight to Off Duty at 06/10/2026' },
  ])
})

test.each([
  { when: 'nobody else knows', server: '', after: 'drive* 0-8, on 8-8:01' },
  {
    when: 'the server’s rows come meanwhile',
    server: 'off 0-7, on 7-8',
    after: 'off 0-7, on 7-8, on 8-8:01',
  },
])('whoever starts at work is asked what he did before; where $when: $after', async (told) => {
  await beginWith(ON_DUTY)
  expect(await log()).toBe('on 8-8:01')
  await isAsked()
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf(told.server) }))
  await answers(3)
  expect(await log()).toBe(told.after)
})

test('who is asked what he did, and taps Off Duty first, rests since that tap', async () => {
  await isAskedAboutTwoHours()
  await setCurrentDuty(OFF_DUTY)
  await answers(4)
  expect(await log()).toBe('off 0-5, on 5-6, on 6-8:01, off 8:01-8:02')
})

test('who drove before he was asked, and answers later, has driven until he was asked', async () => {
  await isAskedAboutTwoHours()
  await time.passes(39 * MINUTE)
  await answers(3)
  logLoading.downloadEldDay = -1
  await updateElog()
  expect(await log()).toBe('off 0-5, on 5-6, drive* 6-8, on 8-8:41')
})

test('who drove, and works since, has the place and the odometer of his arrival there', async () => {
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 0-5, on 5-7:20') }))
  await storeSettings({ CURRENT_DUTY_SINCE: at('5') })
  Object.assign(duty, { chosenDuty: ON_DUTY, chosenAt: at('5') })
  noteSilence({
    from: at('7:20'),
    until: at('7:50'),
    hasDriven: true,
    stand: { odometer: 0, lat: 0, lon: 0 },
  })
  await beginWith(ON_DUTY)
  logLoading.downloadEldDay = -1
  await updateElog()
  setOdometers({ routeODStart: 256_398, routeODEnd: 256_429 })
  setLastPosition({ lat: 37.1, lon: -93.8, at: Date.now() })
  await isAsked()
  await answers(3)
  expect(await log()).toBe('off 0-5, on 5-7:20, drive* 7:20-7:51, on 7:51-8:01')
  expect((await readDay(DAY)).at(-1)).toMatchObject({ lat: '37.1', odometer: 256_429 })
})

test.each([
  { where: 'his log doesn’t say where he was', lat: 0, asked: undefined },
  { where: 'he was elsewhere, and only his lost phone knew the drive', lat: 36.9, asked: 'Driving' },
])('who signs in on a new phone, where $where, is proposed $asked', async ({ lat, asked }) => {
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('off 0-5, on 5-7:30') }))
  const stand = { odometer: 256_398, of: 41, lat, lon: lat && -93.8 }
  const woke = { lat: 37.1, lon: -93.8 }
  noteSilence({ from: at('7:30'), until: at('7:56'), hasDriven: false, stand, woke, truck: 41 })
  await beginWith(ON_DUTY)
  logLoading.downloadEldDay = -1
  await updateElog()
  await time.passes(MINUTE)
  await expect.poll(() => prompt.shown?.buttons[prompt.shown.main!]).toBe(asked)
  if (asked) await answers(3)
  await expect.poll(openSilences).toEqual([])
  expect(prompt.shown).toBeUndefined()
})

test('whose app ended in the minute in which he tapped On Duty, and who drove then, is asked about that', async () => {
  const rows = rowsOf('off 0-7:20, on 7:20-7:50').map((row) => said(row, row.starttime + 5 * SECOND))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rows }))
  Object.assign(obdData, { lastTruckDistance: 256_420, lastTruckDistanceTimeStamp: at('7:50') })
  const stand = { odometer: 256_398, lat: 0, lon: 0 }
  noteSilence({ from: at('7:20') - 20 * SECOND, until: at('7:50'), hasDriven: false, stand })
  await beginWith(ON_DUTY)
  logLoading.downloadEldDay = -1
  await updateElog()
  await isAsked()
  await answers(3)
  expect(await log()).toMatch(/^off 0-7:20, on 7:20-7:21, drive\* 7:21-/)
})

test('whoever left the question open, and rests by now, is proposed no rest for the time before', async () => {
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf('on 5-7:50, off 7:50-8') }))
  noteSilence({ from: at('6'), until: at('7'), hasDriven: false })
  await storeSettings({ CURRENT_DUTY_SINCE: at('7:50') })
  await beginWith(OFF_DUTY)
  await isAsked()
  expect(prompt.shown?.buttons[prompt.shown.main!]).toBeUndefined()
  await answers(4)
})

test('a new day begins while the driver is asked, and its repair leaves him what he has to tell', async () => {
  await changeDay(at('-24'), () => ({ ...NO_CHANGE, inserts: rowsOf('on 0-23:50', at('-24')) }))
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: at('-24') }] })
  begunDays.lastDayBegun = at('-24')
  duty.currentDuty = ON_DUTY
  await processMidnight()
  expect([await log(), begunDays.lastDayBegun]).toEqual(['on 8-8:01', DAY])
  await isAsked()
  await answers(2)
  expect(await log()).toBe('sleep 0-8, on 8-8:01')
})

test('a beginning that he hasn’t told by the next day is filled', async () => {
  await changeDay(at('-24'), () => ({ ...NO_CHANGE, inserts: rowsOf('on 8-24', at('-24')) }))
  noteSilence({ from: at('-24'), until: at('-16'), hasDriven: false })
  await beginWith(OFF_DUTY)
  await time.passes(MINUTE)
  await expect.poll(openSilences).toEqual([])
  await fillEldGaps(at('-24'), { force: true })
  expect(textOf(await readDay(at('-24')), at('-24'))).toBe('off 0-8, on 8-24')
})

test('the next driver on the phone is asked for himself', async () => {
  await beginWith(OFF_DUTY)
  setPeopleID(8)
  await beginWith(ON_DUTY)
  await isAsked()
  await answers(1)
  expect(await log()).toBe('off 0-8, on 8-8:01')
})

test('who has moved, and signs the day before he rests, begins the next one where he slept', async () => {
  const [begun, slept] = [
    { lat: '37.1', lon: '-94.5', city: 'Joplin', assetid: 41 },
    { lat: '37.2', lon: '-93.3', city: 'Springfield', assetid: 41 },
  ]
  const days = [
    ...rowsOf('off 0-24', at('-48')).map((row) => ({ ...row, ...begun })),
    ...rowsOf('off 0-8', at('-24')).map((row) => ({ ...row, ...begun })),
    ...rowsOf('on 8-18, off 18-24', at('-24')).map((row) => ({ ...row, ...slept })),
  ]
  await changeDay(at('-48'), () => ({ ...NO_CHANGE, inserts: days }), { lastDay: at('-24') })
  await lockElog(at('-24'))
  await storeSettings({ CURRENT_DUTY_SINCE: codeOf('as logged') })
  await beginWith(OFF_DUTY)
  expect(await readDay(DAY)).toMatchObject([slept])
})
