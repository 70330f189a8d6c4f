// The day's route and vehicle. Whoever has news of them tells it to the one who writes it: of truck and trailer
// `routeVehicle.ts`, of plates, VINs, documents and co-driver `routePapers.ts`, of odometers `routeOdometers.ts` (all in
// config/lookups/), of the driver's seat recording/. Manifests are written by manifest/past/, and as the carrier sends them.
import { record } from '../../core/record.ts'
import { type In, noPapers, papersAs } from './papers.ts'

/** Trucks and trailers are ids of `assetList`; 0 is none. Odometers are whole miles; null is unknown, and 0 a truck that nobody has read. */
export type RouteData = Readonly<In<'route'>> & {
  /** The id of the route or of the log day; 0 is none. */
  readonly RouteID: number
  /** The route's log day. */
  readonly RouteDate: number
  readonly routeTractorName: string
  readonly routeTrailerName: string
  /** An odometer and the engine's distance at the same moment. */
  readonly currMileage: number | null
  readonly currDistance: number | null
  /** This phone's driver sits beside the one who drives. */
  readonly coDriverNotDriving: boolean
  /** By log day. */
  readonly manifest: Record<number, Manifest>
}

/** What the driver declares for one log day. */
export type Manifest = In<'manifest'> & {
  RouteDay: number
  RouteID: string | number
  FMCSAAuthentication: string
  AllowDriveUpdate: number
}

/** What the office reads where the driver has taken a co-driver off a day. */
export const NO_CO_DRIVER = 'NO CO-DRIVER'
export const hasCoDriver = ({ CoDriverID, CoDriverName }: Pick<Manifest, 'CoDriverID' | 'CoDriverName'>) =>
  CoDriverID > 0 || !['', NO_CO_DRIVER].includes(CoDriverName ?? '')

export const routeData = record<RouteData>(() => ({
  ...(papersAs('route', noPapers()) as In<'route'>),
  RouteID: 0,
  RouteDate: 0,
  routeTractorName: '',
  routeTrailerName: '',
  currMileage: null,
  currDistance: null,
  coDriverNotDriving: false,
  manifest: {},
}))

/** Without one of the carrier's, a route goes by its day. */
export const beginRoute = (RouteID: number, RouteDate = RouteID) =>
  Object.assign(routeData, { RouteID, RouteDate })

/** Whole miles, for every row and event. The engine keeps it current, and the phone while the engine is silent. */
export const getCurrentOdometer = () => routeData.routeODEnd
