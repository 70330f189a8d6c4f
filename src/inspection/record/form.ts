import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { Inspection } from '../../records/route/inspection.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'

/** What both inspection pages are opened with. The log editor gives the `replace` ones to have an inspection done anew. */
export type InspectionOptions = {
  title?: string
  inspTime: number
  /** The duty in the log that it belongs to. Without one, the duty at that time. */
  dutyRow?: Span
  /** Hears when the page has closed whether an inspection was stored. */
  doneInspection?: (savedTheInsp: 0 | 1) => void
  replaceOdometer?: number
  replaceLat?: number | string
  replaceLon?: number | string
  replaceCity?: string
  replaceState?: string
  /** The status of its row in the log. */
  replaceType?: number
  replacetrailername?: string
  replaceassetid?: number
  replaceassetid2?: number
}

export type Place = { lat: number; lon: number; city: string; state: string }

/** An inspection as its page hands it over to be stored. */
export type InspectionForm = Inspection & {
  inspectionTime: number
  /** 0 without a signature. */
  signedAt: number
  dutyRow?: Span
  /** Of the day on which the page was opened. Midnight may pass before it is stored. */
  isToday: boolean
  /** In the driver's unit, from the dashboard of that truck; absent while he leaves it alone. */
  typedOdometer?: { truck: number; odometer: number | '' }
  /** The trailer as the driver picked or typed it; one that nobody knows yet is created. Empty is none. */
  trailerAssetName: string
  /** Another name that is only written down. */
  trailerAssetNameLite: string
  /** Where it was done, if not here and now. */
  place?: Place
  /** Canada: how the defects of an earlier inspection were mended. That one stays. */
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

/** The log day: an inspection that is done anew belongs to that of the first one. */
export const dayOf = ({ dutyRow, inspectionTime }: Pick<InspectionForm, 'dutyRow' | 'inspectionTime'>) =>
  setToMidnightTz(dutyRow?.starttime ?? inspectionTime)

export const lastPlace = (): Place => ({
  lat: lastPosition.lat,
  lon: lastPosition.lon,
  city: lastPosition.city,
  state: lastPosition.state,
})
