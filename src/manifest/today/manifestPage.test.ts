/*
 * Drives today's manifest page through a simulated day and checks where the driver ends up, what
 * `routeData` holds and what the simulated office has on record. `atManifest` starts the day; its
 * `open` pushes the page and wraps the manifest's methods for typing and leaving. Picks land in
 * `routeData` at once, but typed text waits in the form until leaving saves it. A test therefore
 * has to leave first, and let simulated time pass, before it looks for typed values at the office.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { isLinked } from '../../../sim/linkedDay.ts'
import { db } from '../../config/db.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { serialOf } from '../../link_wifi_ble/devices/names.ts'
import { refused } from '../../platform/tried.ts'
import { lte } from '../../records/carrier/lte.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { openManifest } from './manifestPage.ts'

/** Dale in Truck 118, with Trailer 5302 and without a co-driver. */
async function atManifest(wish: Parameters<typeof simulatedDay>[0] = {}) {
  const day = await simulatedDay(wish)
  await day.time.passes(10 * SECOND)
  const open = async () => {
    await pushPage('routedetails')
    const manifest = openManifest()
    // Calls the field's model-update handler directly, as an input would, so no component has to
    // be rendered.
    const type = (field: Parameters<typeof manifest.fieldOf>[0], text: string) =>
      manifest.fieldOf(field)['onUpdate:modelValue'](text)
    // The exit isn't awaited; ten simulated seconds pass instead, in which the save can run. After
    // a refusal the manifest isn't closed, so a test can mend a field and call `leaves` again.
    const leaves = async () => {
      void manifest.exit()
      await day.time.passes(10 * SECOND)
      if (topPage() === 'home') manifest.close()
      return topPage()
    }
    return { ...manifest, type, leaves }
  }
  // Looks the day up anew at each call and returns the server's own object, not a copy: a test can
  // write into it to play the office.
  const declared = () => day.server.holdings.days[day.server.driver('Dale').id][todayMidnight()]
  return { ...day, open, declared }
}

/**
 * The date is cut off so that the expected texts hold the change alone. Sorting by `rectime` makes
 * the order of the notes part of what is checked.
 */
const notes = async () => {
  const rows = await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE eventtype = 4 ORDER BY rectime')
  return rows.map(({ msg }) => msg.replace(' for 06/10/2026', ''))
}

test('the office learns what the driver takes along today, and what he has changed', async () => {
  const { declared, driver, open, server, time } = await atManifest()
  const { changeTrailername, leaves, selectCoDriver, selectTruck, type } = await open()
  driver.answers('Truck 207')
  await selectTruck()
  driver.answers('Marcus Webb')
  await selectCoDriver()
  // Meanwhile the carrier's job list comes, which still names the old truck.
  await time.passes(2 * MINUTE)
  // The apostrophe is there on purpose: `saveManifest` cleans the name before storing the trailer,
  // so the office gets "Rental 88".
  type('trailerName', "Rental '88")
  await time.settled()
  changeTrailername()
  type('routeTrackingID', 'BOL 77120-4')
  expect(await leaves()).toBe('home')

  await time.passes(MINUTE)
  expect(declared()).toMatchObject({
    TRACTORID: 43,
    TRACTORLICENSE: 'PB 41 207',
    TRAILERID: server.holdings.assets.find(({ AN }) => AN === 'Rental 88')?.ID,
    CODRIVERID: '50225',
    ROUTETRACKINGID: 'BOL 77120-4',
  })
  // The first six notes come from picking the truck, which leaves the old trailer behind, the
  // seventh from the co-driver, and the last two from leaving the page. That is why the trailer's
  // name changes twice, by way of NONE.
  expect(await notes()).toEqual([
    'Tractor ID changed from Truck 118 to Truck 207',
    'Tractor license changed from 63B 1KT to PB 41 207',
    'Trailer license changed from 24T 902X to NONE',
    'Driver Entered Vin changed from 1XKYDP9X1KJ253118 to 4V4NC9EH5LN226207',
    'Trailer VIN changed from 1UYVS253XKM605302 to NONE',
    'Trailer name changed from Trailer 5302 to NONE',
    'Co-Driver changed from NONE to Marcus Webb',
    'Manifest document changed from BOL 48213 to BOL 77120-4',
    'Trailer name changed from NONE to Rental 88',
  ])
})

