import { isEmpty } from '../../core/text/texts.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type Duty, SLEEPER } from '../../records/log/elogRow.ts'
import type { Carets } from './carets.ts'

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
  | 'ends before its start'
  | 'no time'

/** The stretch that the duty is stored for, or why it is refused. */
export function checkEdit(edit: Edit, around: Circumstances): Carets | Refusal {
  const { start } = edit
  const { now, personalKm } = around
  const isPersonal = edit.moveType === IN_PERSONAL_CONVEYANCE
  if (isPersonal && personalKm.driven > personalKm.allowed) return 'too far in person'
  if (around.lacksDevice && edit.moveType === IN_YARD_MOVE) return 'yard without device'
  if (around.lacksDevice && isPersonal) return 'personal without device'

  // Work can't be entered for the future: it ends now.
  const end = edit.status > SLEEPER && edit.end > now ? roundLastMin(now) : edit.end
  const mayCoverDriving = around.isAOBRD || (isPersonal && around.allowsPersonalDriving)
  if (!mayCoverDriving && meetsDriving({ start, end }, around.items)) return 'driving stands'
  if (isEmpty(edit.city) || isEmpty(edit.state)) return 'no location'
  if (start > end) return 'ends before its start'
  if (start === end) return 'no time'
  return { start, end }
}

const meetsDriving = ({ start, end }: Carets, items: Circumstances['items']) =>
  items.some(
    ({ status, eventstatus, startTime, endTime }) =>
      status === DRIVING && eventstatus !== BY_DRIVER && startTime < end && start < endTime,
  )
