// Fetches the device's stored records one by one. A record is deleted on the device only if the phone has stored it, can't use it, or the
// device doesn't find it. In any other case, the next round asks for it again.
import { markRaw } from 'vue'
import { record } from '../../../core/record.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { deviceTalk } from '../../../records/engine/deviceTalk.ts'
import { engineHeard, speedBroadcasting } from '../../../records/engine/engineHeard.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { engineTuning } from '../../../records/engine/engineTuning.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { type DeviceLine, linkNews } from '../../deviceLine.ts'
import { getDebugData, isDeviceBusy } from '../debugTalk.ts'
import { type HistoryRecord, parseRecord } from './historyRecord.ts'
import { mayPullHistory } from './permission.ts'
import { type Held, numbersToAsk, numbersToPull, parseBuffer } from './range.ts'
import { storeRecord } from './store.ts'

const { after, every, cancel, isRunning } = ownTimers()

const PUMP = 'pump'
const DEBUG = 'debug request'

/** The state of one link. */
type Pull = {
  lastRequestTime: number
  /** The numbers of this round's records, and those that haven't been asked for yet. */
  range: number[]
  requestQue: number[]
  unanswered: number[]
  /** The device has confirmed the last deletion. Only over Bluetooth LE the next request must wait for that. */
  deleted: boolean
  /** The last record that looked damaged. */
  doubted: string
  /** The VIN in the last record of an engine's start or stop. */
  vin: string
  /** The number of the newest record in the last buffer report, and when that report came. */
  reported?: { newest: number; at: number }
  /** When records were made, by their numbers. Only those are known that appeared during this link. */
  madeAt: Map<number, number>
}

const newPull = () =>
  markRaw<Pull>({
    lastRequestTime: 0,
    range: [],
    requestQue: [],
    unanswered: [],
    deleted: true,
    doubted: '',
    vin: '',
    madeAt: new Map(),
  })

const current = record(() => ({ pull: newPull() }))

export function beginHistory(): void {
  cancel(PUMP)
  cancel(DEBUG)
  current.pull = newPull()
  Object.assign(engineLink, { okToPullHistory: false, realTimeStamp: 0, seqTimeStamp: 0 })
}

export function hearBuffer(text: string, line: DeviceLine): void {
  engineLink.buffer = text.slice(6)
  engineLink.okToPullHistory = mayPullHistory()

  const held = parseBuffer(text)
  if (held) noteNewRecord(held)
  const mayStart = engineLink.okToPullHistory && !firmware.updateBegunAt
  if (held && mayStart && isDue(current.pull.lastRequestTime, 20 * SECOND)) beginRound(held, line)
}

/**
 * Dates a record that has no time from satellites. That is possible only if it appears between two buffer reports. If 417 was the newest
 * one at 10:00, and 418 is at 10:01, then 418 counts as made at 10:00: so no record comes to lie in the future. A record that was there
 * before the link may be last night's.
 */
function noteNewRecord({ newest }: Held): void {
  const { reported, madeAt } = current.pull
  const isNew = reported && newest === reported.newest + 1 && !isDue(reported.at, 2 * MINUTE)
  if (isNew && !engineLink.realTimeStamp) madeAt.set(newest, reported.at)
  current.pull.reported = { newest, at: Date.now() }
}

function beginRound(held: Held, line: DeviceLine): void {
  const { pull } = current
  const range = numbersToPull(held, engineTuning.getHistoryCnt)
  const requestQue = numbersToAsk(range, held)
  Object.assign(pull, {
    lastRequestTime: Date.now(),
    range,
    requestQue,
    unanswered: [],
    deleted: true,
  })

  const isCaughtUp = held.oldest === held.newest || range.length === 0
  engineLink.bufferUpdated = isCaughtUp
  if (isCaughtUp || !speedBroadcasting()) engineLink.readyForContinuousDriveCheck = speedBroadcasting()

  const pause = engineTuning.pauseBetweenHistoryRequest
  let ticks = range.length
  every(PUMP, pause, () => {
    if (--ticks <= 0) cancel(PUMP)
    askNext(line)
  })
  if (deviceTalk.debugDataRequest && !isRunning(DEBUG))
    after(DEBUG, pause * range.length + 4 * SECOND, () => getDebugData(line))
}

/** Over USB the phone only listens: the device takes no commands there. */
function askNext(line: DeviceLine): void {
  const { pull } = current
  if (isDeviceBusy() || !pull.deleted || pull.requestQue.length === 0 || line.road === 'USB') return
  const [number, ...later] = pull.requestQue
  pull.requestQue = later
  pull.unanswered.push(number)
  pull.deleted = line.road !== 'Bluetooth LE'
  void send(line, `REQUEST,${number}`)
}

export function noteDeleted(): void {
  current.pull.deleted = true
}

export function hearHistoryRecord(text: string, line: DeviceLine): void {
  const { pull } = current
  const record = parseRecord(text)
  if (record === 'not found' || (record === 'unreadable' && text === pull.doubted)) forgetAsked(line)
  else if (record === 'unreadable') pull.doubted = text
  if (typeof record === 'string' || !pull.range.includes(record.number)) return

  pull.unanswered = pull.unanswered.filter((number) => number !== record.number)
  pull.requestQue = pull.requestQue.filter((number) => number !== record.number)
  // A record that looks damaged is asked for again. If it comes back the same, it isn't the link's fault: the device holds it like that.
  if (record.isWhole || text === pull.doubted) void take(record, line)
  else Object.assign(pull, { doubted: text, requestQue: [record.number, ...pull.requestQue], deleted: true })
}

/** The device has answered "not found", without a number. Only if a single request is open, it is clear which record it means. */
function forgetAsked(line: DeviceLine): void {
  const { unanswered } = current.pull
  if (unanswered.length === 1) acknowledge(unanswered.pop()!, line)
}

async function take(record: HistoryRecord, line: DeviceLine): Promise<void> {
  const { pull } = current
  if (record.kind !== 'Periodic') pull.vin = record.fields[0]
  const outcome = await storeRecord(record, { madeAt: pull.madeAt.get(record.number), vin: pull.vin })
  // `ahead`: the record seems to lie in the future. If the clocks don't agree, the phone's may be behind, and the record true.
  const stays = outcome === 'failed' || (outcome === 'ahead' && !doClocksAgree())
  if (!stays && pull === current.pull) acknowledge(record.number, line)
}

/** Whether the device's last live line has shown that its clock and the phone's agree. */
const doClocksAgree = () => engineLink.troubleAllIsWell && engineHeard() === 'talks'

function acknowledge(number: number, line: DeviceLine): void {
  const mustWait = line.road === 'Bluetooth LE' && isDeviceBusy()
  if (!mustWait && line.road !== 'USB') void send(line, `DELETE,${number}`)
}

async function send(line: DeviceLine, command: string): Promise<void> {
  const { pull } = current
  if ((await line.write(command)) || pull !== current.pull) return
  cancel(PUMP)
  // A link that is known to be down is being opened again, and that attempt must go on.
  if (line.road === 'Bluetooth LE' && engineHeard() !== 'none') linkNews.emit('broken')
}
