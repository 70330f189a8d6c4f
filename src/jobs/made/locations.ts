/*
 * Makes a new location on the phone, so that the driver can use it before the carrier knows of it.
 * A request is checked first, then gets an id of the phone's, is queued for upload and only then
 * joins the list of active locations. Requests run one at a time, and a refusal comes back as a
 * key that also picks the message for the driver. Sending is a separate step, left to the caller.
 */
import { getCompanyID } from '../../config/signIn.ts'
import { isShortHaulBuild } from '../../core/build.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { badLang } from '../../core/text/validation.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { turns } from '../../platform/turns.ts'
import { type Location, referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { newLocalID } from '../../server/lists/localIDs.ts'
import { queueLocation } from './upload/locationUpload.ts'

export { uploadLocations } from './upload/locationUpload.ts'

export type NewLocation = {
  name: string
  /** An `agID` of the commodities. */
  commodityType: string
  /** If absent, the location is at `address`, or else where the phone is. */
  position?: { lat: number; lon: number }
  /**
   * Needs a data connection and takes precedence over `position`. `zip` may be empty, the other
   * three may not.
   */
  address?: { street: string; city: string; state: string; zip: string }
}

/**
 * The keys are the reasons that `makeLocation` returns, and `satisfies` keeps them as literal
 * types. A new reason needs only an entry here, with the message first and the title second, as
 * they are spread into `showMessage` in that order.
 */
const REFUSALS = {
  'no connection': [
    'There is no data connection. You must have a data connection to add a location with an address.',
    'DATA CONNECTION',
  ],
  'no name': ['Please enter a commodity source name', 'ENTER COMMODITY SOURCE'],
  'known already': ['You already have a Commodity Source by that name', 'ADD COMMODITY SOURCE'],
  'no address': [
    'Please enter a commodity source address, city, state and zip code below',
    'ENTER COMMODITY SOURCE',
  ],
  'no place': [
    'Could not find your current location. Make sure the location services are turned on for your mobile device',
    'NO COMMODITY SOURCE',
  ],
  'offensive name': [
    'Your commodity source name contains inappropriate language please revise it.',
    'NO COMMODITY SOURCE',
  ],
  'not stored': ['This phone could not store the location. Please try again.', 'NOT STORED'],
} satisfies Record<string, [message: string, title: string]>

type LocationRefused = keyof typeof REFUSALS

/** The commodity type of each location that a short-haul driver makes. */
export const REPORTING_LOCATION = '19'

/** One after the other, so that no name is made twice. */
const inTurn = turns()

/** Makes a location, which the driver can use at once. Then call `uploadLocations`. `quiet`: he isn't told why it wasn't made. */
export async function makeLocation(
  location: NewLocation,
  { quiet }: { quiet?: boolean } = {},
): Promise<{ jobID: number } | LocationRefused> {
  const made = await inTurn(() => create(location))
  // The message isn't awaited, so the caller gets the reason while the dialog may still be open.
  if (typeof made === 'string' && !quiet) void showMessage(...REFUSALS[made], 'Ok')
  return made
}

async function create(location: NewLocation): Promise<{ jobID: number } | LocationRefused> {
  // The numbers are copied out before the first `await`, so the check, the entry and the audit
  // note agree even if the phone moves on meanwhile.
  const position = location.position ?? { lat: lastPosition.lat, lon: lastPosition.lon }
  const refusal = refusalOf(location, position)
  if (refusal) return refusal

  // An id is drawn only after the checks, so a refused request uses none up.
  const jobID = await newLocalID()
  if (jobID === undefined) return 'not stored'
  const made = entryOf(jobID, location, position)
  // Queued before it is listed: if storing fails, the driver must not find a location that would
  // never reach the carrier.
  if (!(await queueLocation(made))) return 'not stored'
  // The list is read here, after the waits, so that entries which came in meanwhile are kept.
  setActivejobs([...referenceLists.activejobs, made])
  void saveEldEdits(auditNote(location, position), { type: AUDIT_NOTE })
  return { jobID }
}

type Position = { lat: number; lon: number }

/**
 * The first test that fails gives the reason, so their order matters: an address without a
 * connection gives `no connection` even if the name is empty, too.
 */
function refusalOf({ name, address }: NewLocation, { lat, lon }: Position): LocationRefused | undefined {
  // A name is taken only if it is exactly the same, capitals included, and belongs to the driver's
  // own company.
  const isOwn = ({ JobName, CompanyID }: Location) => JobName === name && CompanyID === getCompanyID()
  if (address && !uploads.dataConnected) return 'no connection'
  if (!name) return 'no name'
  if (referenceLists.activejobs.some(isOwn)) return 'known already'
  if (address && !(address.street && address.city && address.state)) return 'no address'
  // A 0 in either coordinate counts as no position. With an address this isn't asked, as the
  // phone's position isn't used then.
  if (!address && !(lat && lon)) return 'no place'
  if (badLang(name)) return 'offensive name'
}

/** The carrier finds the position of an address by itself. */
const entryOf = (
  JobID: number,
  { name, address, commodityType }: NewLocation,
  { lat, lon }: Position,
): Location => ({
  JobID,
  JobName: name,
  JobAddress: address?.street ?? '',
  JobCity: address?.city ?? '',
  JobState: address?.state ?? '',
  JobZipcode: address?.zip ?? '',
  JobDescription: '',
  JobLat: address ? 0 : lat,
  JobLon: address ? 0 : lon,
  CompanyID: getCompanyID(),
  CommodityType: isShortHaulBuild() ? REPORTING_LOCATION : commodityType,
})

/**
 * Built from the request and not from the stored entry, whose coordinates are 0 when there is an
 * address.
 */
function auditNote({ name, address }: NewLocation, { lat, lon }: Position): string {
  const place = address
    ? `${address.street}, ${address.city}, ${address.state} ${address.zip}`
    : `${lat}, ${lon}`
  return `Creating new source ${name.toUpperCase()} at${place.toUpperCase()}`
}
