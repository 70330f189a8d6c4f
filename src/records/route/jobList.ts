// The route days and their stops. Written by jobs/; location/ gives the stops their times.
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'

export const RADIUS_STOP = 0
export const NOT_LOCATION_BASED = 1
export const YARD = 2
export const BORDER_CROSSING = 4
/** An agriculture source or a reporting location. */
export const AG_SOURCE = 5

/** The names of a route day's first and last item, which are no places. */
export const START_OF_ROUTE = 'Start of Route'
export const END_OF_ROUTE = 'End of Route'

/** One stop of a route day. A time is 0 while it hasn't come. */
export type RouteItem = {
  /** A route day that the phone made has an id above `LAST_SERVER_ID`, as have its stops and locations. */
  RouteID: number
  RouteDetailID: number
  ScheduleID: number
  /** The log day of `ScheduleDate`. */
  routeDay: number
  /** When the stop is due. */
  ScheduleDate: number
  ScheduleDescription: string
  /** 0 on the first and the last item of a day, which are no places. */
  JobID: number
  JobName: string
  JobAddress: string
  JobCity: string
  JobState: string
  JobZipcode: string
  JobLat: number
  JobLon: number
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
  /** What the carrier last said of the delivery: what the driver enters stands until it says something else. */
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

/** A stay of the truck at one place. The stops of a route have their times from these. */
export type Visit = {
  /** The route day for which it counts: after midnight he may still work on yesterday's. */
  routeDay: number
  /** The `JobID` of a stop, or a place that is none. "elsewhere": at no stop that the phone knew of. */
  place: number | 'start' | 'end' | 'elsewhere'
  /** Who says that he came there. */
  by: 'track' | 'driver' | 'carrier'
  came: number
  /** When he was away from there; 0 until then. */
  left: number
  /** When he left, by his own word. */
  saidLeft?: number
  /** Where the truck stands; where the stop is listed, until a position tells. */
  lat: number
  lon: number
  /** Since when the positions show it away: a single stray one ends no stay. */
  awaySince?: number
  /** To five minutes, when they last showed it there: the phone may be off while he leaves. */
  lastSeen?: number
  /** He said it where the track held him at another stop. */
  isOdd?: boolean
}

export type RouteDay = {
  routeDay: number
  /** As the driver reads it: "Trip #4711 for (TODAY)", and without the trip. */
  weekDay: string
  weekDayToday: string
  RouteID: number
  weekDayItems: RouteItem[]
}

export type JobList = {
  /** In the order of the days; each has its `START_OF_ROUTE` first and its `END_OF_ROUTE` last. */
  joblistAll: RouteItem[]
  /** Holds the same items, by day. */
  daylist: RouteDay[]
  /** The day that the driver has stepped to in the list of the home page; 0: it lists today. */
  shownRouteDay: number
  /** Yesterday's log day, while the driver still works on its stops; else 0. */
  unfinishedDay: number
  /** Of the last two weeks, as they began. Written by `setVisits` (location/stops/). */
  visits: readonly Visit[]
  /** When he last opened the list of a day's agriculture sources, or took one off, and so has settled them himself. */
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

/** What the home page lists. Editions without a category know the present route only. */
export const getTodayList = (): RouteDay | undefined =>
  build.server40
    ? jobList.daylist.find(({ routeDay }) => routeDay === (jobList.shownRouteDay || todayMidnight()))
    : jobList.daylist[0]

/** The agriculture sources and reporting locations of a log day. */
export const sourcesOf = (day: number): RouteItem[] =>
  jobList.joblistAll.filter((item) => item.routeDay === day && item.JobLocationBased === AG_SOURCE)

/** By the id of the stop: whoever waits, or shows a page, holds the id, as the carrier's next list brings other items. */
export const stopOf = (RouteDetailID: number): RouteItem | undefined =>
  RouteDetailID === 0 ? undefined : jobList.joblistAll.find((item) => item.RouteDetailID === RouteDetailID)
