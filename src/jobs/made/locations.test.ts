/*
 * Runs the making of locations against a simulated office, from the refusals to the upload and the
 * carrier's answer. Each test starts with the carrier's list loaded, a position known and a
 * connection, so that a refusal comes from the one thing its case changes.
 */
import { beforeEach, expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { ADD_NEW_JOB } from '../../core/commands.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { getActiveJobs } from '../../server/lists/companyLists.ts'
import { makeLocation, type NewLocation, uploadLocations } from './locations.ts'

let day: Awaited<ReturnType<typeof office>>

beforeEach(async () => {
  day = await office()
  await getActiveJobs()
  setLastPosition({ lat: 37.1, lon: -94.4 })
  uploads.dataConnected = true
})

const pit: NewLocation = { name: 'North Pit', commodityType: '1' }
const address = { street: '1 Pit Rd', city: 'Joplin', state: 'MO', zip: '' }
const waiting = () => db.read('SELECT * FROM newjob')
const pits = () => referenceLists.activejobs.filter(({ JobName }) => JobName === 'North Pit')

test.each([
  { location: { ...pit, name: '' }, refused: 'no name' },
  { location: { ...pit, name: 'Spring River Yard' }, refused: 'known already' },
  { location: { ...pit, name: 'The shitty pit' }, refused: 'offensive name' },
  { location: { ...pit, position: { lat: 0, lon: 0 } }, refused: 'no place' },
  { location: { ...pit, address: { ...address, city: '' } }, refused: 'no address' },
  { location: { ...pit, address }, refused: 'no connection' },
])('nothing is stored when there is $refused', async ({ location, refused }) => {
  // The address of this case is complete, so the missing connection alone is the reason.
  if (refused === 'no connection') uploads.dataConnected = false
  expect(await makeLocation(location)).toBe(refused)
  // A refusal must leave neither a queued row nor an entry in the list that the driver picks from.
  expect([await waiting(), pits()]).toEqual([[], []])
  expect(day.phone.dialogs.open).toHaveLength(1)
})

test('a list that comes from the carrier keeps what waits, and the carrier has it once', async () => {
  // Both calls start before either is done. They run in turn, so the second one already sees the
  // first one's entry.
  const both = await Promise.all([makeLocation(pit), makeLocation(pit)])
  expect(both).toEqual([{ jobID: pits()[0].JobID }, 'known already'])
  // The carrier makes the location, but the phone doesn't learn its id. The row keeps waiting
  // while a fresh list comes in, and the second upload must not make another pit.
  day.carrier.suffer({ kind: 'loses replies', command: ADD_NEW_JOB, times: 1 })
  await uploadLocations()
  await getActiveJobs()
  await uploadLocations()
  expect(pits()).toMatchObject([{ JobLat: 37.1, CommodityType: '1' }])
  // Ids from 100000000 up are the phone's, so a lower one shows that the carrier's id has replaced
  // it.
  expect(pits()[0].JobID).toBeLessThan(100000000)
  expect(day.carrier.holdings.places.filter(({ JobName }) => JobName === 'North Pit')).toHaveLength(1)
  expect(await waiting()).toEqual([])
})

// The new id is absent, no number, zero, or in the phone's own range. The last answer has a usable
// id, 70, but names location 3 instead of the one that was sent.
test.each([{}, { NEWJOBID: 'soon' }, { NEWJOBID: 0 }, { NEWJOBID: 100000003 }, { NEWJOBID: 70, JOBID: 3 }])(
  'an answer of %o names nothing',
  async (said) => {
    await makeLocation(pit)
    const [{ JobID }] = pits()
    // `said` is spread last, so its `JOBID` replaces the right one.
    day.phone.http.server = async () =>
      JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', JOBID: JobID, ...said })
    await uploadLocations()
    // The location keeps the phone's id and its row goes on waiting, so it can be sent again.
    expect([pits()[0].JobID, (await waiting()).length]).toEqual([JobID, 1])
  },
)
