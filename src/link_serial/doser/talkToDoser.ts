// Holds the conversations with the doser, one at a time.
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { saveToActionLog, showDoserMessage } from './actionLog.ts'
import {
  converse,
  DOSE,
  isSetUp,
  LEAVE,
  type Mode,
  NEW_DOSE,
  type Outcome,
  REBOOT,
  STATUS,
} from './dialogue.ts'
import { clearIncomingQ, endLine, type Line, newLine, pause, startConnection, writeBytes } from './line.ts'
import { doser, quor } from './quor.ts'

/** In the unit that the driver has set. For less fuel, no dose is begun. */
export const LEAST_FUEL = 10
const ASK_TO_PAIR = '. Make sure you have paired with your additive tank and try again.'
const MODE_TEXTS: Partial<Record<Mode, string>> = {
  [STATUS]: ' getting the status',
  [DOSE]: ' dosing the tank',
  [NEW_DOSE]: ', failed to cancel the dosing',
}

/** The line of the conversation that runs. */
let present: Line | undefined

export async function talkToDoser(mode: Mode, fuelOz = 0): Promise<void> {
  deviceLog(`talkToDoser: mode = ${mode}, fuelOz = ${fuelOz}`)
  if ((mode === DOSE || mode === NEW_DOSE) && !(quor.fuelAmount >= LEAST_FUEL)) return
  void saveToActionLog(`Begin Doser conversation with ${JSON.stringify(quor)}`)
  if (!isDue(doser.lastDosing, 5 * SECOND)) return
  doser.lastDosing = Date.now()
  quor.levelMsg = ''
  if (mode === LEAVE) return leave()
  // A new conversation would break off the dose that runs, or begin a second one.
  if (doser.state === 'dosing' && mode !== REBOOT) return
  if (doser.state === 'talking' && !isSetUp(mode)) return
  doser.state = 'talking'
  const chosen = mode === DOSE && quor.doseStatus === 0 ? await askAboutInterrupted() : mode
  if (chosen === undefined) Object.assign(doser, { state: 'free', lastDosing: 0 })
  else void begin(chosen, fuelOz)
}

async function leave(): Promise<void> {
  if (present) await writeBytes(present, '/')
  if (doser.state === 'talking') doser.state = 'free'
}

/** Undefined if the driver gives no answer: then nothing is dosed. */
async function askAboutInterrupted(): Promise<Mode | undefined> {
  deviceLog('talkToDoser: The last dosing was interrupted')
  const question = 'The last dosing was interrupted. Would you like to complete it or start a new dose?'
  void saveToActionLog(question)
  const button = await confirmMessage(question, 'LAST DOSE', ['Complete Dose', 'New Dose'])
  if (button === 0) return undefined
  void saveToActionLog(button === 2 ? 'New Dose' : 'Complete Dose')
  return button === 2 ? NEW_DOSE : DOSE
}

/** Holds a conversation. If the doser doesn't answer, it is tried once more; a dose that has begun never is. */
async function begin(mode: Mode, fuelOz: number): Promise<void> {
  let line = takeLine()
  let outcome = await hold(line, mode, fuelOz)
  if (outcome === 'unanswered' && !isSetUp(mode)) {
    line = takeLine()
    outcome = await hold(line, mode, fuelOz)
  }
  if (outcome === 'over') return goOn(line, mode)
  void end()
  const trouble = outcome === 'not dosed' ? '! Dosing did not complete' : (MODE_TEXTS[mode] ?? '')
  await showDoserMessage(`There was a problem${trouble}${ASK_TO_PAIR}`, 'ERROR', 'Ok')
}

/** Begins a new line to the doser. The conversation before is over from here on, whatever it waited for. */
function takeLine(): Line {
  if (present) present.isOver = true
  doser.state = 'talking'
  clearIncomingQ()
  present = newLine()
  return present
}

async function hold(line: Line, mode: Mode, fuelOz: number): Promise<Outcome> {
  const isOpen = await startConnection(line)
  if (isOpen) return converse(line, mode, fuelOz)
  await pause(line, 5 * SECOND)
  return 'unanswered'
}

async function goOn(line: Line, mode: Mode): Promise<void> {
  clearIncomingQ()
  await pause(line, 5 * SECOND)
  if (mode !== STATUS && mode !== REBOOT) return begin(STATUS, 0)
  await end()
  if (mode === REBOOT) await talkToDoser(DOSE)
}

/** Ends the conversation, and with it the connection, so that the engine link comes back. */
async function end(): Promise<void> {
  doser.state = 'free'
  const line = present
  present = undefined
  if (line) await endLine(line)
}
