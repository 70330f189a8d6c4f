import { showMessage } from '../core/screen/prompts/messages.ts'
import { askAboutClock } from './clock/wrongClock.ts'
import { CERTIFIED_LOG } from './popup/certificationGates.ts'
import type { TodaysChange } from './todaysLog.ts'

const NOT_STORED = 'The phone could not store your change. Keep the app open: it tries again until it can.'
const DRIVING_STANDS = 'Your log already has driving at this time. Your new duty begins when that ends.'

const TELLERS = {
  changed: () => undefined,
  unchanged: () => undefined,
  locked: () => showMessage(CERTIFIED_LOG, 'LOG CERTIFIED', 'Ok'),
  'driving stands': () => showMessage(DRIVING_STANDS, 'NOT STORED YET', 'Ok'),
  failed: () => showMessage(NOT_STORED, 'NOT STORED YET', 'Ok'),
  'no time': askAboutClock,
} satisfies Record<TodaysChange, () => unknown>

/** The screen shows the driver's new duty. When his log doesn't, he must know why. */
export async function tellUnstored(outcome: TodaysChange): Promise<void> {
  await TELLERS[outcome]()
}
