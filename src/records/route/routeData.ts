// The day's route and vehicle. Whoever has news of them tells it to the one who writes it: of truck and trailer
// `routeVehicle.ts`, of plates, VINs, documents and co-driver `routePapers.ts`, of odometers `routeOdometers.ts` (all in
// config/lookups/), of the driver's seat recording/. Manifests are written by manifest/past/, and as the carrier sends them.
import { record } from '../../core/record.ts'

export type RouteData = {
  /** The id of the route or of the log day; 0 is none. */
  readonly RouteID: number
  /** The route's log day. */
  readonly RouteDate: number
  /** Ids of `assetList`; 0 is none. */
  readonly routeTractorID: number
  readonly routeTrailerID: number
  readonly routeTractorName: string
  readonly routeTrailerName: string
  /** Whole miles of the engine; null while unknown, and 0 for a truck that nobody has read yet. */
  readonly routeODStart: number | null
  readonly routeODEnd: number | null
  /** 1: the driver edited the day's odometer. */
  readonly editedOdometer: 0 | 1
  /** An odometer and the engine's distance at the same moment. */
  readonly currMileage: number | null
  readonly currDistance: number | null
  readonly startOdometerAOBRD: number | null
  readonly endOdometerAOBRD: number | null
  readonly routeCoDriverID: number
  readonly CoDriverName: string
  /** This phone's driver sits beside the one who drives. */
  readonly coDriverNotDriving: boolean
  /** The number of the shipping document. */
  readonly routeTrackingID: string
  readonly truckNumber: string
  readonly truckLicense: string
  readonly driverEnteredVin: string
  readonly lteTrailerNumber: string
  readonly trailerLicense: string
  readonly trailerVin: string
  /** By log day. */
  readonly manifest: Record<number, Manifest>
}

/** What the driver and his carrier both say: of his vehicle and load, which go on into the next day, and of the day itself. */
export const VEHICLE = [
  ...(['routeTractorID', 'truckNumber', 'truckLicense', 'driverEnteredVin'] as const),
  ...(['routeTrailerID', 'lteTrailerNumber', 'trailerLicense', 'trailerVin'] as const),
  ...(['routeCoDriverID', 'CoDriverName', 'routeTrackingID'] as const),
]
export const DAY = [
  ...(['RouteID', 'RouteDate', 'routeODStart', 'routeODEnd', 'editedOdometer'] as const),
  ...(['startOdometerAOBRD', 'endOdometerAOBRD'] as const),
]
export type Vehicle = Pick<RouteData, (typeof VEHICLE | typeof DAY)[number]>

export const vehicleOf = (route: Vehicle) =>
  Object.fromEntries([...VEHICLE, ...DAY].map((name) => [name, route[name]])) as Vehicle

/** What the driver adds to a past day in order to certify it. */
export type PastRoute = {
  /** The log day. */
  date: number
  routeID: number
  routeODEnd: number
  routeTractorID: number
  routeTrackingID: string
}

/** What the driver declares for one log day. */
export type Manifest = {
  RouteDay: number
  RouteID: string | number
  RouteODStart: number | null
  RouteODEnd: number | null
  StartOdometerAOBRD: number | null
  EndOdometerAOBRD: number | null
  EditedOdometer: number
  /** The truck's asset id. The server spells it so. */
  RouteTracktorID: number
  TruckNumber: string
  LicensePlate: string
  RouteTrailerID: number[]
  LteTrailerNumber: string
  CoDriverID: number
  CoDriverName: string
  RouteTrackingID: string
  FMCSAAuthentication: string
  AllowDriveUpdate: number
}

/** What the office reads where the driver has taken a co-driver off a day. */
export const NO_CO_DRIVER = 'NO CO-DRIVER'
export const hasCoDriver = ({ CoDriverID, CoDriverName }: Pick<Manifest, 'CoDriverID' | 'CoDriverName'>) =>
  CoDriverID > 0 || !['', NO_CO_DRIVER].includes(CoDriverName ?? '')

export const routeData = record<RouteData>(() => ({
  RouteID: 0,
  RouteDate: 0,
  routeTractorID: 0,
  routeTrailerID: 0,
  routeTractorName: '',
  routeTrailerName: '',
  routeODStart: null,
  routeODEnd: null,
  editedOdometer: 0,
  currMileage: null,
  currDistance: null,
  startOdometerAOBRD: null,
  endOdometerAOBRD: null,
  routeCoDriverID: 0,
  CoDriverName: '',
  coDriverNotDriving: false,
  routeTrackingID: '',
  truckNumber: '',
  truckLicense: '',
  driverEnteredVin: '',
  lteTrailerNumber: '',
  trailerLicense: '',
  trailerVin: '',
  manifest: {},
}))

/** Without one of the carrier's, a route goes by its day. */
export const beginRoute = (RouteID: number, RouteDate = RouteID) =>
  Object.assign(routeData, { RouteID, RouteDate })

/** Whole miles, for every row and event. The engine keeps it current, and the phone while the engine is silent. */
export const getCurrentOdometer = () => routeData.routeODEnd
