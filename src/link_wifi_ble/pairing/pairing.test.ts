/*
 * Runs the pairing of a tablet against a simulated phone, carrier and cab: reading and restoring
 * the pairing file, pairing anew, unpairing, and the notice on location. Most cases start from a
 * saved and loaded line, then compare the shared `tabletPair` record with the file on the phone.
 * Simulated time moves only when a test lets it pass, so calls that wait for a server or a button
 * are started without `await`.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { listedTrucks } from '../../engine/motion/truck/listedTrucks.ts'
import { pairingWished } from '../../location/post/postReply.ts'
import { LAST_SERVER_ID, referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { showLocationNotice } from './locationNotice.ts'
import { pairTablet } from './pair.ts'
import { loadTabletPair, saveTabletPairFile } from './pairingFile.ts'
import { askToUnpairTablet } from './unpair.ts'

const FILE = 'storage/tabletpair.dat'
const PAIRED = '98CDAC5E0118,41,V2,30,7,600000'

/**
 * Saving writes the file alone. Without the load that follows, `tabletPair` would still hold the
 * day's own pairing.
 */
async function pairedBy(line: string) {
  const day = await simulatedDay()
  await saveTabletPairFile(line)
  await loadTabletPair()
  return day
}

// The second line has an empty ping, read as 0, and a seventh field, which is ignored. The third
// has four fields of the six needed, so nothing is taken from it and its file stays. The fourth
// names truck 0, so the pairing is emptied and the file removed. `loaded` is true even then,
// because it is set last, from the line not being empty.
test.each([
  [`${PAIRED}\n`, { fobID: '98CDAC5E0118', assetID: 41, pingMinutes: 30, connectLoggedOut: 600000 }, true],
  ['A1,41,S,,7,0,more', { pluginType: 'S', pingMinutes: 0, companyID: 7 }, true],
  ['A1,41,V2,30', { fobID: '', assetID: 0, pingMinutes: 60 }, true],
  ['A1,0,V2,30,7,5', { fobID: '', pingMinutes: 0, connectLoggedOut: 0 }, false],
])('the pairing file %j', async (line, pairing, isKept) => {
  const { phone } = await pairedBy(line)
  expect(tabletPair).toMatchObject({ ...pairing, loaded: true })
  expect((await phone.files.stat(FILE)).ok).toBe(isKept)
})

test('a tablet whose app was installed anew is still in its truck', async () => {
  const { phone } = await pairedBy(PAIRED)
  await phone.files.remove(FILE)
  // With the file gone and the record at 0, the 41 can come only from the shared copy that the
  // save has made.
  tabletPair.assetID = 0
  await loadTabletPair()
  expect([tabletPair.assetID, (await phone.files.stat(FILE)).ok]).toEqual([41, true])
})

test("the support's order to pair the tablet anew leaves it paired at any moment", async () => {
  const { phone, server, time } = await pairedBy(PAIRED)
  // Pairing anew sends two requests, one after the other. At 25 seconds each they stay below the
  // limit of 30 and end after about 50, within the 70 seconds watched.
  server.suffer({ kind: 'slow', ms: 25_000 })
  void pairTablet('98CDAC5E0124,42,V2,30,7,0')
  for (let second = 0; second < 70; second++) {
    // The pattern fits the old address and the new one, so it fails only in a second when the file
    // is missing, empty or cut short.
    expect(await phone.files.readText(FILE)).toMatchObject({ value: expect.stringMatching(/^98CDAC5E01/) })
    await time.passes(SECOND)
  }
  expect(tabletPair).toMatchObject({ fobID: '98CDAC5E0124', assetID: 42, loaded: true })
})

test('a pairing over USB stays one when the server changes its ping', async () => {
  const { phone } = await pairedBy('A1,41,S,0,7,0')
  // Only the fourth field may change, from 0 to 30. The `S` must outlast the rewriting of the
  // whole line.
  pairingWished.emit({ pingMinutes: 30, connectLoggedOut: 0 })
  expect(await phone.files.readText(FILE)).toEqual({ ok: true, value: 'A1,41,S,30,7,0' })
})

test('a paired tablet links its own truck with nobody signed in', async () => {
  const { cab, time } = await pairedBy(PAIRED)
  setLoginStatus(false)
  // The neighbour's device is there before the tablet's own, so being the first in reach must not
  // be enough to be linked.
  const neighbour = cab.neighbourParks().device
  const own = cab.fit('IOSiX')
  await time.passes(2 * MINUTE)
  expect([own.isHeard(), neighbour.isHeard()]).toEqual([true, false])
})

test.each(['is told', 'is away'])('a tablet is unpaired when the carrier %s', async (carrier) => {
  const { driver, phone, server, time } = await pairedBy(PAIRED)
  if (carrier === 'is away') server.goesAway()
  driver.answers('Yes')
  // Not awaited: with the carrier away the request may need simulated time to fail, and that
  // passes only in the next step.
  void askToUnpairTablet({ deviceID: '98CDAC5E0118', truckID: 41, truckName: 'Truck 118' })
  await time.passes(MINUTE)

  expect(tabletPair).toMatchObject({ loaded: false, fobID: '', assetID: 0 })
  expect((await phone.files.stat(FILE)).ok).toBe(false)
  // A carrier that is away keeps the device under the truck and the driver gets a message, yet the
  // tablet itself is unpaired in both cases.
  expect(server.holdings.assets[0].FI === '').toBe(carrier === 'is told')
  expect(phone.dialogs.open.some(({ title }) => title === 'STORE ASSETID')).toBe(carrier === 'is away')
})

test('no tablet is paired to a truck that the carrier hasn’t named yet', async () => {
  await simulatedDay()
  const known = listedTrucks()
  // One above the highest id that the carrier gives, so this truck counts as made on the phone.
  const made = { ...known[0], ID: LAST_SERVER_ID + 1, AN: 'Rental' }
  referenceLists.assetList = [...referenceLists.assetList, made]
  expect(listedTrucks()).toEqual(known)
  expect(known.map(({ AN }) => AN)).toContain('Truck 118')
})

test('the notice on location comes where the phone has such a permission, until it is acknowledged', async () => {
  const { phone, time } = await simulatedDay()
  await phone.files.remove('storage/locationpermission.dat')
  await showLocationNotice()
  expect(prompt.shown).toBeUndefined()

  phone.position.accuracyMode = { askForHigh: async () => 'on', openSettings: () => undefined }
  // Not awaited, because the call ends only after a button is pressed. The calls before and after
  // it raise no prompt and may be awaited.
  void showLocationNotice()
  await time.settled()
  expect(prompt.shown?.modalTitle).toBe('LOCATION REQUIREMENTS')

  modalButton(1)
  await time.settled()
  await showLocationNotice()
  expect(prompt.shown).toBeUndefined()
})
