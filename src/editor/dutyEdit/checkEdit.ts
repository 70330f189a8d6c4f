import { isEmpty } from '../../core/text/texts.ts'
import { roundLastMin, setToMidnightTz } from '../../core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type Duty, SLEEPER } from '../../records/log/elogRow.ts'
import { type Carets, nextQuarter } from './carets.ts'

/** The duty that the driver has tapped, for the stretch between the carets. */
export type Edit = Carets & { status: Duty; moveType: MoveType; city: string; state: string }

export type Circumstances = {
  now: number
  items: { status: Duty; eventstatus: number; startTime: number; endTime: number }[]
  /** The day is under the older rule for recorders, which lets the driver edit recorded driving. */
  isAOBRD: boolean
  /** The carrier allows recorded driving to be changed to personal conveyance. */
  allowsPersonalDriving: boolean
  /** Km of personal conveyance on that day. `allowed`: Canada's limit; elsewhere there is none. */
  personalKm: { driven: number; allowed: number }
  /** The Canadian edition refuses special moves of today while the engine device isn't connected. */
  lacksDevice: boolean
}

export type Refusal =
  | 'too far in person'
  | 'yard without device'
  | 'personal without device'
  | 'driving stands'
  | 'no location'
  | 'lies ahead'

/** The stretch that the duty is stored for, or why it is refused. */
export function checkEdit(edit: Edit, around: Circumstances): Carets | Refusal {
  const { start, end } = edit
  const { now, personalKm } = around
  const isPersonal = edit.moveType === IN_PERSONAL_CONVEYANCE
  if (isPersonal && personalKm.driven > personalKm.allowed) return 'too far in person'
  if (around.lacksDevice && edit.moveType === IN_YARD_MOVE) return 'yard without device'
  if (around.lacksDevice && isPersonal) return 'personal without device'

  if (liesAhead(edit, now)) return 'lies ahead'
  const until = edit.status > SLEEPER ? Math.min(end, roundLastMin(now)) : end
  const mayCoverDriving = around.isAOBRD || (isPersonal && around.allowsPersonalDriving)
  if (!mayCoverDriving && meetsDriving({ start, end: until }, around.items)) return 'driving stands'
  if ([edit.city, edit.state].some(isEmpty)) return 'no location'
  return { start, end: until }
}

/** Nobody knows yet what he will do: work ends now. A rest that goes on is entered up to the next quarter of an hour, or up to midnight. */
function liesAhead({ start, end, status }: Edit, now: number): boolean {
  if (status > SLEEPER) return start >= roundLastMin(now)
  const isPlanned = end > nextQuarter(now) && end !== setToMidnightTz(end)
  return start > now || isPlanned
}

const meetsDriving = ({ start, end }: Carets, items: Circumstances['items']) =>
  items.some(
    ({ status, eventstatus, startTime, endTime }) =>
      status === DRIVING && eventstatus !== BY_DRIVER && startTime < end && start < endTime,
  )
