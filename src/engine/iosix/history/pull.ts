// Fetches the device's stored records one by one. A record is settled if the phone has stored it, can't use it, or the device doesn't find it.
// In any other case, the next round asks for it again. What is settled is deleted on the device once the carrier has it (`fetched.ts`).
import { markRaw } from 'vue'
import { record } from '../../../core/record.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { deviceTalk } from '../../../records/engine/deviceTalk.ts'
import { engineHeard } from '../../../records/engine/engineHeard.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { engineTuning } from '../../../records/engine/engineTuning.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { type DeviceLine, linkNews } from '../../deviceLine.ts'
import { getDebugData, isDeviceBusy } from '../debugTalk.ts'
import { fetchedOf, noteFetched, numbersToForget } from './fetched.ts'
import { type HistoryRecord, parseRecord } from './historyRecord.ts'
import { mayPullHistory } from './permission.ts'
import { type Held, numberAfter, numbersToAsk, numbersToPull, parseBuffer } from './range.ts'
import { storeRecord } from './store.ts'

const { after, every, cancel, isRunning } = ownTimers()

const PUMP = 'pump'
const DEBUG = 'debug request'

/** The state of one link. */
const newPull = () =>
  markRaw({
    lastRequestTime: 0,
    held: { oldest: -1, newest: -1 },
    /** The numbers of this round's records, and those that haven't been asked for yet. */
    range: [] as number[],
    requestQue: [] as number[],
    unanswered: [] as number[],
    settled: new Set<number>(),
    /** The last record has come. Only over Bluetooth LE the next request must wait for that. */
    isAnswered: true,
    /** The last record that looked damaged. */
    doubted: '',
    /** The VIN in the last record of an engine's start or stop. */
    vin: '',
    /** The number of the newest record in the last buffer report, and when that report came. */
    reported: undefined as { newest: number; at: number } | undefined,
    /** When records were made, by their numbers. Only those are known that appeared during this link. */
    madeAt: new Map<number, number>(),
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
  if (held && mayStart && isDue(current.pull.lastRequestTime, 20 * SECOND)) void beginRound(held, line)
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

async function beginRound(held: Held, line: DeviceLine): Promise<void> {
  const { pull } = current
  const fetched = fetchedOf(held)
  const oldest = fetched ? numberAfter(fetched.last) : held.oldest
  const range = numbersToPull({ ...held, oldest }, engineTuning.getHistoryCnt)
  Object.assign(pull, {
    lastRequestTime: Date.now(),
    held,
    range,
    requestQue: numbersToAsk(range, held),
    unanswered: [],
    settled: new Set(),
    isAnswered: true,
  })

  engineLink.bufferUpdated = oldest === held.newest

  const pause = engineTuning.pauseBetweenHistoryRequest
  let ticks = range.length
  every(PUMP, pause, () => {
    if (--ticks <= 0) cancel(PUMP)
    askNext(line)
  })
  if (deviceTalk.debugDataRequest && !isRunning(DEBUG))
    after(DEBUG, pause * range.length + 4 * SECOND, () => getDebugData(line))
  for (const number of await numbersToForget(held))
    if (isDeviceBusy() || !(await send(line, `DELETE,${number}`))) return
}

function askNext(line: DeviceLine): void {
  const { pull } = current
  if (isDeviceBusy() || !pull.isAnswered || pull.requestQue.length === 0) return
  const [number, ...later] = pull.requestQue
  pull.requestQue = later
  pull.unanswered.push(number)
  pull.isAnswered = line.road !== 'Bluetooth LE'
  void send(line, `REQUEST,${number}`)
}

export function hearHistoryRecord(text: string): void {
  const { pull } = current
  const record = parseRecord(text)
  if (record === 'unreadable' && text !== pull.doubted) {
    pull.doubted = text
    return
  }
  pull.isAnswered = true
  if (typeof record === 'string') settleAsked()
  if (typeof record === 'string' || !pull.range.includes(record.number)) return

  pull.unanswered = pull.unanswered.filter((number) => number !== record.number)
  pull.requestQue = pull.requestQue.filter((number) => number !== record.number)
  // A record that looks damaged is asked for again. If it comes back the same, it isn't the link's fault: the device holds it like that.
  if (record.isWhole || text === pull.doubted) void take(record)
  else Object.assign(pull, { doubted: text, requestQue: [record.number, ...pull.requestQue] })
}

/** The device has answered without a number that can be read. Only if a single request is open, it is clear which record it means. */
function settleAsked(): void {
  const { unanswered } = current.pull
  if (unanswered.length === 1) settle(unanswered.pop()!)
}

async function take(record: HistoryRecord): Promise<void> {
  const { pull } = current
  if (record.kind !== 'Periodic') pull.vin = record.fields[0]
  const outcome = await storeRecord(record, { madeAt: pull.madeAt.get(record.number), vin: pull.vin })
  // `ahead`: the record seems to lie in the future. If the clocks don't agree, the phone's may be behind, and the record true.
  // `troubleAllIsWell`: the device's last live line has shown that they agree.
  const stays = outcome === 'failed' || (outcome === 'ahead' && !engineLink.troubleAllIsWell)
  if (!stays && pull === current.pull) settle(record.number)
}

/** The next round begins behind the last record before which none is missing. */
function settle(number: number): void {
  const { held, range, settled } = current.pull
  settled.add(number)
  const missing = range.findIndex((other) => !settled.has(other))
  const last = missing < 0 ? range.at(-1) : range[missing - 1]
  if (last !== undefined) noteFetched(held, last)
}

/** False if it didn't go out. Over USB none does: there the phone only listens. */
async function send(line: DeviceLine, command: string): Promise<boolean> {
  const { pull } = current
  if (await line.write(command)) return true
  if (pull !== current.pull) return false
  cancel(PUMP)
  // A link that is known to be down is being opened again, and that attempt must go on.
  if (line.road === 'Bluetooth LE' && engineHeard() !== 'none') linkNews.emit('broken')
  return false
}
