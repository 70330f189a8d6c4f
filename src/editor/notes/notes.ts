import { topPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { showPanel } from '../panels.ts'
import { type Note, openNote } from './note.ts'
import ReasonNotes from './ReasonNotes.vue'

/** The panel with the note of a duty row or a violation of the shown day. However it closes, the note is stored. */
export async function enterViolationReason(entry: LogItem | Violation): Promise<void> {
  if (!mustWait()) await showNote(openNote(entry))
}

const showNote = (note: Note): Promise<void> =>
  showPanel({ view: ReasonNotes, props: { note }, close: () => leaveReason(note) })

async function leaveReason(note: Note): Promise<void> {
  // Whoever goes to another day or page isn't held up by the answer.
  if ((await note.saveReason()) === 'too short') void askForMore(note)
}

async function askForMore(note: Note): Promise<void> {
  await showMessage('Notes must be at least 4 characters.', 'INVALID DATA', 'Ok')
  if (topPage() === 'elogedit' && eLogData.currentLogDate === note.day) await showNote(note)
}
