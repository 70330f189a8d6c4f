/*
 * Runs the page for adding a stop against a simulated day, for farm, waste and plain carriers. The
 * settings and the open page given to `sourcesDay` set the kind, and the answer to a dialog is
 * laid ready before the call that asks for it. The checks then read the day's sources or stops,
 * the open pages and the notes.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../../sim/sourcesDay.ts'
import { todayMidnight } from '../../../core/time/clock.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { referenceLists, setActivejobs } from '../../../records/carrier/referenceLists.ts'
import { jobList } from '../../../records/route/jobList.ts'
import { isOwn } from '../locations/filters.ts'
import { openUnscheduledStop } from './unscheduledStop.ts'

// The digit after a source's name is its `fullEmpty`: 1 for an origin source, 0 for a non-exempt
// one.
test.each([
  { answer: 'As Commodity Origin Source', kind: 'Origin source', source: 'Webster County Hay 1' },
  { answer: 'As Non-Exempt Source', kind: 'Non-Exempt source', source: 'Webster County Hay 0' },
])('a farm driver adds a source $answer', async ({ answer, kind, source }) => {
  const day = await sourcesDay({ agriculture: 1 }, ['unscheduledstopag'])
  const { chooseJob } = openUnscheduledStop('', todayMidnight)
  // Cancel must leave no trace: no source is added, and the page stays open for the second try
  // below.
  day.phone.dialogs.answer('Cancel')
  await chooseJob(day.location('Webster County Hay'))
  expect([day.sources(), day.openPages()]).toEqual([[], ['home', 'unscheduledstopag']])

  day.phone.dialogs.answer(answer)
  await chooseJob(day.location('Webster County Hay'))
  expect([day.sources(), day.openPages()]).toEqual([[source], ['home']])
  expect(await day.notes()).toEqual([`Adding the ${kind} WEBSTER COUNTY HAY for 06/10/2026`])
})

// Three in a row, so that the second and the third each find one to replace.
test('a day has one reporting location: the new one takes the place of all others', async () => {
  const day = await sourcesDay({ waste: 1 }, ['unscheduledstopoil'])
  for (const name of ['Spring River Yard', 'Rolla Building Supply', 'Gateway Cold Storage']) {
    day.phone.dialogs.answer('Yes')
    await openUnscheduledStop('', todayMidnight).chooseJob(day.location(name))
    expect(day.sources()).toEqual([`${name} 1`])
  }
})

// Minutes go to the nearer quarter: 7 / 15 rounds to 0 and 8 / 15 to 1, while 53 / 15 rounds to 4
// and so carries into the next hour. 23:55 would come to 24:00 and is held at 23:45.
test.each([
  { picked: { hour: 10, minute: 7 }, due: '10:00' },
  { picked: { hour: 10, minute: 8 }, due: '10:15' },
  { picked: { hour: 10, minute: 53 }, due: '11:00' },
  { picked: { hour: 23, minute: 55 }, due: '23:45' },
])('a stop at $picked.hour:$picked.minute is due at $due', async ({ picked, due }) => {
  const day = await sourcesDay({}, ['unscheduledstop'])
  const { page, chooseJob, editStopTime, addChosen } = openUnscheduledStop('', todayMidnight)
  // The page starts with the present time, which is 09:00 in the simulated day.
  expect(page.stopTime).toBe('09:00')
  day.phone.dialogs.answer(picked)
  await editStopTime()
  await chooseJob(day.location('Gateway Cold Storage'))
  await addChosen()
  const stop = jobList.joblistAll.find(({ JobName }) => JobName === 'Gateway Cold Storage')
  expect(formatDate(stop!.ScheduleDate, 'MM/DD/YYYY HH:mm')).toBe(`06/10/2026 ${due}`)
})

test('nothing is added before a location is chosen', async () => {
  const day = await sourcesDay({}, ['unscheduledstop'])
  const { chooseJob, mayAdd } = openUnscheduledStop('', todayMidnight)
  expect(mayAdd()).toBe(false)
  await chooseJob(day.location('Gateway Cold Storage'))
  expect(mayAdd()).toBe(true)
})

test('a farm driver without sources of his own is sent to add one', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['unscheduledstopag'])
  // Taken out before the page opens, as the check for own locations is made once, while opening.
  setActivejobs(referenceLists.activejobs.filter((location) => !isOwn(location)))
  openUnscheduledStop('', todayMidnight)
  // Opening does not wait for the page and the message that it sends the driver to, so the test
  // has to.
  await day.time.settled()
  expect(day.openPages()).toEqual(['home', 'unscheduledstopag', 'managelocations'])
  expect(day.phone.dialogs.open).toMatchObject([{ title: 'SELECT COMMODITY' }])
})
