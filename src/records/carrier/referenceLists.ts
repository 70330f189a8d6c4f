// The carrier's locations, trucks and trailers, drivers and rates. Written by server/; jobs/ adds what the driver creates.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

/** A truck, trailer or location that is made on the phone has an id above this one, until the server gives it its own. */
export const LAST_SERVER_ID = 99999999

export type Place = {
  JobID: number
  JobName: string
  JobAddress: string
  JobCity: string
  JobState: string
  JobZipcode: string
  JobLat: number
  JobLon: number
}

export type Location = Place & {
  JobDescription: string
  /** Locations that all carriers share have another carrier's. */
  CompanyID: number
  /** An `agID` of the commodities. */
  CommodityType: string
}

export const TRUCK = 1
export const TRAILER = 2
/** The driver has just made this truck or trailer on a page. The lists offer it once the carrier's list has come again. */
export const JUST_MADE = 0
/** The first entry of every asset list opens the page for a new one. */
export const ADD_NEW = -1

export type Asset = {
  ID: number
  /** Its name. */
  AN: string
  AT: typeof TRUCK | typeof TRAILER | typeof JUST_MADE | typeof ADD_NEW
  VIN: string
  /** The VIN that the truck's engine reports. */
  OVIN: string
  /** Licence plate. */
  LP: string
  /** The id of the engine device paired with the truck. */
  FI: string
  /** "1": the truck runs without a trailer. */
  BOB: string
  /** 1: the truck follows the agriculture rules. */
  CAG: number
  /** The dashboard's odometer and the engine's at the same moment. */
  DOD: number | null
  EOD: number | null
}

export type Driver = { ID: number; DR: string; PE: string }
export type JobRate = { ID: number; RN: string }
export type Commodity = { agID: string; name: string; break30: string }

export type ReferenceLists = {
  activejobs: Location[]
  assetList: Asset[]
  driverList: Driver[]
  jobRates: JobRate[]
  commodities: Commodity[]
}

export const referenceLists = record<ReferenceLists>(() => ({
  activejobs: markRaw([]),
  assetList: [],
  driverList: [],
  jobRates: [],
  commodities: [],
}))

/** Replaces the list. It holds thousands of locations, so the list itself isn't reactive. */
export function setActivejobs(locations: Location[]): void {
  referenceLists.activejobs = markRaw(locations)
}
