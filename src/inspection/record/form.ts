import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { InspectionItem } from '../../records/log/eLogData.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import type { Inspection } from '../../records/route/inspection.ts'
import { endedDutyAt } from './odometerAt.ts'

/** The options of both inspection pages. */
export type InspectionOptions = {
  title?: string
  inspTime: number
  /** The duty of the log that the inspection belongs to. If not given, the duty at `inspTime`. */
  dutyRow?: Span
  /** Called when the page has closed, with 1 if an inspection was stored. */
  doneInspection?: (savedTheInsp: 0 | 1) => void
  /** The log editor tells the place of an earlier duty, and all of an inspection that is done anew. */
  known?: Known
}

type Known = Partial<
  Pick<
    InspectionItem,
    'row' | 'status' | 'odometer' | 'trailername' | 'inspectionassetid' | 'assetID2' | 'city' | 'state'
  >
> & { lat?: string | null; lon?: string | null }

export type Place = { lat: number; lon: number; city: string; state: string }

/** An inspection as its page hands it to `saveInspection`. */
export type InspectionForm = Inspection & {
  inspectionTime: number
  /** When it was signed; 0 without a signature. */
  signedAt: number
  dutyRow?: Span
  /** The inspection that this one replaces. */
  replaces?: ElogRow
  /** Its duty was under way when the page was opened. Before it is stored, another one may begin, or another day. */
  isPresent: boolean
  /** What the driver has read from the dashboard, in his unit. Absent while he leaves the field alone. */
  typedOdometer?: number | ''
  /**
   * The trailer's name as the driver picked or typed it; empty for none. A trailer that the carrier doesn't know is
   * created.
   */
  trailerAssetName: string
  /** A trailer's name that is only written down. In the lite edition trailers have no ids. */
  trailerAssetNameLite: string
  /** Where the inspection was done; undefined for the present place. */
  place?: Place
  /** Canada: the form tells how the defects of an earlier inspection were mended. The earlier one stays in the log. */
  resolutionPage?: boolean
}

export const emptyForm = ({ inspTime, dutyRow, known = {} }: InspectionOptions): InspectionForm => ({
  checkList: [],
  comments: '',
  inspectionTime: inspTime,
  signedAt: 0,
  dutyRow,
  replaces: known.row,
  isPresent:
    dayOf({ inspectionTime: inspTime, dutyRow }) === todayMidnight() &&
    !(dutyRow && endedDutyAt(dutyRow.starttime)),
  trailerAssetName: '',
  trailerAssetNameLite: known.trailername ?? '',
  place: placeIn(known),
})

function placeIn({ city = '', state = '', ...position }: Known): Place | undefined {
  const [lat, lon] = [position.lat, position.lon].map((degrees) => Number(degrees) || 0)
  return city || lat ? { lat, lon, city, state } : undefined
}

/** The log day to which the inspection belongs. One that is done anew belongs to the day of the first. */
export const dayOf = ({ dutyRow, inspectionTime }: Pick<InspectionForm, 'dutyRow' | 'inspectionTime'>) =>
  setToMidnightTz(dutyRow?.starttime ?? inspectionTime)
