import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { Moment } from '../../location/moment.ts'
import type { Inspection } from '../../records/route/inspection.ts'

/** The options of both inspection pages. The log editor gives the `replace` ones to have an inspection done anew. */
export type InspectionOptions = {
  title?: string
  inspTime: number
  /** The duty of the log that the inspection belongs to. If not given, the duty at `inspTime`. */
  dutyRow?: Span
  /** Called when the page has closed, with 1 if an inspection was stored. */
  doneInspection?: (savedTheInsp: 0 | 1) => void
  replaceOdometer?: number
  replaceLat?: number | string
  replaceLon?: number | string
  replaceCity?: string
  replaceState?: string
  /** The status of the replaced inspection's row in the log. */
  replaceType?: number
  replacetrailername?: string
  replaceassetid?: number
  replaceassetid2?: number
}

export type Place = { lat: number; lon: number; city: string; state: string }

/** An inspection as its page hands it to `saveInspection`. */
export type InspectionForm = Inspection & {
  inspectionTime: number
  /** When it was signed; 0 without a signature. */
  signedAt: number
  dutyRow?: Span
  /** The inspection is one of the day on which the page was opened. Midnight may pass before it is stored. */
  isToday: boolean
  /**
   * The odometer that the driver has typed, in his unit, and the truck whose dashboard he read. Absent while he leaves
   * the field alone.
   */
  typedOdometer?: { truck: number; odometer: number | '' }
  /**
   * The trailer's name as the driver picked or typed it; empty for none. A trailer that the carrier doesn't know is
   * created.
   */
  trailerAssetName: string
  /** A trailer's name that is only written down. In the lite edition trailers have no ids. */
  trailerAssetNameLite: string
  /** When the driver began it. By midnight the log on the screen has another day, and doesn't tell this one's odometer. */
  made?: Moment
  /** Where the inspection was done; undefined for the present place. */
  place?: Place
  /** Canada: the form tells how the defects of an earlier inspection were mended. The earlier one stays in the log. */
  resolutionPage?: boolean
}

export const emptyForm = ({ inspTime, dutyRow, ...replaced }: InspectionOptions): InspectionForm => ({
  checkList: [],
  comments: '',
  inspectionTime: inspTime,
  signedAt: 0,
  dutyRow,
  isToday: dayOf({ inspectionTime: inspTime, dutyRow }) === todayMidnight(),
  trailerAssetName: '',
  trailerAssetNameLite: replaced.replacetrailername ?? '',
  place: placeOf(replaced),
})

function placeOf(replaced: Partial<InspectionOptions>): Place | undefined {
  const { replaceLat, replaceLon, replaceCity = '', replaceState = '' } = replaced
  if (!replaceCity && !Number(replaceLat)) return undefined
  return {
    lat: Number(replaceLat) || 0,
    lon: Number(replaceLon) || 0,
    city: replaceCity,
    state: replaceState,
  }
}

/** The log day to which the inspection belongs. One that is done anew belongs to the day of the first. */
export const dayOf = ({ dutyRow, inspectionTime }: Pick<InspectionForm, 'dutyRow' | 'inspectionTime'>) =>
  setToMidnightTz(dutyRow?.starttime ?? inspectionTime)
