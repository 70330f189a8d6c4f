import { notBuilt } from '../../core/notBuilt.ts'

/** Where the carrier has a job for it, the 30-minute break is a stop of today's route. */
export function followBreak(_turn: 'begins' | 'ends'): void {
  notBuilt('followBreak')
}
