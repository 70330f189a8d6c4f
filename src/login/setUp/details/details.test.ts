/*
 * Runs the saving functions behind the set-up's detail steps on a simulated day and checks what
 * they refuse, ask, store and look up. The entries live in two shared objects, lte for the carrier
 * and quickSetup for the driver, which the tests fill before each save. Some work goes on after a
 * function has returned, so results are read only once the simulated time has settled.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { db } from '../../../config/db.ts'
import { getConfigID, storeSettings } from '../../../config/settings.ts'
import { saveTabletPairFile } from '../../../link_wifi_ble/pairing/pairingFile.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { quickSetup } from '../quickSetup.ts'
import { saveTerminalAndCompany } from './addresses.ts'
import { saveEngineFamily } from './engineFamily.ts'
import { errorAt, saveDriverLicense, saveNames } from './entries.ts'

/**
 * Details that pass every check. Each case below replaces only the entries it is about.
 */
const ENTRIES = {
  companyName: 'Elk Hauling',
  firstName: 'Jo',
  lastName: 'Li',
  dotNumber: '7',
  driverLicense: 'D12',
  driverLicenseState: 'TX',
}

// Cases with two faulty entries fix the order of the checks. "Elk" and "J" are both too short, but
// only the company name is reported, and a missing DOT number comes before a missing license.
test.each([
  { entered: { companyName: 'Elk', firstName: 'J' }, refusal: 'Your Company Name' },
  { entered: { companyName: '    ', firstName: 'J', lastName: 'L' }, refusal: 'The Driver First Name' },
  { entered: { lastName: '' }, refusal: 'The Driver Last Name' },
  { entered: { dotNumber: '', driverLicense: '' }, refusal: 'DOT Number' },
  { entered: { driverLicense: '' }, refusal: 'enter a driver license' },
  { entered: { driverLicenseState: 'TEX' }, refusal: 'must be 2 characters' },
  { entered: {}, refusal: undefined },
])('the details $entered are refused for $refusal', async ({ entered, refusal }) => {
  const { phone, driver, time } = await simulatedDay()
  // Company name and DOT number belong to lte. The rest, both names of the driver and his license,
  // goes to quickSetup.
  const { companyName, dotNumber, ...own } = { ...ENTRIES, ...entered }
  Object.assign(lte, { companyName, dotNumber })
  Object.assign(quickSetup, own)
  // Not awaited yet: a refusal keeps its promise open until the driver has closed the message,
  // which happens further down.
  const stored = Promise.all([saveNames(), saveDriverLicense()])
  await time.settled()
  const read = phone.dialogs.open.map(({ message }) => message)
  expect(read).toEqual(refusal ? [expect.stringContaining(refusal)] : [])
  if (refusal) driver.answers('Close')
  expect((await stored).includes(false)).toBe(refusal !== undefined)
})

test('who is led through the set-up reads at the field what is missing, until it is there', async () => {
  const { phone } = await simulatedDay()
  lte.companyName = 'Elk Hauling'
  // With isGuided set, a refusal shows no dialog. The text stands at the field instead, which is
  // why the open dialogs are checked to be none.
  Object.assign(quickSetup, { firstName: 'J', lastName: 'Li', isGuided: true })
  expect(await saveNames()).toBe(false)
  expect([errorAt('firstName'), errorAt('lastName')]).toEqual([
    expect.stringContaining('Driver First Name'),
    undefined,
  ])
  expect(phone.dialogs.open).toEqual([])
  quickSetup.firstName = 'Jo'
  // The error goes as soon as the entry is long enough, without another save: "J" was refused,
  // "Jo" is not.
  expect(errorAt('firstName')).toBeUndefined()
})

const ADDRESS = { companyAddress: '12 Elm St', companyCity: 'Tulsa', companyState: 'OK', companyZip: '74103' }

