/*
 * Gives the translated words for a move type, which the caller passes in, and for the driver's
 * role, which is read afresh at each call.
 */
import { text } from '../../i18n/text.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { routeData } from '../../records/route/routeData.ts'

const MOVES = { [NO_MOVE]: 'Normal', [IN_YARD_MOVE]: 'Yard', [IN_PERSONAL_CONVEYANCE]: 'Personal' }
export const moveName = (move: MoveType) => text(MOVES[move])
export const roleName = () => text(routeData.coDriverNotDriving ? 'Non-Driver' : 'Driver')
