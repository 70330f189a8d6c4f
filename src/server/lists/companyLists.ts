/*
 * Fetches the carrier's lists and puts them into `referenceLists`, turning the loosely typed reply
 * into the app's own records. A fetch first calls `laterThanNow`, then waits for the reply, and
 * merges in what was made on the phone meanwhile. Parts of a reply that are empty leave the list
 * they belong to as it was. The times in `updated` let a later fetch ask for news only, and the
 * administrator's fetch shares the step that takes vehicles and drivers.
 */
import { getCompanyID, getPeopleID, getUserID, getUserKey } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { GET_ACTIVE_JOBS, GET_ASSET_LIST } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { appState } from '../../records/app/appState.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import {
  ADD_NEW,
  type Asset,
  type Commodity,
  JUST_MADE,
  type Location,
  referenceLists,
  setActivejobs,
  TRAILER,
  TRUCK,
} from '../../records/carrier/referenceLists.ts'
import { listOf, numberOf, numberOrNull, objectOf, textOf, wholeOf } from '../fields.ts'
import { type Reply, request, sinceEver } from '../request.ts'
import { laterThanNow, waitingAssets, waitingLocations } from './madeOnPhone.ts'

/** When each list last came in this run. */
const updated = record<{ jobs?: number; assets?: number }>(() => ({}))

/**
 * Without a user ID the time of the last fetch is withheld, as if none had been made in this run.
 */
const since = (time: number | undefined) => (getUserID() ? time : undefined)

/** Fetches the carrier's locations and commodities. `force` fetches all of them, not only what is new. */
export async function getActiveJobs({ force = false } = {}): Promise<void> {
  const LASTUPDATE = force ? sinceEver() : since(updated.jobs)
  // This has to come before the request: what is added while the reply is on its way counts as
  // later, and would be lost when the reply replaces the list.
  const withLater = laterThanNow(
    () => referenceLists.activejobs,
    ({ JobID }) => JobID,
  )
  const reply = await request(GET_ACTIVE_JOBS, { AGRICULTURE: build.agriculture, LASTUPDATE })
  if (!reply.ok) return deviceLog(`[js] Failed getting Active Jobs ${reply.detail}`)
  const locations = listOf(reply.value.JOBS)
  if (locations.length > 0)
    setActivejobs(withLater([...locations.map(locationOf), ...(await waitingLocations())]))
  // Commodities come as one text, with "|" between them: "1,Livestock,1|2,Hay,0" gives two. An
  // empty text keeps the old ones.
  const commodities = textOf(reply.value.CTLIST)
  if (commodities) referenceLists.commodities = commodities.split('|').map(commodityOf)
  // A failed request returns before this line, so the next one still asks from the earlier time.
  updated.jobs = Date.now()
  void storeJobState()
}

type AssetRequest = { force?: boolean; names?: string[] }

/** Fetches the carrier's trucks and trailers, drivers and billing rates. `names`: vehicles that were just created on the phone. */
export async function getAssetList({ force = false, names = [] }: AssetRequest = {}): Promise<void> {
  // With no vehicles held, news alone would not make a list, so everything is asked for.
  const isWhole = force || referenceLists.assetList.length === 0
  const LASTUPDATE = isWhole ? sinceEver() : since(updated.assets)
  const withLater = laterThanNow(heldAssets, ({ ID }) => ID)
  const reply = await request(GET_ASSET_LIST, { LASTUPDATE, ASSETNAMELIST: names })
  if (!reply.ok) return deviceLog(`[js] Failed getting Asset List ${reply.detail}`)
  await takeAssetsAndDrivers(reply.value, withLater)
  const { assetList } = referenceLists
  // A reply with vehicles has replaced the list, and the row is missing; after one without, it may
  // still be in front. Looking at the first ID keeps it from going in twice.
  if (assetList[0]?.ID !== 0) referenceLists.assetList = [NEW_ASSET, ...assetList]
  const rates = listOf(reply.value.RATES).map(objectOf)
  if (rates.length > 0)
    referenceLists.jobRates = rates.map(({ ID, RN }) => ({ ID: wholeOf(ID), RN: textOf(RN) }))
  void storeJobState()
}

/** The fields that tell who pairs a truck with the phone: the administrator who has signed in there (`adminMode`), or else the driver. */
export function whoPairs() {
  const driver = { peopleID: getPeopleID(), userKey: getUserKey(), companyID: getCompanyID() }
  // All three values come from the same person, so an administrator's key never goes out with a
  // driver's ID.
  const { peopleID, userKey, companyID } = appState.adminMode ? finderLogin : driver
  return { USERNAME: peopleID, USERKEY: userKey, PEOPLEID: peopleID, COMPANYID: companyID }
}

