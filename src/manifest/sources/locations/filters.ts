import { nameCityState } from '../../../config/lookups/names.ts'
import { getCompanyID } from '../../../config/signIn.ts'
import { isEmpty } from '../../../core/text/texts.ts'
import type { Location } from '../../../records/carrier/referenceLists.ts'

export const isOwn = ({ CompanyID }: Location) => CompanyID === getCompanyID()

/** The carrier's list has headings between the places: "-------------- Farms". */
const HEADING = '-'.repeat(14)
/** Where the driver picks a location to change or delete, fewer hyphens make a heading, too. */
export const SHORT_HEADING = '-'.repeat(7)

/** Some entries of the list have no id, or are headings. */
export const isNoPlace = ({ JobID, JobName }: Location, heading = HEADING) =>
  JobID === -1 || JobName.includes(heading)

/** Whether the location is one that the driver looks for. An empty text looks for all. */
export const isNamed = (location: Location, sourceJob: string) =>
  isEmpty(sourceJob) || nameCityState(location).toUpperCase().includes(sourceJob.toUpperCase())

/** Finds among the carrier's own locations. */
export const findsOwn = (sourceJob: string) => (location: Location) =>
  isOwn(location) && !isNoPlace(location) && isNamed(location, sourceJob)

/** Finds among other carriers' locations. There are far too many to list, so nothing shows until the driver types. */
export const findsCommunity = (sourceJob: string) => (location: Location) =>
  !isEmpty(sourceJob) &&
  !isOwn(location) &&
  !isNoPlace(location) &&
  location.JobLat !== 0 &&
  location.JobLon !== 0 &&
  isNamed(location, sourceJob)
