import { buildSettings } from '../../core/buildSettings.ts'
import { CHECK_FOR_CALL, GET_PEOPLE_LIST, SET_CALL_STATUS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { listOf, numberOf, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import { getCallTokenAPI } from '../../server/hosts/addresses.ts'
import { type Reply, request } from '../../server/request.ts'

/** What the office is told of its call. */
export const ANSWERED = 1
export const NOT_ANSWERED = 2
export const IGNORED = 3
export const ENDED = 4

async function ask(command: number, fields: Reply = {}): Promise<Reply | undefined> {
  const reply = await request(command, fields)
  if (reply.ok) return reply.value
  deviceLog(`[js] Failed request ${command} about a video call, ${reply.why}`)
  return undefined
}

/** `asked`: number of the last request. `oldest`: answers to requests before this one are outdated. */
const polls = record(() => ({ asked: 0, oldest: 1 }))

/** Asks whether the office is calling. A field that the answer lacks keeps its last value. */
export async function checkServerForCall(): Promise<void> {
  const mine = ++polls.asked
  const reply = await ask(CHECK_FOR_CALL)
  // On a bad line, the answer to request 4 may come after the answer to request 5.
  if (!reply || mine < polls.oldest) return
  polls.oldest = mine
  for (const [name, take] of Object.entries(CALL_FIELDS)) if (reply[name] != null) take(reply[name])
}

const CALL_FIELDS: Record<string, (sent: unknown) => void> = {
  CallActive(sent) {
    videoCall.callActive = wholeOf(sent) === 1
  },
  CallTime(sent) {
    videoCall.incomingCallTime = numberOf(sent)
  },
  Channel(sent) {
    videoCall.incomingCallChannel = textOf(sent)
  },
  CallMessage(sent) {
    videoCall.incomingCallMessage = textOf(sent)
  },
}

export function sendCallStatus(CHANNEL: string, CALL_STATUS: number): void {
  // Answers on their way were written before this status, and would make the phone ring again.
  polls.oldest = polls.asked + 1
  void ask(SET_CALL_STATUS, { CHANNEL, CALL_STATUS })
}

/** Fetches the names of the carrier's people, which stand under their pictures in a call. */
export async function getDriversForCompany(): Promise<void> {
  const reply = await ask(GET_PEOPLE_LIST)
  if (!reply) return
  const people = listOf(reply.DRIVERS).map(objectOf)
  videoCall.companyDrivers = Object.fromEntries(people.map(({ ID, N }) => [wholeOf(ID), textOf(N)]))
}

const GRANTED = 1

/** The token with which the driver enters the conference server. */
export async function getConferenceToken(): Promise<string | undefined> {
  const { accountToken, sessionKey } = buildSettings.videoCalls
  const fields = { callType: '1', AccountToken: btoa(accountToken), SessionKey: sessionKey }
  const reply = await phone.http.postForm(getCallTokenAPI(), fields, MINUTE)
  const grant = objectOf(reply.ok ? listOf(fromJson(reply.value))[0] : undefined)
  return wholeOf(grant.StatusCode) === GRANTED ? textOf(grant.Token) : undefined
}
