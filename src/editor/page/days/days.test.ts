/*
 * Runs the log page against a simulated day and checks how the shown day changes: by the arrows,
 * the calendar, the notice of a missing duty and the return to today. Most tests start with
 * openLog, which puts up the page and a panel, and end with page.close. The panel writes the shown
 * day into closedOn when it closes, so that list tells whether a panel was closed before or after
 * the day changed. Simulated time is moved on by hand, because the double-tap rule and the return
 * to today depend on it.
 */
import { expect, test } from 'vitest'
import { logRow } from '../../../../sim/carrier/logRow.ts'
import { simulatedDay } from '../../../../sim/day.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { pageStack } from '../../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { modalButton, prompt } from '../../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { calendarOf, dayDelta, homeZoneOf, todayMidnight } from '../../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../../elog/changeDay.ts'
import { followToday } from '../../../home/panels/today.ts'
import { returnToToday } from '../../../home/returnToLog.ts'
import { getViolations } from '../../../hos/violations.ts'
import { motion } from '../../../records/engine/motion.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { ON_DUTY } from '../../../records/log/elogRow.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { setLastPosition } from '../../../records/route/lastPosition.ts'
import { goToElogEditPage } from '../../logPage.ts'
import { closePanel, openPanel, showPanel } from '../../panels.ts'
import { openLogPage } from '../openLogPage.ts'
import { chooseEditDate } from './pastDay.ts'
import { goToDateWithMissing, goToTodayLog, logIsBeginning, setNextLogDate, setPrevLogDate } from './steps.ts'

const daysBack = (count: number) => dayDelta(todayMidnight(), -count)

/** The log page, with a panel that notes on which day it is closed. */
async function openLog() {
  const day = await simulatedDay()
  await goToElogEditPage()
  const page = openLogPage({})
  const closedOn: number[] = []
  await keepNote(closedOn)
  return { ...day, page, closedOn }
}

/**
 * The day is read at the moment of closing, not when the panel opens. If showDay changed the day
 * before it closed the panel, the list would hold the new day.
 */
const keepNote = (closedOn: number[]) =>
  showPanel({ view: {}, close: () => void closedOn.push(eLogData.currentLogDate) })

/**
 * The page is handed to each of the ways, though only the last one uses it. `force` lets the
 * return to today pass the motion gate.
 */
const WAYS_TO_ANOTHER_DAY = {
  'a step back': setPrevLogDate,
  'the way back to today': () => goToTodayLog({ force: true }),
  'the end of the page': (page: ReturnType<typeof openLogPage>) => page.leave(),
}

test.each(Object.entries(WAYS_TO_ANOTHER_DAY))(
  'what is typed in a panel is stored for its own day: %s',
  async (_, go) => {
    const { page, closedOn } = await openLog()
    const stop = followToday()
    await setPrevLogDate()
    // The step back has closed the first panel, so a second one is opened while yesterday is
    // shown.
    await keepNote(closedOn)
    await go(page)
    page.close()
    stop()
    // The first entry comes from the panel of openLog, closed by the first step back while today
    // was still shown, the second from the panel opened on yesterday. A panel that closed twice
    // would add a third.
    expect(closedOn).toEqual([todayMidnight(), daysBack(1)])
    expect(openPanel.panel).toBeUndefined()
  },
)

test('a log that was left on another day comes back to today, but never under an open panel or question', async () => {
  const { time, page, closedOn, driver } = await openLog()
  await setPrevLogDate()
  // Lets the time pass, asks for the return to today and gives it a second to finish, then tells
  // which day is loaded.
  const shownAfter = async (ms: number) => {
    await time.passes(ms)
    returnToToday()
    await time.passes(SECOND)
    return eLogData.loadedDay
  }
  await keepNote(closedOn)
  expect(await shownAfter(6 * MINUTE)).toBe(daysBack(1))
  await closePanel()
  // Not awaited, because the message has to stay open while the next check runs.
  void showMessage('You must certify your log.')
  expect(await shownAfter(MINUTE)).toBe(daysBack(1))
  driver.answers('OK')
  // Panel and message are both gone now, so a single further second is enough for the return.
  expect(await shownAfter(SECOND)).toBe(todayMidnight())
  page.close()
})

