import { getAppVer } from '../config/facts/version.ts'
import { configNumber } from '../config/settings.ts'
import { getCompanyID, getPeopleID, getUserID, getUserKey } from '../config/signIn.ts'
import { isNothing } from '../config/store/settingKeys.ts'
import { build, tuning } from '../core/build.ts'
import { packRequest, readPlain, unpackReply } from '../core/bytes/compression.ts'
import { record } from '../core/record.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { SECOND } from '../core/text/units.ts'
import { getHomeTimeZone, instantOf, isDST } from '../core/time/clock.ts'
import { wholeNumber } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import { refused, type Tried } from '../platform/tried.ts'
import { textOf } from './fields.ts'
import { getRequestAPI } from './hosts/addresses.ts'
import { type CommonField, formOf, type RequestForm } from './requestForms.ts'

/** The fields of a reply. They are unchecked: read them with `fields.ts` or `reader.ts`. */
export type Reply = Record<string, unknown>

/**
 * 'refused': the server has answered, but not done what was asked; the detail is its text for the driver. 'key rejected': the driver's key
 * no longer counts, as after he has signed in on another phone.
 */
export type RequestFailure = 'no answer' | 'unreadable' | 'refused' | 'key rejected'

/** The answer isn't the server's, or there is none. */
export const isUnreached = (why: RequestFailure) => why === 'no answer' || why === 'unreadable'

/** `common` and `compressed` follow from the command. Callers name them only for the two commands that share a number with another one. */
export type RequestOptions = Partial<RequestForm> & {
  /** `getRequestAPI()` by default. */
  url?: string
  /** `tuning.apiTimeout` by default, or a second without a network. */
  timeoutMs?: number
}

const post_headers = { 'Content-Type': 'application/json' }

/** As a request's `LASTUPDATE`, it makes the server send everything, and not only what is new. */
export const sinceEver = () => instantOf({ year: 1999, month: 1, day: 1 })

/** The time-out of a request: without a network, a second is enough. */
export const whileConnected = (ms: number) => (checkConnection() ? ms : SECOND)

/** Takes the time-out that the server wants for later requests. Less than a second is ignored: no request would succeed. */
export function setApiTimeout(sent: unknown): void {
  const ms = wholeNumber(sent)
  if (ms !== undefined && ms >= SECOND) tuning.apiTimeout = ms
}

/** Counts how often the carrier has told this phone something about its day summaries: it has sent some, or has heard a change of them. */
export const summariesHeard = record(() => ({ times: 0 }))
const heardWhenAsked = new WeakMap<Reply, number>()

/** Whether `summariesHeard` has counted on since this answer was asked for. Then its summaries may be older than the phone's. */
export const crossedAnother = (reply: Reply): boolean =>
  (heardWhenAsked.get(reply) ?? summariesHeard.times) !== summariesHeard.times

/** Asks the carrier's server to carry out a command. Always settles, and never throws. */
export async function request(
  command: number,
  fields: Reply,
  options?: RequestOptions,
): Promise<Tried<Reply, RequestFailure>> {
  const driver = getPeopleID()
  const answer = await exchange(command, fields, options)
  if (!answer.ok) return answer
  // If another driver has signed in meanwhile, neither the answer nor a rejected key is his.
  if (getPeopleID() !== driver) return refused('no answer', 'Another driver has signed in')

  const { RESULT, KEYSTATUS, MSG } = answer.value
  if (RESULT === 'SUCCESS' && KEYSTATUS === 'PASS') return answer
  const isKeyRejected = RESULT === 'SUCCESS' && !isNothing(KEYSTATUS)
  return refused(isKeyRejected ? 'key rejected' : 'refused', textOf(MSG))
}

/** Like `request`, but for callers that read refusals themselves: any readable answer is a success. */
export async function exchange(
  command: number,
  fields: Reply,
  options: RequestOptions = {},
): Promise<Tried<Reply, 'no answer' | 'unreadable'>> {
  const { common, compressed, url = getRequestAPI(), timeoutMs } = { ...formOf(command), ...options }
  const { times } = summariesHeard
  const plain = { FUNC: command, ...(await commonFields(common)), ...fields }
  const body = compressed ? packRequest(plain) : plain
  const limit = timeoutMs ?? whileConnected(tuning.apiTimeout)

  const answer = await phone.http.postJson(url, body, post_headers, limit)
  // The text of a failure isn't passed on: it may repeat the request, with the driver's key.
  if (!answer.ok) return refused('no answer', answer.status ? String(answer.status) : answer.why)
  const read = compressed ? unpackReply(answer.value) : readPlain(answer.value)
  if (read.ok) heardWhenAsked.set(read.value, times)
  return read
}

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
  // Awaited last, when the driver's fields are set. Otherwise another driver could sign in during the wait, and his key would go with them.
  const { platform } = await phone.device.details()
  // The server knows a browser by the word "null".
  fields.MOBILE_PLATFORM = platform === 'browser' ? 'null' : platform
  return Object.fromEntries(wanted.map((name) => [name, fields[name]]))
}
