// Locations, trucks and trailers that a driver has made on the phone, and that the carrier doesn't list yet. They are added to each list
// that comes from the server.
import { db } from '../../config/db.ts'
import { getCompanyID, getPeopleID } from '../../config/signIn.ts'
import type { Asset, Location } from '../../records/carrier/referenceLists.ts'
import type { NewassetsRow } from '../../records/rows/route/newassets.ts'
import type { NewjobRow } from '../../records/rows/route/newjob.ts'

// Only the signed-in driver's: what another driver has made is sent when that one signs in again.
export const OWN_LOCATIONS = 'SELECT rowid, * FROM newjob WHERE peopleid = ? ORDER BY rowid'
export const OWN_ASSETS = 'SELECT rowid, * FROM newassets WHERE peopleid = ? ORDER BY rowid'

export const waitingLocations = async (): Promise<Location[]> =>
  (await db.read<NewjobRow>(OWN_LOCATIONS, [getPeopleID()])).map(locationOfRow)

export const waitingAssets = async (): Promise<Asset[]> =>
  (await db.read<NewassetsRow>(OWN_ASSETS, [getPeopleID()])).map(assetOfRow)

/**
 * Call it before asking for a list, and the returned function with the list that came. While the list is on its way, the carrier may take a
 * truck that was made on the phone, and give it a new id. The truck is no longer among the waiting ones then, and not yet in that list. The
 * function adds what the phone holds under an id that it didn't hold before.
 */
export function laterThanNow<Entry>(held: () => Entry[], idOf: (entry: Entry) => number) {
  const known = new Set(held().map(idOf))
  return (entries: Entry[]): Entry[] => {
    const listed = new Set(entries.map(idOf))
    return [...entries, ...held().filter((entry) => !known.has(idOf(entry)) && !listed.has(idOf(entry)))]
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