test('after a phone call, the driver goes on with what he was typing', async () => {
  const { page, closedOn } = await openLog()
  // Today is the shown day already, so showDay finds no change and leaves the panel open, with
  // nothing noted in closedOn.
  await goToTodayLog({ force: true })
  expect([closedOn, openPanel.panel]).toEqual([[], expect.anything()])
  page.close()
})

test('the arrows reach two weeks back, and a double tap is one step forward', async () => {
  const { time, page } = await openLog()
  // Two steps more than the arrows allow: setPrevLogDate returns early once the shown day is 14
  // days back, so steps 15 and 16 change nothing.
  for (let step = 0; step < 16; step++) await setPrevLogDate()
  expect(eLogData.currentLogDate).toBe(daysBack(14))
  expect(logIsBeginning()).toBe(true)

  // setNextLogDate ignores a tap within a second of the last step in either direction, so the
  // steps back must lie further behind than that.
  await time.passes(2 * SECOND)
  // The first call notes its time before it awaits anything, so the second one sees a step of the
  // same moment and returns. The shown day goes from 14 days back to 13, not to 12.
  await Promise.all([setNextLogDate(), setNextLogDate()])
  expect(eLogData.currentLogDate).toBe(daysBack(13))
  page.close()
})

test('in a moving truck the shown day stays, and so does its panel', async () => {
  const { page } = await openLog()
  motion.BlockAppInMotion = true
  // With the block switched on, a fresh speed makes the motion gate stop the step before it
  // touches day or panel.
  setLastPosition({ speed: 30, speedAt: Date.now(), at: Date.now() })
  await setPrevLogDate()
  expect(eLogData.currentLogDate).toBe(todayMidnight())
  expect(openPanel.panel).toBeDefined()
  page.close()
})

test('a day of long ago comes from the carrier; without a network the shown one stays', async () => {
  const { server, phone, driver, page } = await openLog()
  const day = daysBack(30)
  const worked = { DUTYSTATUS: ON_DUTY, STARTTIME: day, ENDTIME: dayDelta(day, 1) }
  server.holdings.logs[getPeopleID()].push(logRow(worked, homeZoneOf(-6)))

  phone.network.switchTo('none')
  driver.answers(calendarOf(day))
  // Not awaited, because the choice ends only after the button of the refusal is pressed, and its
  // title is checked before that.
  const refused = chooseEditDate()
  await expect.poll(() => prompt.shown?.modalTitle).toBe('No Internet')
  modalButton(1)
  await refused
  expect(eLogData.currentLogDate).toBe(todayMidnight())

  phone.network.switchTo('4g')
  driver.answers(calendarOf(day))
  await chooseEditDate()
  expect(eLogData.loadedDay).toBe(day)
  expect(eLogData.items.map(({ status }) => status)).toEqual([ON_DUTY])

  // Before his time with the carrier.
  driver.answers(calendarOf(daysBack(100)))
  // The phone is online again, so the failure gets the other refusal text. The day shown before,
  // 30 days back, has to stay.
  const missed = chooseEditDate()
  await expect.poll(() => prompt.shown?.modalMsg).toContain('could not be loaded')
  modalButton(1)
  await missed
  expect(eLogData.currentLogDate).toBe(day)
  page.close()
})

test('a tap on the notice of a missing duty leads to its day, which is whole then', async () => {
  const { driver, time, page } = await openLog()
  const day = daysBack(2)
  await changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows.slice(-1) }))
  // The check of the rules finds the gap and puts its day into missingDutyDate, from where
  // goToDateWithMissing takes it.
  await getViolations(todayMidnight())
  expect(hoursLeft.missingDutyDate).toBe(day)

  driver.answers('Ok')
  await goToDateWithMissing()
  await time.passes(10 * SECOND)
  expect(eLogData.currentLogDate).toBe(day)
  // Zero means that no day of the cycle lacks a duty any more, so the gap was filled and the rules
  // were judged again.
  expect(hoursLeft.missingDutyDate).toBe(0)
  page.close()
})

test('the log opens over the home page only', async () => {
  await simulatedDay()
  await goToElogEditPage()
  // The second call must not stack another log page on the first.
  await goToElogEditPage()
  expect(pageStack.pages.map(({ name }) => name)).toEqual(['home', 'elogedit'])
})
