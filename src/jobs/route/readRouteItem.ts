import { setToMidnightTz } from '../../core/time/clock.ts'
import { formatDate, reFormatDateToISO } from '../../core/time/dateTexts.ts'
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
 * A time of the carrier's; 0 where there is none. In the night when the clocks go back one text tells two times: where it
 * may be the one that the phone holds, it is that one.
 */
function stopTimeOf(sent: unknown, held = 0): number {
  const text = textOf(sent)
  return held > 0 && formatDate(held, 7) === text ? held : (reFormatDateToISO(text) ?? 0)
}

type StopTimes = Pick<
  RouteItem,
  'ItemStart' | 'ItemArrive' | 'ItemDepart' | 'ItemEnd' | 'ArriveLAT' | 'ArriveLONG' | 'ForceArrive'
>

export function stopTimesOf(sent: Reply, held?: RouteItem): StopTimes {
  return {
    ItemStart: stopTimeOf(sent.ItemStart, held?.ItemStart),
    ItemArrive: stopTimeOf(sent.ItemArrive, held?.ItemArrive),
    ItemDepart: stopTimeOf(sent.ItemDepart, held?.ItemDepart),
    ItemEnd: stopTimeOf(sent.ItemEnd, held?.ItemEnd),
    ArriveLAT: numberOrNull(sent.ArriveLAT),
    ArriveLONG: numberOrNull(sent.ArriveLONG),
    ForceArrive: stopTimeOf(sent.ForceArrive, held?.ForceArrive),
  }
}

/** The carrier's word for a stop; undefined when it names no day. `held` is the same stop as the phone knows it. */
export function readRouteItem(row: unknown, held?: RouteItem): RouteItem | undefined {
  const sent = objectOf(row)
  const ScheduleDate = reFormatDateToISO(textOf(sent.ScheduleDate))
  if (ScheduleDate === undefined) return undefined
  const kind = STOP_KINDS.find((known) => known === wholeOf(sent.JobLocationBased))
  const JobID = wholeOf(sent.JobID)

  return routeItem({
    ...stopTimesOf(sent, held),
    // Where he has set out to a stop that this phone doesn't know, he may have said so on another one.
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
    // One without an address keeps its place: the receiver signs for the documents by their number.
    documents: DOCUMENTS.map((name) => sent[name]).filter((address) => typeof address === 'string'),
    TotalSecondsClockedIn: wholeOf(sent.TotalSecondsClockedIn),
  })
}

/** A list that was on its way while the driver delivered tells what it told before. */
function deliveryIn(sent: Reply, held: RouteItem | undefined): Partial<RouteItem> {
  const told = {
    ContactName: textOf(sent.ContactName),
    StopNotes: textOf(sent.StopNotes),
    CheckNum: textOf(sent.CheckNum),
    AmountPaid: numberOf(sent.AmountPaid),
    Signed: sent.Signed === 'Y' ? 'Y' : 'N',
  } as const
  const toldDelivery = JSON.stringify(told)
  if (held?.toldDelivery !== toldDelivery) return { ...told, toldDelivery }
  const { ContactName, StopNotes, CheckNum, AmountPaid, Signed } = held
  return { ContactName, StopNotes, CheckNum, AmountPaid, Signed, toldDelivery }
}

/** The carrier knows nothing of these, and the phone needs them. */
const foundByPhone = (held: RouteItem): Partial<RouteItem> => ({
  saidStart: held.saidStart,
  StartJobLAT: held.StartJobLAT,
  StartJobLONG: held.StartJobLONG,
  nauticalDistance: held.nauticalDistance,
  nauticalDistanceNonCDL: held.nauticalDistanceNonCDL,
  outside100Nautical: held.outside100Nautical,
  outsideNonCDL150Nautical: held.outsideNonCDL150Nautical,
})

/** A fence with a corner missing would lie elsewhere: then the arrival radius counts. */
function cornersOf(sent: unknown): string[] {
  const corners = listOf(sent).map(textOf)
  const isCorner = (corner: string) => corner.split(',').length === 2 && corner.split(',').every(isNumber)
  return corners.every(isCorner) ? corners : []
}
