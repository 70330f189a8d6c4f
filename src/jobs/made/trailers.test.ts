/*
 * Checks the way of a trailer from the name a driver types to the carrier's id, and what a list
 * fetched for the truck finder does to the lists already held. Names go through storeTrailer,
 * which looks in the shared referenceLists.assetList, makes what is missing and waits a while for
 * the carrier's answer. The longest test names a trailer during an outage, spreads the phone's own
 * id over several stores, and then expects the carrier's id in all of them.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../sim/queues.ts'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { takeTrailer } from '../../config/lookups/routeVehicle.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { GET_ASSET_LIST, SET_ROUTE_DETAILS } from '../../core/commands.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { saveRouteDetails } from '../../papers/saveRouteDetails.ts'
import { uploadRouteDetails } from '../../papers/upload/uploadRouteDetails.ts'
import { appState } from '../../records/app/appState.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { referenceLists, TRUCK } from '../../records/carrier/referenceLists.ts'
import { type DaySummary, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { TRAILER_PRE_TRIP } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetList, getAssetListAdmin } from '../../server/lists/companyLists.ts'
import { storeTrailer } from './trailers.ts'
import { uploadNewAssets } from './upload/assetUpload.ts'

let day: Awaited<ReturnType<typeof office>>

// The asset list has to be there first: storeTrailer looks names up in it alone, and with an empty
// list even known trailers would be made anew.
beforeEach(async () => {
  day = await office()
  await getAssetList()
})

/** The phone waits some seconds for the carrier's id. */
async function names(trailers: string): Promise<number[]> {
  // The simulated clock has to move while storeTrailer waits, so both run side by side. Six
  // seconds outlast its longest wait of five.
  const [ids] = await Promise.all([storeTrailer(trailers), day.time.passes(6 * SECOND)])
  return ids!
}

test('a trailer that the carrier has keeps its id, also beside a truck of that name', async () => {
  // The truck goes to the end of the list because the search runs from the end: without a check of
  // the type, 99 would be found before 61.
  referenceLists.assetList.push({ ...referenceLists.assetList[1], ID: 99, AN: 'Trailer 5302', AT: TRUCK })
  expect(await names('trailer 5302')).toEqual([61])
  // The ids follow the order of the text, not of the list, and the empty part after the last comma
  // is dropped.
  expect(await names('Trailer 4807, Trailer 5302,')).toEqual([63, 61])
  expect(await names('')).toEqual([])
  expect(await db.read('SELECT * FROM newassets')).toEqual([])
})

test('with a network a new trailer has the carrier’s id at once', async () => {
  const [id] = await names('Pup 7')
  expect(day.carrier.holdings.assets.find(({ AN }) => AN === 'Pup 7')?.ID).toBe(id)
  expect(await names('PUP 7')).toEqual([id])
})

test('one that was made without a network gets the carrier’s id wherever it was named', async () => {
  day.carrier.suffer({ kind: 'down' })
  const [made] = await names('Pup 7')
  // The trailer is in the phone's list by now, so the same id comes back and no second one is
  // made.
  expect(await names('Pup 7')).toEqual([made])

  const today = todayMidnight()
  takeTrailer(made)
  const now = Date.now()
  const Inspections = [{ AssetID: made, InspTime: now, DutyStatus: TRAILER_PRE_TRIP }]
  eldSummaryObj.days = [{ RouteDay: today, RouteTrailerID: [made], Inspections } as unknown as DaySummary]
  const inspected = {
    ...{ starttime: now, endtime: now, inspectionassetid: made },
    inspectiontime: String(now),
  }
  // The row is marked as uploaded. Once its id is replaced it must be 0 again, or the carrier
  // would keep the inspection under an id it doesn't know.
  await changeDay(today, () => ({
    ...NO_CHANGE,
    inserts: [{ ...newRow({ status: TRAILER_PRE_TRIP, ...inspected }), uploaded: 1 }],
  }))
  await db.write('INSERT INTO assetlog (peopleid, assetid, assetid2) VALUES (?, 41, ?)', [
    getPeopleID(),
    made,
  ])
  await saveRouteDetails()

  const told: unknown[] = []
  // The real server is kept before it is replaced, so that the listener below can pass each
  // request on to it.
  const { server } = day.phone.http
  day.phone.http.server = async (url, body) => {
    const { FUNC, ROUTETRAILERID, ROUTEDATA } = body as Record<string, unknown>
    if (FUNC === SET_ROUTE_DETAILS) told.push(ROUTETRAILERID, (ROUTEDATA as typeof routeData).routeTrailerID)
    return server(url, body)
  }
  day.carrier.suffer()
  await uploadRouteDetails()
  // The connection is back, but the details stay on the phone as long as they name a trailer by
  // the phone's own id.
  expect(told).toEqual([])
  await uploadNewAssets()
  await day.time.passes(SECOND)

  const own = day.carrier.holdings.assets.find(({ AN }) => AN === 'Pup 7')?.ID
  // The id is sent in two places of a request, and perhaps in more than one request. The sets
  // leave the number open, but fail if nothing was sent or if the phone's id got out even once.
  expect(new Set(told)).toEqual(new Set([own]))
  expect(routeData.routeTrailerID).toBe(own)
  expect(eldSummaryObj.days[0]).toMatchObject({ RouteTrailerID: [own], Inspections: [{ AssetID: own }] })
  expect(await readDay(today)).toMatchObject([{ inspectionassetid: own, uploaded: 0 }])
  expect(await db.read('SELECT assetid2 FROM assetlog')).toEqual([{ assetid2: own }])
})

test('the truck finder asks as its administrator, and an empty list takes nothing away', async () => {
  Object.assign(finderLogin, { peopleID: 9, userKey: 'finder', companyID: 1184 })
  appState.adminMode = true
  const asked: unknown[] = []
  day.phone.http.server = async (_url, body) => {
    asked.push(body)
    return JSON.stringify({
      RESULT: 'SUCCESS',
      KEYSTATUS: 'PASS',
      ASSETS: [],
      DRIVER: [{ ID: '5', DR: 'Ana' }],
    })
  }
  await getAssetListAdmin()
  expect(asked).toMatchObject([{ FUNC: GET_ASSET_LIST, USERNAME: 9, USERKEY: 'finder', PEOPLEID: 9, DST: 0 }])
  // The answer held no assets, yet the seven from the start of the test remain.
  expect(referenceLists.assetList).toHaveLength(7)
  // The id arrives as text and is kept as a number, and the missing PE becomes an empty text.
  expect(referenceLists.driverList).toEqual([{ ID: 5, DR: 'Ana', PE: '' }])
})