test('what the driver leaves alone stays, also where the carrier knows no VIN or plate', async () => {
  const { declared, open, server, time } = await atManifest()
  // Both the office's list and the phone's copy lose VIN and plate, because opening the page fills
  // empty ones from the list.
  for (const assets of [server.holdings.assets, referenceLists.assetList])
    Object.assign(assets.find(({ ID }) => ID === 41)!, { VIN: '', LP: '' })
  const first = await open()
  first.type('driverEnteredVin', '1m8-gdm9a xkp042788')
  first.type('truckLicense', 'null')
  expect(await first.leaves()).toBe('home')

  // Nothing is typed on this second visit. The two notes counted below are for both visits
  // together, so reopening and leaving must add none.
  expect(await (await open()).leaves()).toBe('home')
  await time.passes(MINUTE)
  expect(declared()).toMatchObject({ TRAILERID: 61, TRACTORLICENSE: '', DEV: '1M8GDM9AXKP042788' })
  expect(await notes()).toHaveLength(2)
  expect(configText('MY_VIN_LIST').split(';').at(-1)).toBe('1M8GDM9AXKP042788')
})

test('a plate that the driver has typed stays when he looks again; else the carrier corrects it', async () => {
  const { declared, open, server, time } = await atManifest()
  const first = await open()
  first.type('truckLicense', 'K 4711')
  await first.leaves()
  expect(await (await open()).leaves()).toBe('home')
  await time.passes(MINUTE)
  expect([routeData.truckLicense, declared().TRACTORLICENSE]).toEqual(['K 4711', 'K 4711'])

  // Truck and trailer both get the new plate in the list, so the trailer shows that the list has
  // arrived while the truck keeps what was typed.
  for (const asset of server.holdings.assets) asset.LP = 'NEW 1'
  await getAssetList({ force: true })
  await time.passes(10 * MINUTE)
  expect([routeData.truckLicense, routeData.trailerLicense]).toEqual(['K 4711', 'NEW 1'])
  expect(declared()).toMatchObject({ TRACTORLICENSE: 'K 4711', TRAILERLICENSE: 'NEW 1' })
})

test('a new plate of his truck takes him out of no other into which the office has put him meanwhile', async () => {
  const { declared, server, time } = await atManifest()
  await time.passes(2 * MINUTE)
  server.holdings.assets.find(({ ID }) => ID === 41)!.LP = 'NEW 1'
  // The office moves him to truck 43 while the list changes the plate of truck 41. Taking over
  // that plate must not bring 41 back.
  Object.assign(declared(), { TRACTORID: 43, TRACTORLICENSE: 'PB 41 207' })
  await getAssetList({ force: true })
  await time.passes(5 * MINUTE)
  const told = { truck: routeData.routeTractorID, plate: routeData.truckLicense }
  expect([told, declared().TRACTORID]).toEqual([{ truck: 43, plate: 'PB 41 207' }, 43])
})

// An empty or untouched field isn't checked. Ending in 9 instead of 8 lifts the VIN's weighted sum
// from 351 to 353; modulo 11 that leaves 1, but the check character X stands for 10, so he stays
// on the page.
test.each([
  { typed: '', leaves: 'home' },
  { typed: '1M8GDM9AXKP042788', leaves: 'home' },
  { typed: '1M8GDM9AXKP042789', leaves: 'routedetails' },
  { typed: undefined, leaves: 'home' },
])('with the VIN "$typed" he comes to $leaves', async ({ typed, leaves }) => {
  const { open } = await atManifest()
  // The carrier's list has a VIN whose check digit is wrong.
  referenceLists.assetList.find(({ ID }) => ID === 41)!.VIN = '1XKYDP9X1KJ253110'
  const manifest = await open()
  if (typed !== undefined) manifest.type('driverEnteredVin', typed)
  expect([await manifest.leaves(), 'driverEnteredVin' in manifest.errors.value]).toEqual([
    leaves,
    leaves !== 'home',
  ])
})

test('the day of an AOBRD driver ends no earlier than it began', async () => {
  const { open } = await atManifest()
  await storeSettings({ ALLOW_DRIVE_UPDATE: 1 })
  lte.enterOdometerAOBRD = 1
  const { errors, fieldOf, leaves } = await open()
  fieldOf('startOdometer')['onUpdate:modelValue'](500)
  fieldOf('endOdometer')['onUpdate:modelValue'](400)
  expect([await leaves(), Object.keys(errors.value)]).toEqual(['routedetails', ['endOdometer']])
  // An end of 0 counts as not yet entered, so it isn't held against the start of 500 and leaves no
  // note.
  fieldOf('endOdometer')['onUpdate:modelValue'](0)
  expect(await leaves()).toBe('home')
  expect(routeData.startOdometerAOBRD).toBe(500)
  expect(await notes()).toEqual(['Start daily Odometer changed from NONE to 500'])
})

