import { setToMidnightTz } from '../../core/time/clock.ts'
import { formatDate, instantFromText } from '../../core/time/dateTexts.ts'
import { isNumber } from '../../core/values.ts'
import {
  AG_SOURCE,
  BORDER_CROSSING,
  NOT_LOCATION_BASED,
  RADIUS_STOP,
  type RouteItem,
  YARD,
} from '../../records/route/jobList.ts'
import { listOf, numberOf, numberOrNull, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { routeItem } from './routeItem.ts'

const STOP_KINDS = [RADIUS_STOP, NOT_LOCATION_BASED, YARD, BORDER_CROSSING, AG_SOURCE] as const

const DOCUMENTS = ['Document', 'Document2', 'Document3', 'Document4', 'Document5']

/**
 * The carrier's time as an instant; 0 if there is none. In the night when the clocks go back, "01:30" stands for two instants: if
 * the `held` one is among them, it is that one.
 */
function stopTimeOf(sent: unknown, held = 0): number {
  const text = textOf(sent)
  return held > 0 && formatDate(held, 'YYYY-MM-DD HH:mm:ss') === text ? held : (instantFromText(text) ?? 0)
}

type StopTimes = Pick<
  RouteItem,
  'ItemStart' | 'ItemArrive' | 'ItemDepart' | 'ItemEnd' | 'ArriveLAT' | 'ArriveLONG' | 'ForceArrive'
>

export function stopTimesOf(sent: Reply, held?: RouteItem): StopTimes {
  const ForceArrive = stopTimeOf(sent.ForceArrive, held?.ForceArrive)
  return {
    ItemStart: stopTimeOf(sent.ItemStart, held?.ItemStart),
    ItemArrive: stopTimeOf(sent.ItemArrive, held?.ItemArrive) || ForceArrive,
    ItemDepart: stopTimeOf(sent.ItemDepart, held?.ItemDepart),
    ItemEnd: stopTimeOf(sent.ItemEnd, held?.ItemEnd),
    ArriveLAT: numberOrNull(sent.ArriveLAT),
    ArriveLONG: numberOrNull(sent.ArriveLONG),
    ForceArrive,
  }
}

/** A stop as the carrier tells it. Undefined if it names no day. `held`: the same stop as the phone has it. */
export function readRouteItem(row: unknown, held?: RouteItem): RouteItem | undefined {
  const sent = objectOf(row)
  const ScheduleDate = instantFromText(textOf(sent.ScheduleDate))
  if (ScheduleDate === undefined) return undefined
  const kind = STOP_KINDS.find((known) => known === wholeOf(sent.JobLocationBased))
  const JobID = wholeOf(sent.JobID)

  return routeItem({
    ...stopTimesOf(sent, held),
    // The driver may have tapped "On my way" on another phone.
    ...(held ? foundByPhone(held) : { saidStart: stopTimeOf(sent.ItemStart) }),
    RouteID: wholeOf(sent.RouteID),
    RouteDetailID: wholeOf(sent.RouteDetailID),
    ScheduleID: wholeOf(sent.ScheduleID),
    routeDay: setToMidnightTz(ScheduleDate),
    ScheduleDate,
    ScheduleDescription: textOf(sent.ScheduleDescription),
    JobID,
    JobName: textOf(sent.JobName),
    JobAddress: textOf(sent.JobAddress),
    JobCity: textOf(sent.JobCity),
    JobState: textOf(sent.JobState),
    JobZipcode: textOf(sent.JobZipcode),
    JobLat: held?.StartJobLAT ?? numberOf(sent.JobLat),
    JobLon: held?.StartJobLONG ?? numberOf(sent.JobLon),
    JobLocationBased: kind ?? RADIUS_STOP,
    Polygon: cornersOf(sent.Polygon),
    WorkName: textOf(sent.WorkName),
    BRK: textOf(sent.BRK),
    USCycle: wholeOf(sent.USCycle) || undefined,
    NonUSCycle: wholeOf(sent.NonUSCycle) || undefined,
    JobInstructions: textOf(sent.JobInstructions),
    ...deliveryIn(sent, held),
    PictureID: wholeOf(sent.PictureID),
    // An empty address keeps its place in the list: the receiver signs for the documents by their number.
    documents: DOCUMENTS.map((name) => sent[name]).filter((address) => typeof address === 'string'),
    TotalSecondsClockedIn: wholeOf(sent.TotalSecondsClockedIn),
  })
}

/**
 * What is known of the delivery. If the carrier tells the same as before, the driver's own entries stay: its list may have been on
 * its way when he made them.
 */
function deliveryIn(sent: Reply, held: RouteItem | undefined): Partial<RouteItem> {
  const delivery = {
    ContactName: textOf(sent.ContactName),
    StopNotes: textOf(sent.StopNotes),
    CheckNum: textOf(sent.CheckNum),
    AmountPaid: numberOf(sent.AmountPaid),
    Signed: sent.Signed === 'Y' ? 'Y' : 'N',
  } as const
  const toldDelivery = JSON.stringify(delivery)
  if (held?.toldDelivery !== toldDelivery) return { ...delivery, toldDelivery }
  const { ContactName, StopNotes, CheckNum, AmountPaid, Signed } = held
  return { ContactName, StopNotes, CheckNum, AmountPaid, Signed, toldDelivery }
}

/** What the phone has found out itself, and the carrier doesn't tell. */
const foundByPhone = (held: RouteItem): Partial<RouteItem> => ({
  formerIDs: held.formerIDs,
  saidStart: held.saidStart,
  StartJobLAT: held.StartJobLAT,
  StartJobLONG: held.StartJobLONG,
  nauticalDistance: held.nauticalDistance,
  nauticalDistanceNonCDL: held.nauticalDistanceNonCDL,
  outside100Nautical: held.outside100Nautical,
  outsideNonCDL150Nautical: held.outsideNonCDL150Nautical,
})

/** The corners of the stop's geofence. None if a single one is unreadable: then the arrival radius counts. */
function cornersOf(sent: unknown): string[] {
  const corners = listOf(sent).map(textOf)
  const isCorner = (corner: string) => corner.split(',').length === 2 && corner.split(',').every(isNumber)
  return corners.every(isCorner) ? corners : []
}
