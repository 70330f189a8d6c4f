/*
 * Takes the wizard through whole runs on a simulated day: choose a stop, answer the question, pick
 * its location, and save once each stop has one. Around that it checks what must not change: the
 * day's own sources while the choice is incomplete, when the phone cannot store, or when a
 * certified day stays locked. A dialog's answer is laid ready before the call that opens the
 * dialog.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../../sim/sourcesDay.ts'
import { db } from '../../../config/db.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { dayDelta } from '../../../core/time/clock.ts'
import { checkElogLock, lockElog } from '../../../elog/certification.ts'
import { saveGisPt } from '../../../location/track/savePosition.ts'
import { sourcesOf } from '../../../records/route/jobList.ts'
import { ROUTE_PATTERNS } from './routePatterns.ts'
import { openWizard } from './wizard.ts'

/**
 * The pattern with four stops and both kinds, 0, 0, 1, 0, so that a mix-up of order or kind shows.
 */
const LAST = ROUTE_PATTERNS[5]

test('the sources of the pattern take the place of the day’s own, each of its kind and in its order', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['agwizard'])
  // Sources of the day's own, which must last until the saving succeeds and be gone after it.
  for (const name of ['Spring River Yard', 'Essex Sugar Beets']) await day.adds(name, { fullEmpty: 1 })

  const { page, chooseASource, chooseJob, saveSources } = openWizard(LAST, day.today)
  const names = ['Rolla Building Supply', 'Gateway Cold Storage', 'Webster County Hay', 'Webster County Hay']
  for (const [index, name] of names.entries()) {
    day.phone.dialogs.answer('Ok')
    // Too early each time, as at least one stop still has no location: the driver gets a message,
    // answered with Ok, and nothing is saved.
    await saveSources()
    chooseASource(index)
    day.phone.dialogs.answer('Yes')
    await chooseJob(day.location(name))
  }
  // All four stops have a location now, but the day keeps its own sources until the next save.
  expect([page.chosenStop, day.sources()]).toEqual([
    undefined,
    ['Spring River Yard 1', 'Essex Sugar Beets 1'],
  ])

  await saveSources()
  expect(day.openPages()).toEqual(['home'])
  expect(day.sources()).toEqual([
    'Rolla Building Supply 0',
    'Gateway Cold Storage 0',
    'Webster County Hay 1',
    'Webster County Hay 0',
  ])
  // The third stop, index 2, is noted at 09:00: the first is at 07:00, and each next one an hour
  // later.
  expect(await day.notes()).toContain(
    'Adding the Origin source WEBSTER COUNTY HAY from the Wizard at 09:00 for 06/10/2026',
  )
})

test('sources where the truck has been already count as reached, the last one too', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['agwizard'])
  // The truck's way, oldest first. Both places of the pattern are on it, in the pattern's order,
  // and the truck is still at the second one.
  for (const [name, minutesAgo] of [
    ['Spring River Yard', 180],
    ['Rolla Building Supply', 120],
    ['Webster County Hay', 40],
    ['Webster County Hay', 30],
    ['Webster County Hay', 20],
  ] as const) {
    const { JobLat: lat, JobLon: lon } = day.location(name)
    await saveGisPt({ at: Date.now() - minutesAgo * MINUTE, lat, lon, accuracyMeters: 5, source: 'A' })
  }
  const { chooseASource, chooseJob, saveSources } = openWizard(ROUTE_PATTERNS[0], day.today)
  for (const [index, name] of ['Rolla Building Supply', 'Webster County Hay'].entries()) {
    chooseASource(index)
    day.phone.dialogs.answer('Yes')
    await chooseJob(day.location(name))
  }
  await saveSources()
  // Saving starts the replay of the day without waiting for it, so the arrivals come a little
  // later.
  await day.time.passes(SECOND)
  expect(sourcesOf(day.today).map(({ ItemArrive }) => ItemArrive > 0)).toEqual([true, true])
})

test('a full phone keeps the sources that it has, and the driver is told', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['agwizard'])
  await day.adds('Essex Sugar Beets', { fullEmpty: 1 })
  const { chooseASource, chooseJob, saveSources } = openWizard(ROUTE_PATTERNS[0], day.today)
  for (const index of [0, 1]) {
    chooseASource(index)
    day.phone.dialogs.answer('Yes')
    await chooseJob(day.location('Webster County Hay'))
  }
  // SQLite refuses writes from here on, which stands in for a phone without space.
  await db.write('PRAGMA query_only = 1')
  await saveSources()
  // Removing and adding fail together: the old source is not lost although its replacements could
  // not be stored.
  expect(day.sources()).toEqual(['Essex Sugar Beets 1'])
  expect(day.phone.dialogs.toasts).toHaveLength(1)
})

test('the sources of a certified day change only when the driver unlocks it, and on that day', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['agwizard'])
  const yesterday = dayDelta(day.today, -1)
  await day.adds('Essex Sugar Beets', { fullEmpty: 1 }, yesterday)
  await lockElog(yesterday)
  // Opened for yesterday while the clock says today, so a mix-up of the two days would show in the
  // last check.
  const { chooseASource, chooseJob, saveSources } = openWizard(ROUTE_PATTERNS[0], yesterday)
  for (const index of [0, 1]) {
    chooseASource(index)
    day.phone.dialogs.answer('Yes')
    await chooseJob(day.location('Webster County Hay'))
  }
  const names = () => sourcesOf(yesterday).map(({ JobName }) => JobName)
  // With No the day stays locked, its source stays, and the wizard stays open with the choices
  // made. That is why the second save needs no new picks.
  day.phone.dialogs.answer('No')
  await saveSources()
  expect([names(), await checkElogLock(yesterday)]).toEqual([['Essex Sugar Beets'], true])
  expect(day.openPages()).toEqual(['home', 'agwizard'])

  // Yes unlocks the day, and the same save goes through.
  day.phone.dialogs.answer('Yes')
  await saveSources()
  expect([names(), await checkElogLock(yesterday)]).toEqual([
    ['Webster County Hay', 'Webster County Hay'],
    false,
  ])
  expect(sourcesOf(day.today)).toEqual([])
})

test('a location that the driver declines is neither taken nor noted', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['agwizard'])
  const { page, chooseASource, chooseJob } = openWizard(LAST, day.today)
  chooseASource(0)
  day.phone.dialogs.answer('Cancel')
  await chooseJob(day.location('Webster County Hay'))
  // The answer comes before both the assignment and the note, so declining leaves neither.
  expect(page.stopList[0].location).toBeUndefined()
  expect(await day.notes()).toEqual([])
})
