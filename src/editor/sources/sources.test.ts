/*
 * Runs the commodity sources through their life on a simulated day: ordering, due times, arrivals
 * by hand, removal, and the offer of sources for today. Most tests start from three sources added
 * in a fixed order, then look at the route list, the `sendarrival` table or the log's rows.
 * Answers to the phone's dialogs are queued before the call that asks, whereas a prompt on the
 * page is answered by `modalButton` while the offer is still pending.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../sim/sourcesDay.ts'
import { db } from '../../config/db.ts'
import { pageStack } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { waitingRouteChanges } from '../../jobs/made/changes/routeChanges.ts'
import { dueAt } from '../../jobs/made/sourceOrder.ts'
import { setRouteDays } from '../../jobs/route/dayLists.ts'
import { emptyRouteDay } from '../../jobs/route/routeItem.ts'
import { jobList, sourcesOf } from '../../records/route/jobList.ts'
import { setShortHaulOption } from '../exemptions/airMiles.ts'
import { showDay } from '../page/days/steps.ts'
import { clearForceArrive, editArrival, selectSourceArrivalTime } from './arrivals.ts'
import { offerSourcesForToday, removeFromDay } from './daySources.ts'
import { moveSourceDown, moveSourceUp } from './order.ts'

const [HAY, YARD, STORE] = ['Webster County Hay', 'Spring River Yard', 'Gateway Cold Storage']

/**
 * The order of adding is the order of the list, so the three are due at 07:00, 08:00 and 09:00.
 */
async function begin(edition: Parameters<typeof sourcesDay>[0] = { agriculture: 1 }) {
  const day = await sourcesDay(edition)
  for (const name of [HAY, YARD, STORE]) await day.adds(name)
  return day
}

const plan = () =>
  sourcesOf(todayMidnight()).map(
    ({ JobName, ScheduleDate }) => `${formatDate(ScheduleDate, 'HH:mm')} ${JobName}`,
  )
const arrivals = () =>
  db.read<{ jobname: string; arrivaltime: number | null }>('SELECT jobname, arrivaltime FROM sendarrival')

test('a source goes up and down the list, and all are due anew', async () => {
  await begin()
  const [hay, , store] = sourcesOf(todayMidnight())
  await moveSourceUp(store)
  expect(plan()).toEqual([`07:00 ${HAY}`, `08:00 ${STORE}`, `09:00 ${YARD}`])
  await moveSourceDown(hay)
  expect(plan()).toEqual([`07:00 ${STORE}`, `08:00 ${HAY}`, `09:00 ${YARD}`])
  // Each move writes an update for all three stops. The first three belong to the move of the
  // store, and the rest must carry the times after the second move.
  const changes = (await waitingRouteChanges()).filter(({ type }) => type === 'U')
  expect(changes.slice(3).map(({ stopID, newTime }) => [stopID, newTime])).toEqual([
    [store.RouteDetailID, '07:00:00'],
    [hay.RouteDetailID, '08:00:00'],
    [sourcesOf(todayMidnight())[2].RouteDetailID, '09:00:00'],
  ])
})

test('a day has room for any number of sources', () => {
  // Sources are due an hour apart from 07:00, which reaches 23:00 at index 16. From there they
  // follow by the minute, and 23:59 is the limit, so that a long list never runs into the next
  // day.
  expect([0, 16, 17, 18, 200].map(dueAt)).toEqual(['07:00', '23:00', '23:01', '23:02', '23:59'])
})

