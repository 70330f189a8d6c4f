// The carrier that the simulated world serves: who drives for it, and with what.
import { build } from '../../src/core/build.ts'
import { type HomeZone, homeZoneOf } from '../../src/core/time/clock.ts'
import { OWN_COMPANY, type PlaceName } from './places.ts'

export const COMPANY = {
  CompanyID: OWN_COMPANY,
  CompanyName: 'Spring River Freight Lines',
  CompanyAddress: '2815 W 20th St',
  CompanyCity: 'Joplin',
  CompanyState: 'MO',
  CompanyZip: '64804',
  CompanyLat: 37.0655,
  CompanyLon: -94.542,
  DOTNum: '2749318',
}

export const TRUCK = 1
const TRAILER = 2

export type Asset = {
  ID: number
  AN: string
  AT: number
  /** The VIN on the papers, and the one that the engine reports. */
  VIN: string
  OVIN: string
  LP: string
  /** The engine device that is paired to the truck. */
  FI: string
  BOB: string
  CAG: number
  DOD: number
  EOD: number
}

const asset = (ID: number, AT: number, AN: string, VIN: string, LP: string): Asset => ({
  ID,
  AN,
  AT,
  VIN,
  OVIN: AT === TRUCK ? VIN : '',
  LP,
  FI: '',
  BOB: '',
  CAG: 0,
  DOD: 0,
  EOD: 0,
})

const fleet = (): Asset[] => [
  { ...asset(41, TRUCK, 'Truck 118', '1XKYDP9X1KJ253118', '63B 1KT'), FI: '98CDAC5E0118' },
  { ...asset(42, TRUCK, 'Truck 124', '1FUJHHDR8LLMA7124', '58F 7RM'), FI: '98CDAC5E0124' },
  asset(43, TRUCK, 'Truck 207', '4V4NC9EH5LN226207', 'PB 41 207'),
  asset(61, TRAILER, 'Trailer 5302', '1UYVS253XKM605302', '24T 902X'),
  asset(62, TRAILER, 'Trailer 5311', '1GRAA0620LB705311', '24T 911X'),
  asset(63, TRAILER, 'Trailer 4807', '3H3V532C6JT104807', 'T41 07W'),
]

/** The lite edition knows one truck and one trailer, by these names. */
function liteAssets(): Asset[] {
  const [truck, trailer] = [TRUCK, TRAILER].map((type) => fleet().find(({ AT }) => AT === type)!)
  return [
    { ...truck, AN: 'Tractor' },
    { ...trailer, AN: 'Trailer' },
  ]
}

export const firstAssets = () => (build.liteVer ? liteAssets() : fleet())

/**
 * The settings of a carrier whose trucks have engine devices. Phones link over Bluetooth LE, to whatever device they find,
 * and a new phone learns from the engine's VIN which truck it is in.
 */
export const WITH_ENGINE_DEVICES = {
  PendingEngineConnection: 4,
  AllowConnectToPluginsNotPairedToAsset: 1,
  AutoAssignBasedOnVin: 1,
}

export const RATES = [
  { ID: 11, RN: 'Detention' },
  { ID: 12, RN: 'Loading by driver' },
]

/** The person in the office who writes and calls. */
export const DISPATCHER = { id: 50100, name: 'Marcy Dole' }

/** A driver's usual working day, as `firstLogs.ts` describes it. */
export type RouteName = 'regional' | 'teamDay' | 'teamNight' | 'ontario'

export type Driver = {
  id: number
  name: string
  email: string
  password: string
  /** The credential of every request; a login from another phone brings a new one. */
  key: string
  licence: string
  home: PlaceName
  zone: HomeZone
  /** 1 for a driver who is based in Canada. */
  country: 0 | 1
  truck: number
  trailer: number
  coDriver: number
  /** The shipping document of the driver's load. */
  document: string
  drives: RouteName
  /** When the driver accepted the user agreement; 0 while he hasn't. */
  agreedAt: number
}

const CENTRAL = homeZoneOf(-6)
const EASTERN = homeZoneOf(-5)

const AGREED = Date.UTC(2024, 0, 15)
const JOPLIN = { home: 'yard', zone: CENTRAL, country: 0, agreedAt: AGREED } as const

/** Renee Castellano and Marcus Webb drive as a team and share a tablet. */
export const firstDrivers = (): Driver[] => [
  {
    ...JOPLIN,
    id: 50211,
    name: 'Dale Hutchins',
    email: 'dale.hutchins@springriver.example',
    password: 'bluejay7',
    key: 'kq2v-7hd0-dale',
    licence: 'H204118367 MO',
    truck: 41,
    trailer: 61,
    coDriver: 0,
    document: 'BOL 48213',
    drives: 'regional',
  },
  {
    ...JOPLIN,
    id: 50224,
    name: 'Renee Castellano',
    email: 'renee.castellano@springriver.example',
    password: 'sycamore4',
    key: 'p81x-mm3e-renee',
    licence: 'C118840265 MO',
    truck: 42,
    trailer: 62,
    coDriver: 50225,
    document: 'BOL 48306',
    drives: 'teamDay',
  },
  {
    ...JOPLIN,
    id: 50225,
    name: 'Marcus Webb',
    email: 'marcus.webb@springriver.example',
    password: 'redbud12',
    key: 'w30c-9tza-marcus',
    licence: 'W082257914 OK',
    truck: 42,
    trailer: 62,
    coDriver: 50224,
    document: 'BOL 48306',
    drives: 'teamNight',
    agreedAt: 0,
  },
  {
    home: 'windsor',
    zone: EASTERN,
    country: 1,
    agreedAt: AGREED,
    id: 50307,
    name: 'Étienne Gauthier',
    email: 'etienne.gauthier@springriver.example',
    password: 'erable88',
    key: 'f6rb-21yo-etienne',
    licence: 'G0817-25108-60419 ON',
    truck: 43,
    trailer: 63,
    coDriver: 0,
    document: 'BOL 48377',
    drives: 'ontario',
  },
]
