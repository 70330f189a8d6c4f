import { topPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { showPanel } from '../panels.ts'
import { type Note, type NoteRefusal, openNote } from './note.ts'
import ReasonNotes from './ReasonNotes.vue'

/** The panel with the note of a duty row or a violation of the shown day. However it closes, the note is stored. */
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
  // Whoever goes to another day or page isn't held up by the answer.
  if (outcome !== 'done') void askAgain(note, outcome)
}

async function askAgain(note: Note, refusal: NoteRefusal): Promise<void> {
  await showMessage(REFUSALS[refusal], 'INVALID DATA', 'Ok')
  if (topPage() === 'elogedit' && eLogData.currentLogDate === note.day) await showNote(note)
}
