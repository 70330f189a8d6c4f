// Records that phones send. They are kept as they came. The reply repeats the key by which the phone knows the record.
import {
  SAVE_SUPPORT_TICKET,
  SEND_ASSET_LOG,
  SEND_CLOCKING_DAY,
  SEND_INSPECTION_LOG,
  SEND_JOBRATE_LOG,
  SEND_SENDQUEUE,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, listOf, numberOf } from '../call.ts'
import { keep, nextID, type Row } from '../holdings.ts'
import { summariesOf } from '../summaries.ts'

/** Fields that every request has, and that are no part of the record. */
const ENVELOPE =
  /^(FUNC|USERNAME|USERKEY|VERSION|MOBILE_PLATFORM|COMPANYID|LiteVer|DST|DST_NOT_USED|TIMEZONE|CURRENT_TIME)$/

export const contentOf = ({ fields }: Call): Row =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !ENVELOPE.test(name)))

/** A request brings one record. The reply repeats the fields of its key, and the `echoed` ones. */
const record =
  (kind: string, key: string[], echoed: string[] = []): Handler =>
  (call) => {
    keep(call.carrier, kind, contentOf(call), ['PEOPLEID', ...key])
    return Object.fromEntries([...key, ...echoed].map((field) => [field, call.fields[field]]))
  }

function clockedDays({ fields, carrier, driver }: Call): Row {
  const held = carrier.received.clockedDays ?? []
  const CLOCKLIST = listOf(fields.CLOCKLIST).map((row) => {
    const known = held.find(({ PEOPLEID, CLOCKIN }) => PEOPLEID === driver.id && CLOCKIN === row.CLOCKIN)
    return { ...row, PEOPLEID: driver.id, CLOCKID: numberOf(known?.CLOCKID) || nextID(carrier) }
  })
  for (const row of CLOCKLIST) keep(carrier, 'clockedDays', row, ['PEOPLEID', 'CLOCKIN'])
  return { CLOCKLIST }
}

const billedTime = record('billedTimes', ['STARTTIMER'], ['STOPTIMER'])

/** On a slow line the request that a timer has begun may come after the one that it has ended: the end stays. */
const billedTimeUntilEnd: Handler = (call) => {
  const { STARTTIMER, STOPTIMER, PEOPLEID } = call.fields
  const hasEnded = call.carrier.received.billedTimes?.some(
    (held) => held.STARTTIMER === STARTTIMER && held.PEOPLEID === PEOPLEID && held.STOPTIMER,
  )
  return hasEnded && !STOPTIMER ? { STARTTIMER, STOPTIMER } : billedTime(call)
}

const inspection: Handler = (call) => ({
  ...(record('vehicleRecords', ['LOGTIME', 'TYPE'])(call) as Row),
  ELDSUMMARY: summariesOf(call),
})

export const RECORD_COMMANDS: Record<number, Handler> = {
  [SEND_CLOCKING_DAY]: clockedDays,
  [SEND_ASSET_LOG]: inspection,
  [SEND_INSPECTION_LOG]: inspection,
  [SEND_JOBRATE_LOG]: billedTimeUntilEnd,
  [SEND_SENDQUEUE]: record('sentLogs', ['TIMESENT']),
  [SAVE_SUPPORT_TICKET]: (call) => {
    keep(call.carrier, 'tickets', contentOf(call), ['PEOPLEID', 'TIMESTAMP'])
    return { RECORDTIME: call.fields.TIMESTAMP }
  },
}
