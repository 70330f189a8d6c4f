// One conversation's line to the doser. Once the conversation is over it hears nothing and writes nothing any more.
import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { type Accessory, closeAccessory, openAccessory, writeTo } from '../connection/accessory.ts'
import { saveToActionLog } from './actionLog.ts'
import { doser, quor } from './quor.ts'

/** The doser's longest menu is shorter. */
const LONGEST_TEXT = 10_000

export type Line = Accessory & {
  /** Another conversation has taken its place, or it has come to its end. */
  isOver: boolean
  isUp: boolean
}

/** What the phone's radio hasn't done by then it may never do. */
const LONGEST_CONNECTING = MINUTE
const LONGEST_WRITING = 10 * SECOND

export function newLine(): Line {
  const line: Line = {
    address: quor.address,
    isOver: false,
    isUp: false,
    listen: (client) => client.onBytes(processRawData),
    ended: () => {
      line.isUp = false
    },
  }
  return line
}

/** Waits. A conversation that is over by then never goes on. */
export async function pause(line: Line, ms: number): Promise<void> {
  await wait(ms)
  if (line.isOver) await new Promise(() => undefined)
}

const within = <Value>(ms: number, work: Promise<Value>) => Promise.race([work, wait(ms)])

export async function startConnection(line: Line): Promise<boolean> {
  const isOpen = (await within(LONGEST_CONNECTING, openAccessory(line))) === true
  line.isUp = isOpen
  void saveToActionLog(`${isOpen ? 'Device connect to:' : 'Device connection failed:'}${line.address}`)
  if (isOpen) clearIncomingQ()
  return isOpen
}

export async function endLine(line: Line): Promise<void> {
  line.isOver = true
  await closeAccessory(line)
}

export function clearIncomingQ(): void {
  doser.incomingQ = ''
}

export function processRawData(bytes: Uint8Array): void {
  const text = doser.incomingQ + Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
  // A line that is cut goes as a whole: of "45% Complete" the last word alone would say that the dose is complete.
  doser.incomingQ =
    text.length > LONGEST_TEXT ? text.slice(-LONGEST_TEXT).replace(/^[^\r\n]*[\r\n]/, '') : text
}

/** Writes the text as it stands, without a line end. */
export async function writeBytes(
  line: Line,
  text: string,
  goesOut: () => void = () => undefined,
): Promise<void> {
  await pause(line, SECOND / 2)
  goesOut()
  const written = await within(LONGEST_WRITING, writeTo(line, text))
  addToLog(written ? `TX:${text}` : 'Failed Write AT')
  void saveToActionLog(written ? `TX:${text}` : `Failed Write:${text}`)
}

/** As `writeBytes`, but the password stands in no log. */
export async function writePassword(line: Line, password: string): Promise<void> {
  await pause(line, SECOND / 2)
  await within(LONGEST_WRITING, writeTo(line, password))
}

/** Waits until the doser says one of these, for so many looks at most. Then all that it has said is thrown away. */
export async function waitFor<Prompt extends string>(
  line: Line,
  prompts: readonly Prompt[],
  period: number,
  looks: number,
  look: (said: string) => void = () => undefined,
): Promise<Prompt | undefined> {
  for (let n = 0; n < looks; n++) {
    await pause(line, period)
    look(doser.incomingQ)
    const found = prompts.find((prompt) => doser.incomingQ.includes(prompt))
    if (!found && !line.isUp) break
    if (!found) continue
    logBuffer()
    clearIncomingQ()
    return found
  }
  deviceLog(`The doser hasn't said ${prompts.join(' or ')}`)
  return undefined
}

/** Logs what the doser has said. It may repeat the password that was typed: that is left out. */
export function logBuffer(): void {
  const secrets = [configText('DOSER_PASSWORD'), configText('DOSER_ADMIN_PASSWORD')].filter(Boolean)
  addToLog(secrets.reduce((text, secret) => text.replaceAll(secret, '***'), doser.incomingQ))
}
