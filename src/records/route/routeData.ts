// The day's route and vehicle. Written by jobs/ and manifest/, and at midnight by recording/; the odometers by
// config/lookups/routeOdometers.ts only.
import { record } from '../../core/record.ts'

export type RouteData = {
  /** The id of the route or of the log day; 0 is none. */
  RouteID: number
  /** The route's log day. */
  RouteDate: number
  /** Ids of `assetList`; 0 is none. */
  routeTractorID: number
  routeTrailerID: number
  routeTractorName: string
  routeTrailerName: string
  /** Whole miles of the engine; null while unknown, and 0 for a truck that nobody has read yet. */
  readonly routeODStart: number | null
  readonly routeODEnd: number | null
  /** 1: the driver edited the day's odometer. */
  editedOdometer: 0 | 1
  /** An odometer and the engine's distance at the same moment. */
  currMileage: number | null
  currDistance: number | null
  startOdometerAOBRD: number | null
  endOdometerAOBRD: number | null
  routeCoDriverID: number
  CoDriverName: string
  /** This phone's driver sits beside the one who drives. */
  coDriverNotDriving: boolean
  /** The number of the shipping document. */
  routeTrackingID: string
  truckNumber: string
  truckLicense: string
  driverEnteredVin: string
  lteTrailerNumber: string
  trailerLicense: string
  trailerVin: string
  /** By log day. */
  manifest: Record<number, Manifest>
}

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
export const hasCoDriver = ({ CoDriverName }: Manifest) => !['', NO_CO_DRIVER].includes(CoDriverName ?? '')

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

/** Whole miles, for every row and event. The engine keeps it current, and the phone while the engine is silent. */
export const getCurrentOdometer = () => routeData.routeODEnd
