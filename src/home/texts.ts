import { text } from '../i18n/text.ts'
import { IN_YARD_MOVE, type MoveType, NO_MOVE } from '../records/log/duty.ts'

export const moveName = (move: MoveType): string =>
  move === NO_MOVE ? '' : text(move === IN_YARD_MOVE ? 'Yard Moves' : 'Personal')