test('an arrival by hand is that of the next source, and none of the future', async () => {
  const { phone } = await begin()
  const [hay, yard] = sourcesOf(todayMidnight())
  expect(sourcesOf(todayMidnight()).map(editArrival)).toEqual([true, false, false])
  // The first time lies ahead of the simulated clock, so the driver gets a message, which takes
  // the "Ok", and nothing is stored.
  for (const answer of [{ hour: 9, minute: 1 }, 'Ok'] as const) phone.dialogs.answer(answer)
  await selectSourceArrivalTime(hay)
  expect(await arrivals()).toEqual([])

  phone.dialogs.answer({ hour: 8, minute: 30 })
  await selectSourceArrivalTime(hay)
  expect(await arrivals()).toEqual([{ jobname: HAY, arrivaltime: todayMidnight() + 8.5 * HOUR }])
  // Once the first source counts as arrived, the right to edit passes to the next one.
  hay.ItemArrive = 1
  expect(sourcesOf(todayMidnight()).map(editArrival)).toEqual([false, true, false])

  phone.dialogs.answer('Yes')
  await clearForceArrive(yard)
  // Clearing leaves a row with a null time instead of no row.
  expect((await arrivals()).at(-1)).toEqual({ jobname: YARD, arrivaltime: null })
})

test('on a past day an arrival is that day’s, however late', async () => {
  const { phone, adds } = await sourcesDay({ agriculture: 1 })
  const yesterday = dayDelta(todayMidnight(), -1)
  setRouteDays([...emptyRouteDay(yesterday, [4, 21]), ...jobList.joblistAll])
  await adds(HAY, {}, yesterday)
  phone.dialogs.answer({ hour: 23, minute: 50 })
  await selectSourceArrivalTime(sourcesOf(yesterday)[0])
  // 23:50 yesterday is ten minutes before today's midnight. It is later than the present time of
  // day, yet it isn't in the future.
  expect(await arrivals()).toMatchObject([{ arrivaltime: todayMidnight() - 10 * MINUTE }])
})

test('the short-haul option goes with the last reporting location', async () => {
  const { phone, notes } = await begin({ shortHaulDriver: 1 })
  const today = todayMidnight()
  await setShortHaulOption(today, 0)
  // Whoever answers "No" keeps all three sources and the option's row, status 70.
  phone.dialogs.answer('No')
  await removeFromDay(sourcesOf(todayMidnight())[0])
  expect([sourcesOf(todayMidnight()).length, (await readDay(today)).map(({ status }) => status)]).toEqual([
    3,
    [70],
  ])
  // The option survives the first two removals and goes with the third.
  for (const left of [[70], [70], []]) {
    phone.dialogs.answer('Yes')
    await removeFromDay(sourcesOf(todayMidnight())[0])
    expect((await readDay(today)).map(({ status }) => status)).toEqual(left)
  }
  // The removal was asked for twice, but only the confirmed one leaves a note.
  expect((await notes()).filter((note) => note.includes('HAY'))).toEqual([
    'Removing the WEBSTER COUNTY HAY location for 06/10/2026',
  ])
})

test('a source for today is chosen for today, whatever day is shown when the driver answers', async () => {
  await sourcesDay({ agriculture: 1 })
  const today = todayMidnight()
  // Not awaited yet: the offer waits for the prompt, and the shown day has to change before the
  // answer comes.
  const asked = offerSourcesForToday()
  await showDay(dayDelta(today, -1))
  modalButton(1)
  await asked
  expect(pageStack.pages.at(-1)).toEqual({ name: 'unscheduledstopag', options: { logDate: today } })
})

test('a day without sources is offered yesterday’s, once', async () => {
  const { time, sources } = await begin()
  // A day later, nothing has been carried on.
  time.is('2026-06-11T09:00')
  // Read after the clock has moved, so this is the new day, and the three sources belong to
  // yesterday.
  const today = todayMidnight()
  const asked = offerSourcesForToday()
  expect(prompt.shown?.modalMsg).toContain("use yesterday's sources?")
  modalButton(1)
  await asked
  expect(sources()).toHaveLength(3)
  // Today is emptied again, so that only the earlier offer can be the reason why no prompt
  // appears.
  setRouteDays(emptyRouteDay(today, [4, 21]))
  await offerSourcesForToday()
  expect(prompt.shown).toBeUndefined()
})
