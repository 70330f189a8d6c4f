import { topPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { showPanel } from '../panels.ts'
import { type Note, type NoteRefusal, openNote } from './note.ts'
import ReasonNotes from './ReasonNotes.vue'

/** Opens the note of a duty or a violation. The note is stored whichever way the panel closes. */
export async function enterViolationReason(entry: LogItem | Violation): Promise<void> {
  if (!mustWait()) await showNote(openNote(entry))
}

const showNote = (note: Note): Promise<void> =>
  showPanel({ view: ReasonNotes, props: { note }, close: () => leaveReason(note) })

const REFUSALS = {
  'too short': 'Notes must be at least 4 characters.',
  'other letters': 'Please write in letters from A to Z. Others cannot be saved.',
} satisfies Record<NoteRefusal, string>

async function leaveReason(note: Note): Promise<void> {
  const outcome = await note.saveReason()
  // Not awaited: the driver may be on his way to another day or page.
  if (outcome !== 'done') void askAgain(note, outcome)
}

async function askAgain(note: Note, refusal: NoteRefusal): Promise<void> {
  await showMessage(REFUSALS[refusal], 'INVALID DATA', 'Ok')
  if (topPage() === 'elogedit' && eLogData.currentLogDate === note.day) await showNote(note)
}
