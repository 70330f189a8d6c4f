import { showMessage } from '../core/screen/prompts/messages.ts'
import type { DayChange } from '../elog/changeDay.ts'
import { askAboutClock } from './clock/wrongClock.ts'
import { CERTIFIED_LOG } from './popup/certificationGates.ts'
import type { TodaysChange } from './todaysLog.ts'

/** The log has not taken the change. */
export type Refusal = Exclude<DayChange, 'changed' | 'unchanged'>
type Message = [message: string, title: string, button: string]

const KEPT: Message = [
  'The phone could not store your change. Keep the app open: it tries again until it can.',
  'NOT STORED YET',
  'Ok',
]

/** For changes that aren't tried again. */
const EDIT: Record<Refusal, Message> = {
  locked: [CERTIFIED_LOG, 'LOG CERTIFIED', 'Ok'],
  'driving stands': ['Cannot edit an ELD generated drive time.', 'INVALID DUTY', 'Ok'],
  failed: [
    'The phone could not store your change. Please try again. If it is full, free some space first.',
    'NOT STORED',
    'Ok',
  ],
}

/** What the driver reads, by what he wanted. */
const REFUSALS = {
  /** A new duty counts at once on the screen, and the log follows as soon as it can. */
  'new duty': {
    ...EDIT,
    'driving stands': [
      'Your log already has driving at this time. Your new duty begins when that ends.',
      'NOT STORED YET',
      'Ok',
    ],
    failed: KEPT,
  },
  edit: EDIT,
  /** What can't be stored now is stored later. */
  note: { ...EDIT, failed: KEPT },
  manifest: { ...EDIT, failed: KEPT },
  exemption: { ...EDIT, locked: ['Cannot modify a log that is locked.', 'LOG IS LOCKED', 'Ok'] },
  'unidentified driving': {
    ...EDIT,
    locked: [
      'You cannot Assign Drive time to a certified log. Please uncertify the log first',
      'LOG CERTIFIED',
      'Close',
    ],
  },
  'restore point': {
    ...EDIT,
    locked: ['You cannot restore a log snapshot to a certified log', 'LOG CERTIFIED', 'Close'],
  },
  'log of a file': {
    ...EDIT,
    locked: [
      'You cannot restore over a certified log. Uncertify the log and try again.',
      'LOG IS CERTIFIED',
      'Close',
    ],
  },
  signature: {
    ...EDIT,
    locked: ['This eLog is already signed.', 'SIGNATURE PROBLEM', 'Close'],
    failed: ['There was a problem saving your signature, please try again.', 'SIGNATURE PROBLEM', 'Close'],
  },
} satisfies Record<string, Record<Refusal, Message>>

/** Tells the driver why the log hasn't taken his change, if it hasn't. `hint` is a sentence of the caller's, behind the message. */
export async function tellUnstored(
  outcome: TodaysChange,
  wish: keyof typeof REFUSALS = 'new duty',
  hint = '',
): Promise<void> {
  if (outcome === 'no time') return askAboutClock()
  if (outcome === 'changed' || outcome === 'unchanged') return
  const [message, title, button] = REFUSALS[wish][outcome]
  await showMessage(`${message} ${hint}`.trim(), title, button)
}
