// The facts that both the driver and the office tell of a day's truck and load. Each has one name in the app, and other names in what is
// stored and sent. To add a fact, add its line here and its field to a page: then it is stored, sent, and joined to what the office says.

const [ID, TEXT, MILES] = [0 as number, '' as string, null as number | null]
const IDS: number[] = []

/**
 * Each line has the fact's first value and its six names: in today's route, in a day's summary, in a day's manifest, in the queue of
 * manifests, in a manifest that is sent, and in what the carrier says of a day. An empty name: it isn't told there. A new fact needs no
 * name in the queue.
 */
// biome-ignore format: a table
export const FACTS = {
  truck: [ID, 'routeTractorID', 'RouteTractorID', 'RouteTracktorID', 'tractorid', 'ROUTETRACTORID', 'TRACTORID'],
  truckLicense: [TEXT, 'truckLicense', 'RouteTractorLicense', 'LicensePlate', 'trucklicense', 'TRUCKLICENSE', 'TRACTORLICENSE'],
  truckNumber: [TEXT, 'truckNumber', 'RouteTruckNumber', 'TruckNumber', 'trucknumber', 'TRUCKNUMBER', 'TRUCKNUMBER'],
  truckVin: [TEXT, 'driverEnteredVin', '', '', '', '', ''],
  trailers: [IDS, 'routeTrailerID', 'RouteTrailerID', 'RouteTrailerID', 'trailerid', 'ROUTETRAILERID', 'TRAILERID'],
  /** As the driver typed them. */
  trailerNames: [TEXT, 'lteTrailerNumber', 'LteTrailerNumber', 'LteTrailerNumber', 'ltetrailernum', 'LTETRAILERNUM', 'LTETRAILERNUMBER'],
  trailerLicense: [TEXT, 'trailerLicense', '', '', '', '', ''],
  trailerVin: [TEXT, 'trailerVin', '', '', '', '', ''],
  coDriver: [ID, 'routeCoDriverID', 'CoDriverID', 'CoDriverID', 'codriverid', 'CODRIVERID', 'CODRIVERID'],
  coDriverName: [TEXT, 'CoDriverName', 'CoDriverName', 'CoDriverName', 'codrivername', 'CODRIVERNAME', 'CODRIVERNAME'],
  /** The number of the shipping document, or several. */
  document: [TEXT, 'routeTrackingID', 'RouteTrackingID', 'RouteTrackingID', 'shippingdoc', 'SHIPPINGDOC', 'ROUTETRACKINGID'],
  /** The engine's odometer, as the day began and ended. */
  firstMiles: [MILES, 'routeODStart', 'RouteODStart', 'RouteODStart', '', '', 'STARTODOMETER'],
  lastMiles: [MILES, 'routeODEnd', 'RouteODEnd', 'RouteODEnd', '', '', 'ENDODOMETER'],
  /** 1: the driver has edited them. */
  isEdited: [ID, 'editedOdometer', 'EditedOdometer', 'EditedOdometer', '', '', 'EDITEDODOMETER'],
  /** What the driver of an AOBRD enters. */
  startOdometer: [MILES, 'startOdometerAOBRD', 'StartOdometerAOBRD', 'StartOdometerAOBRD', 'startodometeraobrd', 'STARTODOMETERAOBRD', 'STARTODOMETERAOBRD'],
  endOdometer: [MILES, 'endOdometerAOBRD', 'EndOdometerAOBRD', 'EndOdometerAOBRD', 'endodometeraobrd', 'ENDODOMETERAOBRD', 'ENDODOMETERAOBRD'],
} as const

/** Plates, numbers and names belong to one truck, trailer or co-driver. When that changes, they mean nothing. */
export const NAMED = {
  truck: ['truckLicense', 'truckNumber', 'truckVin'],
  trailers: ['trailerNames', 'trailerLicense', 'trailerVin'],
  coDriver: ['coDriverName'],
} as const satisfies Partial<Record<Fact, Fact[]>>

/** These facts begin anew each day. All others go on. */
export const OF_DAY: Fact[] = ['firstMiles', 'lastMiles', 'isEdited', 'startOdometer', 'endOdometer']

/** These facts come with the day's summary. All others of today come with the job list. */
export const IN_SUMMARY: Fact[] = ['startOdometer', 'endOdometer']

const SHAPES = { route: 1, summary: 2, manifest: 3, row: 4, sent: 5, answer: 6 } as const
export type Shape = keyof typeof SHAPES

type Facts = typeof FACTS
export type Fact = keyof Facts
export type Papers = { [F in Fact]: Facts[F][0] }

/** These shapes hold all trailers of the day. The others hold only the first one. */
type Whole = 'summary' | 'manifest' | 'answer'
const WHOLE: Shape[] = ['summary', 'manifest', 'answer'] satisfies Whole[]

/** The type of a thing that tells the papers by the names of this shape. */
export type In<S extends Shape> = {
  [F in Fact as Exclude<Facts[F][(typeof SHAPES)[S]], ''>]: F extends 'trailers'
    ? S extends Whole
      ? number[]
      : number
    : Facts[F][0]
}

export const FACT_NAMES = Object.keys(FACTS) as Fact[]

/** Reads the papers from a thing of this shape. Facts that it lacks are left out. */
export function papersIn<S extends Shape>(shape: S, thing: Partial<In<S>>): Partial<Papers> {
  const values = thing as Record<string, unknown>
  return Object.fromEntries(
    FACT_NAMES.flatMap((fact) => {
      const value = values[FACTS[fact][SHAPES[shape]]]
      if (value === undefined) return []
      return [[fact, fact === 'trailers' ? [value].flat().filter(Boolean) : value]]
    }),
  )
}

/** The papers by the names of this shape. */
export function papersAs<S extends Shape>(shape: S, papers: Partial<Papers>): Partial<In<S>> {
  const named = (Object.entries(papers) as [Fact, unknown][]).flatMap(([fact, value]) => {
    const name = FACTS[fact][SHAPES[shape]]
    const isFirst = fact === 'trailers' && !WHOLE.includes(shape)
    return name === '' ? [] : [[name, isFirst ? ((value as number[])[0] ?? 0) : value]]
  })
  return Object.fromEntries(named) as Partial<In<S>>
}

/** The papers before anybody has said anything. */
export const noPapers = () =>
  Object.fromEntries(FACT_NAMES.map((fact) => [fact, structuredClone(FACTS[fact][0])])) as unknown as Papers