/** The set-up opened with this address, and `asked` is what the map vendor has been asked since. */
async function carrierAt(address: typeof ADDRESS) {
  const day = await simulatedDay()
  // The terminal's city is empty on purpose: the save passes only if it copies the company's
  // address first. The position 1, 2 is a marker that shows whether a lookup has replaced it.
  Object.assign(lte, address, { sameAsCompany: true, terminalCity: '', companyLat: 1, companyLon: 2 })
  // Always the same address, whatever the test passes in. A test that passes another one thereby
  // plays a carrier that has moved.
  Object.assign(quickSetup, {
    currentCompanyAddress: ADDRESS.companyAddress,
    currentCompanyCity: ADDRESS.companyCity,
    currentCompanyState: ADDRESS.companyState,
    currentCompanyZip: ADDRESS.companyZip,
  })
  const asked: string[] = []
  // Kept before the replacement below, which answers address lookups itself and hands all other
  // requests on to this one.
  const { server } = day.phone.http
  day.phone.http.server = async (url, body) => {
    if (!url.includes('address=')) return server(url, body)
    asked.push(new URL(url).searchParams.get('address')!)
    return JSON.stringify({ results: [{ geometry: { location: { lat: 36.15, lng: -95.99 } } }] })
  }
  return { ...day, asked }
}

// The joined address decides. With 74103 it equals the one the set-up opened with, so nothing is
// asked and the position stays at 1, 2. With 74104 it differs, and the vendor is asked once.
test.each([
  { zip: '74103', asks: [], at: [1, 2] },
  { zip: '74104', asks: ['12 Elm St,Tulsa,OK,74104'], at: [36.15, -95.99] },
])('a carrier at $zip lies at $at', async ({ zip, asks, at }) => {
  const { asked, time } = await carrierAt({ ...ADDRESS, companyZip: zip })
  expect(await saveTerminalAndCompany()).toBe(true)
  // The save returns without waiting for the lookup, so the new position is there only after this.
  await time.settled()
  expect(asked).toEqual(asks)
  expect([lte.companyLat, lte.companyLon, lte.terminalZip]).toEqual([...at, zip])
})

test.each([
  { answer: 'Yes', goesOn: true, notes: 1 },
  { answer: 'No', goesOn: false, notes: 0 },
])('a driver who would skip a missing address: $answer', async ({ answer, goesOn, notes }) => {
  // A city of one space counts as missing, just like an empty one.
  const { asked, driver, time } = await carrierAt({ ...ADDRESS, companyCity: ' ' })
  // Given in advance, as the save below is awaited and doesn't return before the question has its
  // answer.
  driver.answers(answer)
  expect(await saveTerminalAndCompany()).toBe(goesOn)
  await time.settled()
  const noted = await db.read("SELECT 1 FROM eventlog WHERE msg LIKE 'User skipped entering the Company%'")
  // Nothing is looked up in either case, since an incomplete address returns before the comparison
  // with the old one.
  expect([noted.length, asked]).toEqual([notes, []])
})

// Family 3 keeps device and truck, 4 drops the device but keeps the truck, and 0 drops both.
test.each([
  { family: 3, device: 'IOSiX', paired: 41 },
  { family: 4, device: '', paired: 41 },
  { family: 0, device: '', paired: 0 },
])('a driver who chooses engine family $family', async ({ family, device, paired }) => {
  const { phone, time } = await simulatedDay()
  // Emptied first, so that trucks found in the list at the end must have been loaded by the
  // choice.
  referenceLists.assetList = []
  await storeSettings({ MODEM_NAME: 'IOSiX', MODEM_ADDRESS: 'IOSiX', MODEM_SN: 'IOSiX' })
  await saveTabletPairFile('A1,41,V2,30,7,0')
  // The pairing exists twice, in the file and in memory. Both are set here, and the check below
  // wants both kept or both gone.
  Object.assign(tabletPair, { fobID: 'A1', assetID: 41 })
  await saveEngineFamily(family)
  await time.settled()
  expect(getConfigID('ENABLE_ENGINE_CONNECTION')).toBe(family)
  expect(['MODEM_NAME', 'MODEM_ADDRESS', 'MODEM_SN'].map((key) => getConfigID(key as 'MODEM_SN'))).toEqual(
    Array(3).fill(device),
  )
  expect([tabletPair.assetID, (await phone.files.stat('storage/tabletpair.dat')).ok]).toEqual([
    paired,
    paired > 0,
  ])
  // Who has no device any more sees all trucks.
  expect(referenceLists.assetList.length > 0).toBe(family === 0)
})
