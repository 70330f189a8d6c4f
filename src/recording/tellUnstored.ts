import { showMessage } from '../core/screen/messages.ts'
import type { TodaysChange } from './todaysLog.ts'

type Reason = { title: string; message: string } | undefined

const REASONS: Record<TodaysChange, Reason> = {
  changed: undefined,
  unchanged: undefined,
  locked: { title: 'LOG CERTIFIED', message: 'You cannot modify a log that has been certified.' },
  failed: {
    title: 'NOT STORED YET',
    message: 'The phone could not store your change. Keep the app open: it tries again until it can.',
  },
  'no time': {
    title: 'WRONG DATE OR TIME',
    message: 'The clock of this phone is behind. Set it right: your log waits until then.',
  },
}

/** The screen shows the driver's new duty. When his log doesn't, he must know why. */
export async function tellUnstored(outcome: TodaysChange): Promise<void> {
  const reason = REASONS[outcome]
  if (reason) await showMessage(reason.message, reason.title, 'Ok')
}
