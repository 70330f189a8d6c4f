import { getAppVer } from '../config/facts/version.ts'
import { configNumber } from '../config/settings.ts'
import { getCompanyID, getPeopleID, getUserID, getUserKey } from '../config/signIn.ts'
import { isNothing } from '../config/store/settingKeys.ts'
import { build, tuning } from '../core/build.ts'
import { checkCompress, checkUncompress, readPlain } from '../core/bytes/compression.ts'
import { record } from '../core/record.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { SECOND } from '../core/text/units.ts'
import { getHomeTimeZone, instantOf, isDST } from '../core/time/clock.ts'
import { wholeNumber } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import { refused, type Tried } from '../platform/tried.ts'
import { textOf } from './fields.ts'
import { getNearDBAPI } from './hosts/addresses.ts'
import { type CommonField, formOf, type RequestForm } from './requestForms.ts'

/** What the server said. Unchecked: whoever reads a field tests its type. */
export type Reply = Record<string, unknown>

/**
 * `refused`: the server answered and didn't carry the command out; the detail is its `MSG`, a text for the driver.
 * `key rejected`: the user key no longer counts.
 */
export type RequestFailure = 'no answer' | 'unreadable' | 'refused' | 'key rejected'

/** No word of the server's came. */
export const isUnreached = (why: RequestFailure) => why === 'no answer' || why === 'unreadable'

/** Two commands share a number with another one: their callers name the form. */
export type RequestOptions = Partial<RequestForm> & {
  /** The server script at the request base, unless given. */
  url?: string
  /** `apiTimeout`, unless given; see `whileConnected`. */
  timeoutMs?: number
}

const post_headers = { 'Content-Type': 'application/json' }

/** The `LASTUPDATE` of whoever wants all that the server has. */
export const sinceEver = () => instantOf({ year: 1999, month: 1, day: 1 })

/** Without a network a request fails after a second. */
export const whileConnected = (ms: number) => (checkConnection() ? ms : SECOND)

/** What a server sends as the time-out of later requests. No request would ever end in less than a second. */
export function setApiTimeout(sent: unknown): void {
  const ms = wholeNumber(sent)
  if (ms !== undefined && ms >= SECOND) tuning.apiTimeout = ms
}

/** How often an answer has brought the day summaries. */
export const summariesHeard = record(() => ({ times: 0 }))
const heardWhenAsked = new WeakMap<Reply, number>()

/** Whether another answer has brought them since this was asked for: it may tell of the time before. */
export const isOvertaken = (reply: Reply): boolean =>
  (heardWhenAsked.get(reply) ?? summariesHeard.times) !== summariesHeard.times

/** Asks the carrier's server to carry out a command. Settles always, and never throws. */
export async function request(
  command: number,
  fields: Reply,
  options?: RequestOptions,
): Promise<Tried<Reply, RequestFailure>> {
  const driver = getPeopleID()
  const answer = await exchange(command, fields, options)
  if (!answer.ok) return answer
  // It says nothing about whoever has signed in since, nor about his key.
  if (getPeopleID() !== driver) return refused('no answer', 'Another driver has signed in')

  const { RESULT, KEYSTATUS, MSG } = answer.value
  if (RESULT === 'SUCCESS' && KEYSTATUS === 'PASS') return answer
  const isKeyRejected = RESULT === 'SUCCESS' && !isNothing(KEYSTATUS)
  return refused(isKeyRejected ? 'key rejected' : 'refused', textOf(MSG))
}

/** As `request`, for a caller that reads a refusal too: any readable answer is a success. */
export async function exchange(
  command: number,
  fields: Reply,
  options: RequestOptions = {},
): Promise<Tried<Reply, 'no answer' | 'unreadable'>> {
  const { common, compressed, url = getNearDBAPI(), timeoutMs } = { ...formOf(command), ...options }
  const { times } = summariesHeard
  const plain = { FUNC: command, ...(await commonFields(common)), ...fields }
  const body = compressed ? checkCompress(plain) : plain
  const limit = timeoutMs ?? whileConnected(tuning.apiTimeout)

  const answer = await phone.http.postJson(url, body, post_headers, limit)
  // The text that came with a failure may repeat what was sent, the user key with it.
  if (!answer.ok) return refused('no answer', answer.status ? String(answer.status) : answer.why)
  const read = compressed ? checkUncompress(answer.value) : readPlain(answer.value)
  if (read.ok) heardWhenAsked.set(read.value, times)
  return read
}

/** The current ones: a log-in or a log-out counts from the next request on. */
export async function commonFields(wanted: readonly CommonField[]): Promise<Reply> {
  const fields: Record<CommonField, unknown> = {
    USERNAME: getUserID(),
    USERKEY: getUserKey(),
    VERSION: getAppVer(),
    MOBILE_PLATFORM: '',
    PEOPLEID: getPeopleID(),
    COMPANYID: getCompanyID(),
    LiteVer: build.liteVer,
    DST: isDST(),
    DST_NOT_USED: configNumber('AZ_TIME_ZONE'),
    TIMEZONE: getHomeTimeZone(),
    CURRENT_TIME: Date.now(),
  }
  // Awaited last: who signs in meanwhile must not lend his key to what another driver sends.
  const { platform } = await phone.device.details()
  fields.MOBILE_PLATFORM = platform === 'browser' ? 'null' : platform
  return Object.fromEntries(wanted.map((name) => [name, fields[name]]))
}
