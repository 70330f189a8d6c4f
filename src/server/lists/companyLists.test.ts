/*
 * These tests fetch the lists from a simulated carrier and look at what `referenceLists` holds
 * afterwards. They show when a reply replaces a list, when it leaves it alone, and that entries
 * added during a request survive it.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { getActiveJobs, getAssetList } from './companyLists.ts'

let carrier = openCarrier()

beforeEach(async () => {
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
})

test('a full list replaces the one before, an empty one and a refusal leave it', async () => {
  await getAssetList()
  // ID 0 is the "< Add New >" row, which the phone puts in front of the carrier's six vehicles.
  expect(referenceLists.assetList.map(({ ID }) => ID)).toEqual([0, 41, 42, 43, 61, 62, 63])
  expect(referenceLists.driverList[3]).toMatchObject({ ID: 50307, DR: 'Étienne Gauthier' })

  // An empty list and then a refusal: neither may clear the seven entries.
  carrier.holdings.assets.length = 0
  await getAssetList({ force: true })
  carrier.suffer({ kind: 'refuses' })
  await getAssetList({ force: true })
  expect(referenceLists.assetList).toHaveLength(7)
})

test('places come with the commodities that they handle', async () => {
  await getActiveJobs({ force: true })
  expect(referenceLists.activejobs[0]).toMatchObject({ JobName: 'Spring River Yard', JobLat: 37.0655 })
  expect(referenceLists.commodities[0]).toEqual({ agID: '1', name: 'Livestock', break30: '1' })
})

test('what the carrier names while an older list is on its way stays in it', async () => {
  await Promise.all([getAssetList(), getActiveJobs()])
  const [trailer] = referenceLists.assetList.slice(-1)
  const [yard] = referenceLists.activejobs
  // Both calls run up to their requests before the next line, so the additions below come after
  // `laterThanNow` was called.
  const asked = [getAssetList({ force: true }), getActiveJobs({ force: true })]
  referenceLists.assetList = [...referenceLists.assetList, { ...trailer, ID: 7005, AN: 'Van 0' }]
  setActivejobs([...referenceLists.activejobs, { ...yard, JobID: 7006, JobName: 'North Pit' }])
  await Promise.all(asked)
  expect([getAssetNameFromID(7005), referenceLists.activejobs.at(-1)?.JobName]).toEqual([
    'Van 0',
    'North Pit',
  ])
  // `heldAssets` leaves the "< Add New >" row out, so it isn't carried over as a later entry
  // beside the fresh one.
  expect(referenceLists.assetList.filter(({ ID }) => ID === 0)).toHaveLength(1)
})