test('the only truck around is offered, until the page is closed', async () => {
  const { cab, declared, open, time } = await atManifest()
  cab.neighbourParks()
  const closed = await open()
  // Two seconds fall within the five of the background search. Closing stops the search and
  // withdraws any question it has raised.
  await time.passes(2 * SECOND)
  await closed.leaves()
  expect(prompt.shown).toBeUndefined()

  const { leaves, finder } = await open()
  await time.passes(6 * SECOND)
  expect(prompt.shown?.modalMsg).toContain('We found Tractor Truck 124 nearby.')
  // "No" puts truck 42 among the refused ones, which a background search doesn't offer. A search
  // that the driver starts himself runs ten seconds and asks again regardless.
  modalButton(2)
  finder.findTrucks({ inBackground: true })
  await time.passes(6 * SECOND)
  expect(prompt.shown).toBeUndefined()
  finder.findTrucks()
  await time.passes(11 * SECOND)
  modalButton(1)
  await time.settled()
  // Trailer 61 stays, since a found truck is taken without naming a trailer, unlike one picked
  // from the list.
  expect([routeData.routeTractorID, routeData.routeTrailerID, finder.page.trucksFound]).toEqual([42, 61, []])
  await leaves()
  await time.passes(MINUTE)
  expect(declared().TRACTORID).toBe(42)
})

test.each([
  ['today', ON_DUTY],
  ['before his day begins', OFF_DUTY],
] as const)('the truck that the driver has changed for another %s is not offered again', async (_, duty) => {
  const { driver, open, time } = await atManifest({ engineDevice: true })
  await driver.goes(duty)
  await time.passes(10 * MINUTE)
  const { leaves, selectTruck } = await open()
  driver.answers('Truck 124')
  await selectTruck()
  await leaves()
  const { finder } = await open()
  await time.passes(6 * SECOND)
  // Truck 41 is the only one near and isn't his present one, but it is among those he has used
  // today: it stands in the list without a question.
  expect([finder.page.trucksFound.map(({ truckID }) => truckID), prompt.shown]).toEqual([[41], undefined])
})

test('who taps a wrong truck, and then his own one again, still has his trailer with its plate', async () => {
  const { declared, driver, open } = await atManifest()
  const { leaves, selectTruck } = await open()
  const { routeTrailerID, trailerLicense } = routeData
  // Truck 207 comes without a trailer, hence 0. Going back to 118 restores what `selectTruck` had
  // set aside for that truck while the page was open.
  for (const [truck, trailer] of [
    ['Truck 207', 0],
    ['Truck 118', routeTrailerID],
  ] as const) {
    driver.answers(truck)
    await selectTruck()
    expect(routeData.routeTrailerID).toBe(trailer)
  }
  await leaves()
  expect(declared()).toMatchObject({ TRAILERID: 61, TRAILERLICENSE: trailerLicense })
})

test('the phone links to the device of the truck that the driver takes', async () => {
  const { cab, driver, open, time } = await atManifest({ engineDevice: true })
  const { device } = cab.neighbourParks()
  await time.passes(2 * MINUTE)
  // Makes sure that the phone was linked to his own truck's device first; otherwise the later
  // serial would prove no switch.
  expect(serialOf(configText('MODEM_SN'))).toBe(cab.device.serial)

  const { leaves, selectTruck } = await open()
  driver.answers('Truck 124')
  await selectTruck()
  await leaves()
  await time.passes(3 * MINUTE)
  expect([isLinked(), serialOf(configText('MODEM_SN'))]).toEqual([true, device.serial])
})

test('a full phone takes no new trailer: the driver is told, and the one before stays', async () => {
  const { declared, open, phone, server, time } = await atManifest()
  const { changeTrailername, leaves, type } = await open()
  type('trailerName', 'Rental 88')
  changeTrailername()
  // With the trailer not stored, `saveManifest` returns before it edits the manifest, so trailer
  // 61 stays. The typed name remains in the form, and the second try needs no retyping.
  const full = vi.spyOn(db, 'transact').mockResolvedValue(refused('failed', 'database or disk is full'))
  expect(await leaves()).toBe('routedetails')
  expect(phone.dialogs.toasts.at(-1)?.message).toContain('could not store')
  expect(routeData.routeTrailerID).toBe(61)

  full.mockRestore()
  expect(await leaves()).toBe('home')
  await time.passes(MINUTE)
  expect(declared().TRAILERID).toBe(server.holdings.assets.find(({ AN }) => AN === 'Rental 88')?.ID)
})

test('who sets off with the page open can leave it, and what he has typed waits for him', async () => {
  const { open } = await atManifest()
  const { leave, type } = await open()
  type('driverEnteredVin', 'half a VIN')
  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  // `leave` is used here, not the `leaves` helper, whose exit would be refused for the invalid
  // VIN. The half-typed text stays a draft and doesn't reach `routeData`.
  await leave()
  expect([topPage(), routeData.driverEnteredVin]).toEqual(['home', '1XKYDP9X1KJ253118'])

  setLastPosition({ speed: 0, speedAt: Date.now() })
  const { fieldOf } = await open()
  expect(fieldOf('driverEnteredVin').modelValue).toBe('half a VIN')
})
