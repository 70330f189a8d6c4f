// What a driver has made and the carrier doesn't list yet: it joins every list that comes.
import { db } from '../../config/db.ts'
import { getCompanyID, getPeopleID } from '../../config/signIn.ts'
import type { Asset, Location } from '../../records/carrier/referenceLists.ts'
import type { NewassetsRow } from '../../records/rows/route/newassets.ts'
import type { NewjobRow } from '../../records/rows/route/newjob.ts'

// What another driver has made waits for him.
export const OWN_LOCATIONS = 'SELECT rowid, * FROM newjob WHERE peopleid = ? ORDER BY rowid'
export const OWN_ASSETS = 'SELECT rowid, * FROM newassets WHERE peopleid = ? ORDER BY rowid'

export const waitingLocations = async (): Promise<Location[]> =>
  (await db.read<NewjobRow>(OWN_LOCATIONS, [getPeopleID()])).map(locationOfRow)

export const waitingAssets = async (): Promise<Asset[]> =>
  (await db.read<NewassetsRow>(OWN_ASSETS, [getPeopleID()])).map(assetOfRow)

/**
 * For a list that is asked for now: it lacks what gets the carrier's id while it is on its way, also where a newer list overtakes
 * it. What is answered adds that.
 */
export function laterThanNow<Entry>(held: () => Entry[], idOf: (entry: Entry) => number) {
  const known = new Set(held().map(idOf))
  return (told: Entry[]): Entry[] => {
    const listed = new Set(told.map(idOf))
    return [...told, ...held().filter((entry) => !known.has(idOf(entry)) && !listed.has(idOf(entry)))]
  }
}

const locationOfRow = (row: NewjobRow): Location => ({
  JobID: row.jobid,
  JobName: row.jobname,
  JobAddress: row.address ?? '',
  JobCity: row.city ?? '',
  JobState: row.state ?? '',
  JobZipcode: row.zip ?? '',
  JobDescription: row.jobdescription ?? '',
  JobLat: row.lat,
  JobLon: row.lon,
  CompanyID: getCompanyID(),
  CommodityType: row.commoditytype ?? '',
})

export const assetOfRow = ({
  assetid,
  assetname,
  assettype,
}: Omit<NewassetsRow, 'rowid' | 'peopleid'>): Asset => ({
  ID: assetid,
  AN: assetname,
  AT: assettype,
  VIN: '',
  OVIN: '',
  LP: '',
  FI: '',
  BOB: '',
  CAG: 0,
  DOD: null,
  EOD: null,
})
