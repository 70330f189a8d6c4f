import { convertToEventTime } from '../../core/eldValues.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import type { SeqEvent } from './sequence.ts'

/** The codes by which an ELD reports malfunctions (letters) and data diagnostics (digits). */
export type DiagnosticCode = 'P' | 'E' | 'L' | 'S' | '4' | '5'

export const MALFUNCTION_EVENT = 7
const LOGGED = 1
const ACTIVE = 1
const BY_DRIVER = 2
const CYCLE_CHANGE = 21
const ZONE_CHANGE = 22

/** MMDDYY and HHMMSS. */
const dateAndTime = (time: number) => {
  const [month, day, year] = formatDate(time, 'MM/DD/YYYY').split('/')
  return [month + day + year.slice(2), convertToEventTime(time)]
}

export const malfunctionEvent = (code: DiagnosticCode, eventtime = Date.now()): SeqEvent => ({
  eventtype: MALFUNCTION_EVENT,
  eventtime,
  fields: [
    LOGGED,
    code,
    ...dateAndTime(eventtime),
    dashboard.rawOdometer === null ? '' : Math.trunc(dashboard.rawOdometer),
    obdData.currEngineHours.toFixed(1),
  ],
})

/** The driver has changed to the other of the two cycles of the Canadian rules. */
export const cycleEvent = (cycle: 1 | 2, comment: string, eventtime = Date.now()): SeqEvent => ({
  eventtype: CYCLE_CHANGE,
  eventtime,
  fields: [ACTIVE, BY_DRIVER, CYCLE_CHANGE, cycle, ...dateAndTime(eventtime), cleanReason(comment), cycle],
})

type ZoneChange = {
  /** 1: Canada south of 60° N. 2: Canada north of it. 3: the United States. */
  zone: 1 | 2 | 3
  comment: string
  location: string
}

export const zoneEvent = ({ zone, comment, location }: ZoneChange, eventtime = Date.now()): SeqEvent => ({
  eventtype: ZONE_CHANGE,
  eventtime,
  fields: [
    ACTIVE,
    BY_DRIVER,
    ZONE_CHANGE,
    zone,
    ...dateAndTime(eventtime),
    lastPosition.lat,
    lastPosition.lon,
    kmWithoutPosition(),
    cleanReason(comment.trim().slice(0, 60)),
    cleanReason(location.trim()),
    zone,
  ],
})

/** How far the truck has run since the phone lost its position, by the engine's own odometer. */
function kmWithoutPosition(): number {
  const { locationErrorOdometer } = positionLoss
  if (!locationErrorOdometer || dashboard.rawOdometer === null) return 0
  return Math.max(0, Math.trunc(dashboard.rawOdometer - locationErrorOdometer))
}
