import { dutyString } from '../../core/cycles.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import {
  AS_BREAK,
  AS_WAITING,
  type CountsAs,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  type MoveType,
} from '../../records/log/duty.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import type { Carets } from './carets.ts'

export type EditChoice = {
  status: Duty
  moveType?: MoveType
  countsAs?: CountsAs
}

type EditFacts = {
  choice: EditChoice
  time: Carets
  /** The day's rows before the edit. */
  items: LogItem[]
  isByOfficial: boolean
  /** Set if the driver entered the place himself. */
  place?: { city: string; state: string }
}

/** The text of the edit in the log's audit record. */
export function editText({ choice, time, items, isByOfficial, place }: EditFacts): string {
  const before = items.findLast(({ startTime, endTime }) => startTime <= time.start && time.start < endTime)
  const { status = 'unknown', startTime = 0, endTime = 0 } = before ?? {}
  const by = isByOfficial ? ' by a supervisory motor carrier safety official' : ''
  const location = place ? `, Location: ${place.city}, ${place.state}` : ''
  const edit = `${dutyString(choice.status)}${kindOf(choice)} status inserted${by} for ${spanText(time)}`
  return `${edit} from previous status of ${status} for ${spanText({ start: startTime, end: endTime })} ${location}`
}

const spanText = ({ start, end }: Carets) =>
  `${formatDate(start, 'MM/DD/YYYY HH:mm')} to ${formatDate(end, 'HH:mm')}`

export const isSameChoice = (one: EditChoice, other: EditChoice) =>
  one.status === other.status && kindOf(one) === kindOf(other)

function kindOf({ moveType, countsAs }: EditChoice): string {
  if (moveType === IN_YARD_MOVE) return ' Yard Move'
  if (moveType === IN_PERSONAL_CONVEYANCE) return ' Personal Use'
  if (countsAs === AS_WAITING) return ' Wait Time'
  return countsAs === AS_BREAK ? ' Rest Break On Duty' : ''
}
