/*
 * Plays the driver's ways to delete, adopt and create locations against a simulated day with
 * phone, carrier and clock. Each test opens the page logic, answers the dialogs, and then compares
 * the phone's list with what the carrier holds or which pages are open. Uploads and fetches run in
 * the background, so a test lets time pass before it looks at their results.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../../sim/sourcesDay.ts'
import { db } from '../../../config/db.ts'
import { SECOND } from '../../../core/text/units.ts'
import { carrierKeys } from '../../../records/carrier/carrierKeys.ts'
import { referenceLists, setActivejobs } from '../../../records/carrier/referenceLists.ts'
import { uploads } from '../../../records/carrier/uploads.ts'
import { setLastPosition } from '../../../records/route/lastPosition.ts'
import { createFromCommunity } from './communityLocation.ts'
import { deleteLocation } from './deleteLocation.ts'
import { isOwn } from './filters.ts'
import { openManageLocations } from './manageLocations.ts'
import { openNewLocation } from './newLocation.ts'
import { createLocationOnWeb } from './webPortal.ts'

const names = () => referenceLists.activejobs.map(({ JobName }) => JobName)

test('a driver deletes a location of his carrier, and never another carrier’s', async () => {
  const day = await sourcesDay({ agriculture: 1 })
  const { chooseAndDeleteLocation, editALocation, offered, choose } = openManageLocations()
  // Editing offers other carriers' locations as well. The farm expected here is one of those, so
  // the check after the next call shows that deleting narrows the choice.
  await editALocation()
  expect(offered().map(({ JobName }) => JobName)).toContain('Niangua Dairy Farm')
  await chooseAndDeleteLocation()
  expect(offered().every(isOwn)).toBe(true)

  // Kept now, because the location can't be looked up once it is deleted.
  const { JobID } = day.location('Webster County Hay')
  day.phone.dialogs.answer('No')
  choose(day.location('Webster County Hay'))
  // `choose` doesn't hand back the promise of the deletion, so the test gives it time instead.
  await day.time.passes(SECOND)
  expect(names()).toContain('Webster County Hay')

  // The choice before ended the errand, even though the driver said no. A new one has to be
  // started before anything is offered again.
  await chooseAndDeleteLocation()
  day.phone.dialogs.answer('Yes')
  choose(day.location('Webster County Hay'))
  await day.time.passes(SECOND)
  expect(names()).not.toContain('Webster County Hay')
  expect(day.carrier.holdings.places.map((place) => place.JobID)).not.toContain(JobID)
  // One note only: the deletion that was refused left none, as the note is written after the
  // question.
  expect(await day.notes()).toEqual([
    `Delete a location for job Webster County Hay (${JobID}) from the master list`,
  ])
})

test('without a list there is nothing to pick from', async () => {
  const day = await sourcesDay()
  setActivejobs([])
  const { page, editALocation } = openManageLocations()
  // Not awaited yet, since the call ends only when the message is answered.
  const asked = editALocation()
  expect(day.phone.dialogs.open).toMatchObject([{ message: 'You have not added any locations yet.' }])
  day.phone.dialogs.answer('Ok')
  await asked
  // No errand was set, so no list opens after the message.
  expect(page.errand).toBeUndefined()
})

test('a location of the community becomes the carrier’s own, and the carrier hears of it', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['newunscheduledstop'])
  day.phone.dialogs.answer('Yes')
  await createFromCommunity(day.location('Niangua Dairy Farm'))
  expect(isOwn(day.location('Niangua Dairy Farm'))).toBe(true)
  expect(day.openPages()).toEqual(['home'])
  // The page closes without waiting for the upload, which needs this time to reach the carrier.
  await day.time.passes(5 * SECOND)
  expect(day.carrier.holdings.places.map(({ JobName }) => JobName)).toContain('Niangua Dairy Farm')
})

test('a new location needs a name, and lies where the driver says', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['newunscheduledstop'])
  const { page, createTheCurrentLocation } = openNewLocation()
  day.phone.dialogs.answer('Ok')
  // Without a name the call returns early, and the page stays open.
  await createTheCurrentLocation(false)
  expect(day.openPages()).toEqual(['home', 'newunscheduledstop'])

  uploads.dataConnected = true
  Object.assign(page, {
    newJobName: "Miller's Farm",
    newJobAddress: '1 Oak Rd',
    newJobCity: 'Alba',
    newJobState: 'MO',
  })
  await createTheCurrentLocation(false)
  // The apostrophe is gone from the name, and a typed address brings no coordinates, hence the
  // latitude 0. The test chose no commodity: '1' is the first of the carrier's list, set when the
  // page was opened.
  expect(day.location('Millers Farm')).toMatchObject({ JobCity: 'Alba', JobLat: 0, CommodityType: '1' })
  expect(day.openPages()).toEqual(['home'])
})

test('on a full phone the driver hears that no location was made or deleted, and what he typed waits', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['newunscheduledstop'])
  const before = names()
  setLastPosition({ lat: 37.1, lon: -94.4 })
  // SQLite now refuses every write on this connection but still reads, which is how a full phone
  // looks to the code.
  await db.write('PRAGMA query_only = 1')
  openNewLocation().page.newJobName = 'Hill Farm'
  await openNewLocation().createTheCurrentLocation(true)
  expect(day.phone.dialogs.open).toMatchObject([{ title: 'NOT STORED' }])
  day.phone.dialogs.answer('Ok')

  day.phone.dialogs.answer('Yes')
  await createFromCommunity(day.location('Niangua Dairy Farm'))
  day.phone.dialogs.answer('Yes')
  expect(await deleteLocation(day.location('Webster County Hay').JobID, 'Deleted')).toBe(false)
  // One toast each from adopting and deleting. Creating spoke through the dialog above.
  expect(day.phone.dialogs.toasts).toHaveLength(2)
  // Neither the list nor the open pages have changed after three failed attempts.
  expect([names(), day.openPages()]).toEqual([before, ['home', 'newunscheduledstop']])

  await db.write('PRAGMA query_only = 0')
  // The name isn't typed again: it has outlived the failure and the new call of `openNewLocation`.
  // Once the location is made, the field is empty.
  await openNewLocation().createTheCurrentLocation(true)
  expect([names().at(-1), openNewLocation().page.newJobName]).toEqual(['Hill Farm', ''])
})

test('the carrier’s web page takes a new location, and the phone fetches it when that is saved', async () => {
  const day = await sourcesDay({ agriculture: 1 }, ['newunscheduledstop'])
  day.phone.dialogs.answer('Close')
  await createLocationOnWeb('Hill Farm')
  // Without a company key the driver gets a message, and the browser never opens.
  expect(day.phone.browser.went).toEqual([])

  // The ampersand tests the encoding. It has to travel as `k%26y`, or the address would split into
  // a key `k` and a further parameter `y`.
  carrierKeys.CompanyKey = 'k&y'
  const { page, createTheLocation } = openNewLocation()
  page.newJobName = 'Hill Farm'
  await createTheLocation()
  const address = new URL(day.phone.browser.went[0])
  expect(address.pathname).toBe('/hos/route/app3_job_edit.php')
  expect(Object.fromEntries(address.searchParams)).toMatchObject({ companykey: 'k&y', JobName: 'Hill Farm' })

  // With the list emptied, the name expected at the end can only come from a new fetch.
  setActivejobs([])
  day.phone.browser.load('https://ag.vexaeld.example/hos/closebrowser.php')
  // Longer than the 1500 ms that the phone waits after a page has loaded before it fetches the
  // list.
  await day.time.passes(2 * SECOND)
  expect(names()).toContain('Webster County Hay')
})
