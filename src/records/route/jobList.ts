// The route days and their stops. Written by jobs/. The stops' times are written by location/.
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Place } from '../carrier/referenceLists.ts'

export const RADIUS_STOP = 0
export const NOT_LOCATION_BASED = 1
export const YARD = 2
export const BORDER_CROSSING = 4
/** An agriculture source or a reporting location. */
export const AG_SOURCE = 5

/** Each route day begins and ends with an item of this name. It is no place. */
export const START_OF_ROUTE = 'Start of Route'
export const END_OF_ROUTE = 'End of Route'

/** One stop of a route day. Times are 0 until they come. Its `JobID` is 0 on the first and the last item of a day, which are no places. */
export type RouteItem = Place & {
  /** A route day that the phone made has an id above `LAST_SERVER_ID`, as have its stops and locations. */
  RouteID: number
  RouteDetailID: number
  /** The ids that it had before the office planned its day anew, the first one first. */
  formerIDs?: number[]
  ScheduleID: number
  /** The log day of `ScheduleDate`. */
  routeDay: number
  /** When the stop is due. */
  ScheduleDate: number
  ScheduleDescription: string
  JobLocationBased: 0 | 1 | 2 | 4 | 5
  /** Corners, each "latitude,longitude"; empty where the arrival radius counts. */
  Polygon: string[]
  /** When the drive to the stop began, then its arrival, its departure and its end. */
  ItemStart: number
  ItemArrive: number
  ItemDepart: number
  ItemEnd: number
  /** When the driver said that he was on his way there. */
  saidStart?: number
  ArriveLAT: number | null
  ArriveLONG: number | null
  /** Where the day's route began; on its first item only. */
  StartJobLAT?: number
  StartJobLONG?: number
  /** An arrival that the driver entered by hand in his log. */
  ForceArrive: number
  /** "1" on an agriculture source whose exemption counts. */
  WorkName: string
  /** "1": the source's commodity lifts the 30-minute break. */
  BRK: string
  /** The cycle after a border crossing into the US, and into Canada. */
  USCycle?: number
  NonUSCycle?: number
  JobInstructions: string
  ContactName: string
  StopNotes: string
  CheckNum: string
  AmountPaid: number
  Signed: 'Y' | 'N'
  /** What the carrier last said of the delivery. As long as it says the same, the driver's entries stand. */
  toldDelivery?: string
  PictureID: number
  /** Web addresses. */
  documents: string[]
  TotalSecondsClockedIn: number
  /** Air miles from the day's first stop, and when the driver left each short-haul radius around it. */
  nauticalDistance?: number
  nauticalDistanceNonCDL?: number
  outside100Nautical?: number
  outsideNonCDL150Nautical?: number
}

/** A halt of the truck, or a word about a stop. From these the stops of a route take their times. */
export type Visit = {
  /** On which day's route he worked at a halt, or the route day of the stop that is meant. */
  routeDay: number
  /** The `JobID` of the stop that the driver or the carrier means. Of a halt: the nearest that the phone knew then, or "elsewhere". "start", "end": his day's work began or ended there. */
  place: number | 'start' | 'end' | 'elsewhere'
  /** The `RouteDetailID` that the line had when the driver tapped on it. */
  line?: number
  /** Who said that the truck came there. */
  by: 'track' | 'driver' | 'carrier'
  came: number
  /** When the truck was away from there; 0 until then. */
  left: number
  saidLeft?: number
  /** Where the truck stands. Until a position tells that, where the carrier lists the stop. */
  lat: number
  lon: number
  /** Since when the positions show the truck somewhere else. A single stray position ends no stay. */
  awaySince?: number
  /** Since when the truck has been rolling near there. */
  rolledAt?: number
  /** The driver said that he came here, and no position has come since. */
  isUnseen?: boolean
  /** The driver said that he wasn't at this stop then. */
  isDenied?: boolean
}

export type RouteDay = {
  routeDay: number
  /** The day's title, "Trip #4711 for (TODAY)", and the same without the trip. */
  weekDay: string
  weekDayToday: string
  RouteID: number
  weekDayItems: RouteItem[]
}

export type JobList = {
  /** In the order of the days; each has its `START_OF_ROUTE` first and its `END_OF_ROUTE` last. */
  joblistAll: RouteItem[]
  /** The same items by day. */
  daylist: RouteDay[]
  /** The route day that the driver has chosen in the home page's list; 0: today. */
  shownRouteDay: number
  /** Yesterday's log day while the driver still works on its stops, else 0. */
  unfinishedDay: number
  /** The visits of the last two weeks, oldest first. Written by `setVisits` (location/stops/). */
  visits: readonly Visit[]
  /** When the driver last settled a day's agriculture sources himself: by opening their list, or taking one off. */
  enterCommodityList: number
}

export const jobList = record<JobList>(() => ({
  joblistAll: [],
  daylist: [],
  shownRouteDay: 0,
  unfinishedDay: 0,
  visits: [],
  enterCommodityList: 0,
}))

export const joblist = () => jobList.joblistAll.filter((item) => item.routeDay === todayMidnight())

/** The route day that the home page lists. Editions without the agriculture server know only the present route. */
export const getTodayList = (): RouteDay | undefined =>
  build.server40
    ? jobList.daylist.find(({ routeDay }) => routeDay === (jobList.shownRouteDay || todayMidnight()))
    : jobList.daylist[0]

/** The agriculture sources and reporting locations of a log day. */
export const sourcesOf = (day: number): RouteItem[] =>
  jobList.joblistAll.filter((item) => item.routeDay === day && item.JobLocationBased === AG_SOURCE)

/** The stop that has this id, or had it. Keep the id, not the item: the carrier's next list brings new items. */
export const stopOf = (id: number): RouteItem | undefined =>
  id === 0
    ? undefined
    : jobList.joblistAll.find((item) => item.RouteDetailID === id || item.formerIDs?.includes(id))

export type NamedStop = Pick<RouteItem, 'RouteDetailID' | 'formerIDs'>

/** All ids that the stop has had. A page or a waiting row names it by the one that it had then. */
export const idsOf = ({ RouteDetailID, formerIDs = [] }: NamedStop) => [...formerIDs, RouteDetailID]
