import { showMessage } from '../core/screen/prompts/messages.ts'
import type { DayChange } from '../elog/changeDay.ts'
import { askAboutClock } from './clock/wrongClock.ts'
import { CERTIFIED_LOG } from './popup/certificationGates.ts'
import type { TodaysChange } from './todaysLog.ts'

type Told = [message: string, title: string]

const CERTIFIED: Told = [CERTIFIED_LOG, 'LOG CERTIFIED']

/** The log follows as soon as it can what he does `now`; what he `edits` stands at once, or not at all. */
const REFUSALS: Record<Exclude<DayChange, 'changed' | 'unchanged'>, { now: Told; edits: Told }> = {
  locked: { now: CERTIFIED, edits: CERTIFIED },
  'driving stands': {
    now: [
      'Your log already has driving at this time. Your new duty begins when that ends.',
      'NOT STORED YET',
    ],
    edits: ['Cannot edit an ELD generated drive time.', 'INVALID DUTY'],
  },
  failed: {
    now: [
      'The phone could not store your change. Keep the app open: it tries again until it can.',
      'NOT STORED YET',
    ],
    edits: ['The phone could not store your change. Please try again.', 'NOT STORED'],
  },
}

/** The log doesn't tell what the driver has chosen: he must know why. */
export async function tellUnstored(outcome: TodaysChange, what: 'now' | 'edits' = 'now'): Promise<void> {
  if (outcome === 'no time') await askAboutClock()
  else if (outcome !== 'changed' && outcome !== 'unchanged')
    await showMessage(...REFUSALS[outcome][what], 'Ok')
}
