// The dialogue with an ELM327 or STN adapter: who it is, whether the truck answers, over which bus, and then the truck's values.
import { FRAMED_DEVICE, getCurrentEngineConnection, OBD_ADAPTER } from '../../config/facts/engineDevice.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { headOfQueue, queueCommand, removeHead } from '../connection/commandQueue.ts'
import { start, stop } from '../connection/connect.ts'
import {
  noteProcessedResponse,
  type SerialFamily,
  serial,
  silenceNoticed,
} from '../connection/serialState.ts'
import { addFrame, addJ1939Frame, isWhole, NOTHING } from './frames.ts'
import { clearObdTimers, isStreaming, streamFromTruck } from './polling.ts'
import { readReply } from './reply.ts'
import { takeReading } from './values.ts'

const { after, cancel, isRunning } = ownTimers()

const START_UP: [command: string, timeout: number][] = [
  ['AT Z', 2000],
  ['STDIX', 400],
  ['ATE1', 300],
  ['ATL0', 300],
  ['ATS0', 300],
  ['ATE0', 300],
  ['STI', 500],
  ['STMFR', 500],
  ['ATRV', 300],
  ['ATH1', 300],
  ['ATSP0', 500],
  ['STDI', 300],
  ['STSN', 500],
]

const MOST_ATTEMPTS = 3

const firstWords = () => ({
  step: 'serial number' as 'serial number' | 'truck' | 'protocol' | 'values',
  attempts: 0,
  isJ1939: false,
  /** A reply that still comes, and the command that it answers. */
  reply: NOTHING,
  answers: undefined as unknown,
  question: undefined as RaisedPrompt | undefined,
})

const talk = record(firstWords)

/** An ELM327 or STN adapter in the truck's OBD-II socket, as the link knows it. */
export const obdAdapter: SerialFamily = {
  begin() {
    Object.assign(talk, firstWords())
    for (const [command, timeout] of START_UP) queueCommand(command, timeout)
  },
  end() {
    clearObdTimers()
    cancel('searching')
    talk.question?.withdraw()
  },
  hearLine,
}

/** Lines that mean the same whatever was asked, known by their beginning. */
const NOTICES: [begin: string, hear: () => void][] = [
  ['NO DATA', hearNothing],
  ['CAN ERROR', restartLater],
  ['SEARCHING', waitForConnect],
  ['UNABLE TO CONNECT', tryTruckAgain],
]

/** The adapter's own commands, and how the answer to each is read. */
const ANSWERS: Partial<Record<string, (line: string) => void>> = {
  STPRS: takeProtocol,
  STP42: (line) => (line.startsWith('OK') ? beginValues() : silenceNoticed.emit()),
  STSN: takeSerialNumber,
  STI: (line) => addToLog(`Adapter firmware ${line}`),
  STDI: (line) => addToLog(`Adapter ${line}`),
  STMFR: (line) => addToLog(`Adapter made by ${line}`),
}

function hearLine(received: string): void {
  const line = received.trim().replace(/^>/, '').trim()
  if (!line) return
  addToLog(`RX: ${received}`)
  const notice = NOTICES.find(([begin]) => line.startsWith(begin))
  if (notice) {
    forgetReply()
    notice[1]()
    return
  }
  const head = headOfQueue()
  const answer = typeof head?.cmd === 'string' && head.timeSent !== undefined ? ANSWERS[head.cmd] : undefined
  if (answer) {
    noteProcessedResponse()
    removeHead()
    answer(line)
  } else collect(line)
}

function forgetReply(): void {
  talk.reply = NOTHING
}

function hearNothing(): void {
  noteProcessedResponse()
  const head = headOfQueue()
  if (head?.timeSent === undefined) return
  // The adapter knows the truck's bus and doesn't search for it, so nothing else would ask the truck again.
  if (head.cmd === '0100' && !isRunning('searching')) tryTruckAgain()
  if (headOfQueue() === head) removeHead()
}

function restartLater(): void {
  stop()
  after('restart', 10 * SECOND, () => void start())
}

