// The route days and their stops. Written by jobs/; location/ gives the stops their times.
import { todayMidnight } from '../../core/clock.ts'
import { record } from '../../core/record.ts'

export const RADIUS_STOP = 0
export const NOT_LOCATION_BASED = 1
export const YARD = 2
export const BORDER_CROSSING = 4
/** An agriculture source or a reporting location. */
export const AG_SOURCE = 5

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
  ArriveLAT: number | null
  ArriveLONG: number | null
  /** Where the day's route began; on its first item only. */
  StartJobLAT?: number
  StartJobLONG?: number
  /** An arrival that the driver entered by hand. */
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

export type RouteDay = {
  routeDay: number
  RouteID: number
  weekDay: string
  weekDayToday: string
  weekDayItems: RouteItem[]
}

export type JobList = {
  joblistAll: RouteItem[]
  /** Holds the same items, by day. */
  daylist: RouteDay[]
  /** Where the shown day stands in `daylist`; -1 without one. */
  todaylistPos: number
  /** The `ScheduleID` of the job that the driver is clocked into, or that is open on the home page; 0 is none. */
  openSchedule: number
  /** Comes with the list, and opens the carrier's web pages. */
  CompanyKey: string
}

export const jobList = record<JobList>(() => ({
  joblistAll: [],
  daylist: [],
  todaylistPos: -1,
  openSchedule: 0,
  CompanyKey: '',
}))

export const joblist = () => jobList.joblistAll.filter((item) => item.routeDay === todayMidnight())

export const getTodayList = (): RouteDay | undefined => jobList.daylist[jobList.todaylistPos]