/** Fetches trucks, trailers and drivers for the administrator who pairs a truck with the phone. */
export async function getAssetListAdmin(): Promise<void> {
  const fields = {
    DST: 0,
    ...whoPairs(),
    LASTUPDATE: sinceEver(),
    ASSETNAMELIST: [],
    SELF_DEVICEDETAILS: build.truckFinderID,
  }
  // The identity is already in `fields` through `whoPairs`. The wait ends after 30 seconds.
  const form = { common: ['LiteVer', 'TIMEZONE'], compressed: false, timeoutMs: 30 * SECOND } as const
  const reply = await request(GET_ASSET_LIST, fields, form)
  // Without `withLater` the list is taken as it comes. This path adds no "< Add New >" row, takes
  // no rates and doesn't store the job state.
  if (reply.ok) await takeAssetsAndDrivers(reply.value)
  else deviceLog(`[js] Failed getting Asset List ${reply.detail ?? reply.why}`)
}

/**
 * The "< Add New >" row is no vehicle, and `getAssetList` puts it in front itself.
 */
const heldAssets = () => referenceLists.assetList.filter(({ AT }) => AT !== ADD_NEW)

async function takeAssetsAndDrivers(
  { ASSETS, DRIVER }: Reply,
  withLater = (assets: Asset[]) => assets,
): Promise<void> {
  const assets = listOf(ASSETS).map(assetOf)
  // `waitingAssets` is awaited before `withLater` runs, and nothing waits between that and the
  // assignment, so a vehicle added during the wait isn't overlooked.
  if (assets.length > 0) referenceLists.assetList = withLater([...assets, ...(await waitingAssets())])
  const drivers = listOf(DRIVER).map(objectOf)
  if (drivers.length > 0) {
    referenceLists.driverList = drivers.map(({ ID, DR, PE }) => ({
      ID: wholeOf(ID),
      DR: textOf(DR),
      PE: textOf(PE),
    }))
  }
  // Set even if the reply had no vehicles or drivers: that, too, is an answer up to now.
  updated.assets = Date.now()
}

function locationOf(sent: unknown): Location {
  const job = objectOf(sent)
  return {
    JobID: wholeOf(job.JobID),
    JobName: textOf(job.JobName),
    JobAddress: textOf(job.JobAddress),
    JobCity: textOf(job.JobCity),
    JobState: textOf(job.JobState),
    JobZipcode: textOf(job.JobZipcode),
    JobDescription: textOf(job.JobDescription),
    JobLat: numberOf(job.JobLat),
    JobLon: numberOf(job.JobLon),
    CompanyID: wholeOf(job.CompanyID),
    CommodityType: textOf(job.CTIDX),
  }
}

/** `text` is "id,name,break30"; `break30` tells whether the commodity exempts from the 30-minute break. */
function commodityOf(text: string): Commodity {
  // Missing parts become empty texts: "1,Livestock" gives an empty `break30`.
  const [agID, name = '', break30 = ''] = text.split(',')
  return { agID, name, break30 }
}

/**
 * Must stand above `NEW_ASSET`, which calls `assetOf` while the module loads, and that reads
 * `KINDS`.
 */
const KINDS = [TRUCK, TRAILER, JUST_MADE, ADD_NEW] as const
const NEW_ASSET: Asset = { ...assetOf({}), AN: '< Add New >', AT: ADD_NEW }

/**
 * A kind that isn't in `KINDS` becomes `JUST_MADE`. An empty object gives ID 0, by which
 * `getAssetList` knows the "< Add New >" row.
 */
function assetOf(sent: unknown): Asset {
  const asset = objectOf(sent)
  return {
    ID: wholeOf(asset.ID),
    AN: textOf(asset.AN),
    AT: KINDS.find((kind) => kind === wholeOf(asset.AT)) ?? JUST_MADE,
    VIN: textOf(asset.VIN),
    OVIN: textOf(asset.OVIN),
    LP: textOf(asset.LP),
    FI: textOf(asset.FI),
    BOB: textOf(asset.BOB),
    CAG: wholeOf(asset.CAG),
    DOD: numberOrNull(asset.DOD),
    EOD: numberOrNull(asset.EOD),
  }
}