function collect(line: string): void {
  const asked = headOfQueue()?.cmd
  // The rest of a late reply must not be taken for the beginning of this one.
  if (talk.answers !== asked) forgetReply()
  talk.answers = asked
  talk.reply = talk.isJ1939
    ? addJ1939Frame(talk.reply, line, asked)
    : addFrame(talk.reply, line, obdData.protocol)
  // Before the bus is known, nobody knows how long the header is.
  if (talk.step === 'truck' && asked === '0100' && line.replaceAll(' ', '').includes('4100'))
    decode('4100', '')
  else if (isWhole(talk.reply)) decode(talk.reply.text, talk.reply.header)
}

function decode(text: string, header: string): void {
  forgetReply()
  noteProcessedResponse()
  const { request, reply } = readReply(text, header)
  if (request && headOfQueue()?.cmd === request) removeHead()
  takeReading(reply)
  if (request === '0100' && talk.step === 'truck' && !isRunning('searching')) askProtocol()
}

function takeSerialNumber(line: string): void {
  obdData.lastOBDLinkSN = line.length > 10 ? line : ''
  talk.step = 'truck'
  askTruck()
}

function askTruck(): void {
  talk.attempts++
  queueCommand('0100', 5 * SECOND)
}

/** The adapter tries one bus after the other. */
function waitForConnect(): void {
  talk.isJ1939 = false
  if (!isRunning('searching')) after('searching', 10 * SECOND, askProtocol)
}

function tryTruckAgain(): void {
  if (talk.step !== 'truck') return
  cancel('searching')
  noteProcessedResponse()
  // The old question goes out first: the queue takes no second one that is the same.
  if (headOfQueue()?.cmd === '0100') removeHead()
  if (talk.attempts < MOST_ATTEMPTS) askTruck()
  else if (getCurrentEngineConnection() === FRAMED_DEVICE) void decideJ1939()
  else askProtocol()
}

/** Whether the truck has a J1939 bus. The driver is asked, unless this very adapter has found the truck's bus before. */
async function decideJ1939(): Promise<void> {
  const { protocol, lastOBDLinkSN } = obdData
  const isKnown =
    protocol && protocol === configText('OBD_PROTOCOL') && lastOBDLinkSN === configText('MODEM_SN')
  if (isKnown) talk.isJ1939 = true
  else {
    talk.question = raisePrompt({
      title: 'TRUCK TYPE',
      msg: 'Is the truck you are connected to a Tractor (j1939)?',
      msg2: 'Yes for a heavy truck, No for a van or a pickup.',
      buttons: ['Yes', 'No'],
    })
    const { button } = await talk.question.answer
    if (button === 0) return
    talk.isJ1939 = button === 1
  }
  askProtocol()
}

function askProtocol(): void {
  if (talk.step !== 'truck') return
  talk.step = 'protocol'
  if (talk.isJ1939) queueCommand('STP42', 500)
  else queueCommand('STPRS', 7 * SECOND)
}

function takeProtocol(line: string): void {
  obdData.protocol = ['CAN 11', 'CAN 29'].find((bus) => line.includes(bus)) ?? ''
  if (line.startsWith('AUTO, ')) beginValues()
  // The adapter doesn't know this command, or has found no truck.
  else silenceNoticed.emit()
}

function beginValues(): void {
  talk.step = 'values'
  if (talk.isJ1939) {
    obdData.protocol = 'j1939'
    queueCommand('00FE6C', 100)
    after('first request', SECOND, () => queueCommand('0100', 100))
  } else queueCommand('0902', 3 * SECOND)
  const { protocol, lastOBDLinkSN } = obdData
  void storeSettings({ OBD_PROTOCOL: protocol, MODEM_SN: lastOBDLinkSN })
  deviceLog(`The truck answers over ${protocol || 'an older bus'}`)
  streamFromTruck(() => talk.isJ1939)
}

/** For the developers' page. Without an adapter there is nobody to ask. */
export function togglePolling(): void {
  if (isStreaming()) clearObdTimers()
  else if (serial.openFor === OBD_ADAPTER) streamFromTruck(() => talk.isJ1939)
}
