// Starts conversations with the doser, one at a time, and watches over the one that runs.
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isDue } from '../../engine/signsOfLife.ts'
import { saveToActionLog, showQuorMessage } from './actionLog.ts'
import { converse, DOSE, LEAVE, type Mode, NEW_DOSE, REBOOT, SETUP, STATUS } from './dialogue.ts'
import { clearIncomingQ, endLine, type Line, newLine, startConnection, writeBytes } from './line.ts'
import { doser, quor } from './quor.ts'
import { isDoseComplete } from './replies.ts'

const { after, every, cancel } = ownTimers()

/** A dose of less isn't begun. */
export const LEAST_FUEL = 10
const ASK_TO_PAIR = '. Make sure you have paired with your additive tank and try again.'
const MODE_TEXTS: Partial<Record<Mode, string>> = {
  [STATUS]: ' getting the status',
  [DOSE]: ' dosing the tank',
  [NEW_DOSE]: ', failed to cancel the dosing',
}

/** Of the conversation that runs. */
let present: Line | undefined

export async function talkToDoser(mode: Mode, fuelOz = 0): Promise<void> {
  deviceLog(`talkToDoser: mode = ${mode}, fuelOz = ${fuelOz}`)
  if ((mode === DOSE || mode === NEW_DOSE) && !(quor.fuelAmount >= LEAST_FUEL)) return
  void saveToActionLog(`Begin Doser conversation with ${JSON.stringify(quor)}`)
  if (!isDue(doser.lastDosing, 5 * SECOND)) return
  doser.lastDosing = Date.now()
  quor.levelMsg = ''
  if (mode === LEAVE) return leave()
  // It would break off the dose that runs, or begin another.
  if (doser.isDosing && mode !== REBOOT) return
  if (mode === REBOOT || mode === SETUP) return begin(mode, fuelOz)
  deviceLog(`talkToDoser: doserBusy = ${doser.doserBusy}`)
  if (doser.doserBusy) return
  doser.doserBusy = true
  const chosen = mode === DOSE && quor.doseStatus === 0 ? await askAboutInterrupted() : mode
  if (chosen === undefined) Object.assign(doser, { doserBusy: false, lastDosing: 0 })
  else begin(chosen, fuelOz)
}

async function leave(): Promise<void> {
  if (present) await writeBytes(present, '/')
  doser.doserBusy = false
}

/** Undefined when he answers nothing: then nothing is dosed. */
async function askAboutInterrupted(): Promise<Mode | undefined> {
  deviceLog('talkToDoser: The last dosing was interrupted')
  const question = 'The last dosing was interrupted. Would you like to complete it or start a new dose?'
  void saveToActionLog(question)
  const button = await confirmMessage(question, 'LAST DOSE', ['Complete Dose', 'New Dose'])
  if (button === 0) return undefined
  void saveToActionLog(button === 2 ? 'New Dose' : 'Complete Dose')
  return button === 2 ? NEW_DOSE : DOSE
}

function begin(mode: Mode, fuelOz: number): void {
  doser.doserBusy = true
  void doserTree(mode, fuelOz, () => {
    // What it has been told to dose it isn't told again.
    if ((doser.doserRunning && doser.blConnected) || doser.isDosing) return
    void doserTree(mode, fuelOz, () => {
      if (!doser.doserRunning) void tellUnanswered(mode)
    })
  })
}

/**
 * The conversation before is over from here on, whatever it waited for. `lookAfter` runs 5 s after the phone has connected,
 * or failed to: that alone may take longer, the more so while it still tries to reach the engine device of a truck at rest.
 */
async function doserTree(mode: Mode, fuelOz: number, lookAfter: () => void): Promise<void> {
  if (present) present.isOver = true
  stopSupervising()
  const line = newLine()
  present = line
  Object.assign(doser, { doserRunning: false, isDosing: false })
  clearIncomingQ()
  after('first answer', MINUTE, () => void tellUnanswered(mode))
  const isOpen = await startConnection(line)
  if (line.isOver) return
  cancel('first answer')
  const isTriedOnce = mode === REBOOT || mode === SETUP
  if (!isTriedOnce) after('first answer', 5 * SECOND, lookAfter)
  else if (!isOpen) await tellUnanswered(mode)
  if (!isOpen) return
  after('begin to supervise', 5 * SECOND, () => supervise(mode))
  const outcome = await converse(line, mode, fuelOz)
  if (line.isOver) return
  if (outcome === 'not dosed') return tellBrokenOff()
  if (outcome === 'unanswered') {
    // Before its first word it is tried once more.
    if (doser.doserRunning || isTriedOnce) await tellUnanswered(mode)
    return
  }
  // What was done stays done, also when the link breaks now.
  stopSupervising()
  await goOn(line, mode)
}

function stopSupervising(): void {
  for (const name of ['supervise', 'begin to supervise', 'give up']) cancel(name)
}

function supervise(mode: Mode): void {
  every('supervise', SECOND, () => {
    // A tank may hang up as soon as it is done: that is noted yet.
    if (doser.blConnected || (doser.isDosing && isDoseComplete(doser.incomingQ))) return
    if (mode !== STATUS && (doser.doserBusy || doser.isDosing)) void tellBrokenOff()
    else void end()
  })
  after('give up', 120 * SECOND, () => {
    doser.doserBusy = false
    // A big dose takes longer.
    if (!doser.isDosing) void end()
  })
}

async function goOn(line: Line, mode: Mode): Promise<void> {
  clearIncomingQ()
  // A tap that was meant for the dose before begins no other.
  if (mode !== STATUS) doser.doserBusy = true
  await wait(5 * SECOND)
  if (line.isOver) return
  if (mode !== STATUS && mode !== REBOOT) return begin(STATUS, 0)
  await end()
  if (mode === REBOOT) await talkToDoser(DOSE)
}

/** The phone's serial client is free for the engine device. */
async function end(): Promise<void> {
  cancel('first answer')
  stopSupervising()
  Object.assign(doser, { doserBusy: false, isDosing: false, blConnected: false })
  const line = present
  present = undefined
  if (line) await endLine(line)
}

async function tellUnanswered(mode: Mode): Promise<void> {
  void end()
  await showQuorMessage(`There was a problem${MODE_TEXTS[mode] ?? ''}${ASK_TO_PAIR}`, 'ERROR', 'Ok')
}

async function tellBrokenOff(): Promise<void> {
  deviceLog('The doser has not completed its dose')
  void end()
  await showQuorMessage(`There was a problem! Dosing did not complete${ASK_TO_PAIR}`, 'ERROR', 'Ok')
}
