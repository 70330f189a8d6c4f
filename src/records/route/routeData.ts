// The day's route and vehicle. Each part has one writer. In config/lookups/: truck and trailer `routeVehicle.ts`; plates, VINs, documents
// and co-driver `routePapers.ts`; odometers `routeOdometers.ts`. Whether the driver sits at the wheel: recording/. Manifests:
// manifest/past/, and the carrier's.

import { withoutEntries } from '../../core/lists.ts'
import { record } from '../../core/record.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { type In, noPapers, papersAs } from './papers.ts'

/** Trucks and trailers are ids of `assetList`; 0: none. Odometers are whole miles; null: unknown; 0: nobody has read this truck's yet. */
export type RouteData = Readonly<In<'route'>> & {
  /** The id of the route or of the log day; 0 is none. */
  readonly RouteID: number
  /** The route's log day. */
  readonly RouteDate: number
  readonly routeTractorName: string
  readonly routeTrailerName: string
  /** The truck's odometer, and the engine's distance at the same moment. */
  readonly currMileage: number | null
  readonly currDistance: number | null
  /** Those entries of `routeTrackingID` that are checks of this day's stops. The next day goes on without them. */
  readonly checksOfDay: string
  /** The driver of this phone sits beside the one who drives. */
  readonly coDriverNotDriving: boolean
  readonly seatSaidBy: SeatWord
  /** When the driver last said himself that he drives. Older news of the co-driver don't count. */
  readonly wheelSaidAt: number
  /** By log day. */
  readonly manifest: Record<number, Manifest>
}

/** Who has said last at which seat this phone's driver sits. His word that he drives is of one drive: after it, nobody has said so. */
export const BY_NOBODY = 0
export const BY_HIMSELF = 1
export const BY_CARRIER = 2
/** That of a tablet which is paired with the truck: it knows that the driver has left with it, and not who drives. */
export const BY_CABLE = 3
export type SeatWord = typeof BY_NOBODY | typeof BY_HIMSELF | typeof BY_CARRIER | typeof BY_CABLE

/** What the driver declares for one log day. */
export type Manifest = In<'manifest'> & {
  RouteDay: number
  RouteID: string | number
  FMCSAAuthentication: string
  AllowDriveUpdate: number
}

/** The name that is sent if the driver has taken the co-driver off a day. */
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
  checksOfDay: '',
  coDriverNotDriving: false,
  seatSaidBy: BY_NOBODY,
  wheelSaidAt: 0,
  manifest: {},
}))

/** Today's papers name a co-driver. */
export const isTeamToday = () =>
  hasCoDriver({ CoDriverID: routeData.routeCoDriverID, CoDriverName: routeData.CoDriverName })

/** A route that isn't the carrier's has its log day for an id. */
export function beginRoute(RouteID: number, RouteDate = RouteID): void {
  const { routeTrackingID, checksOfDay } = routeData
  const haveChecksEnded = checksOfDay !== '' && RouteDate >= dayDelta(routeData.RouteDate, 1)
  const documents = { routeTrackingID: withoutEntries(routeTrackingID, checksOfDay), checksOfDay: '' }
  Object.assign(routeData, { RouteID, RouteDate, ...(haveChecksEnded && documents) })
}

/** The truck's odometer for log rows and events, in whole miles. While the engine is silent, the phone's positions move it on. */
export const getCurrentOdometer = () => routeData.routeODEnd
