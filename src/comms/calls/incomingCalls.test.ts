/*
 * Plays video calls between a simulated office and Dale's phone, from the first ring to the status
 * that the office gets back. The phone learns of a call by asking the server now and then, so the
 * tests let 20 s pass after calling before they act. The state of a call is shared and outlives a
 * test, so any chat left over is ended before the next office is set up.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Driver } from '../../../sim/carrier/company.ts'
import { callUp } from '../../../sim/carrier/dispatch.ts'
import { unpack } from '../../../sim/carrier/envelope.ts'
import { office } from '../../../sim/office.ts'
import { storeSettings } from '../../config/settings.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { CHECK_FOR_CALL } from '../../core/commands.ts'
import { modalButton, modalShowMessage, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { pending } from '../../platform/pending.ts'
import { usePhone } from '../../platform/phone.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { followCalls } from './incomingCalls.ts'
import { endChat, hangUp } from './ostra.ts'

const [ANSWER, IGNORE] = [1, 2]

let at: Awaited<ReturnType<typeof office>>
let dale: Driver

beforeEach(async () => {
  endChat()
  at = await office()
  dale = at.carrier.driver('Dale')
  setLoginStatus(true)
  await storeSettings({ JITSI_SERVER: 'meet.springriver.example' })
  followCalls()
})

const call = () => callUp(at.carrier.holdings, [dale], Date.now())
const channel = () => at.carrier.holdings.calls[dale.id]?.Channel
/**
 * The codes are 1 for answered, 2 for not answered, 3 for ignored and 4 for ended.
 */
const reports = () => (at.carrier.holdings.received.callStatus ?? []).map((row) => row.CALL_STATUS)
const rings = () => at.phone.screen.noticed.filter((what) => what.startsWith('beeps')).length
const title = () => prompt.shown?.modalTitle

test('the office calls, the driver answers and they see each other until she hangs up', async () => {
  const { time, phone, carrier } = at
  call()
  await time.passes(20 * SECOND)
  expect([title(), prompt.shown?.modalMsg]).toEqual([
    'Incoming Video Call',
    'Marcy Dole would like to see you',
  ])
  const room = channel()
  modalButton(ANSWER)
  await time.passes(10 * SECOND)
  expect(phone.conference.call?.invitation).toMatchObject({ room, name: String(dale.id) })
  expect([videoCall.isInChat, videoCall.companyDrivers[50100]]).toEqual([true, 'Marcy Dole'])

  carrier.hangsUp()
  await time.passes(20 * SECOND)
  expect([videoCall.isInChat, phone.conference.call, phone.conference.live]).toEqual([false, undefined, []])
  // The office hung up itself, so no 4 follows the 1.
  expect(reports()).toEqual([1])
})

// `heard` counts the beeps of the whole call, those of the first 20 s included. `told` is empty
// when the office gives up, as it needs no report of its own decision.
test.each([
  { when: 'he ignores it', does: () => modalButton(IGNORE), heard: 1, told: [3] },
  { when: 'nobody answers for 27 s', does: () => undefined, heard: 10, told: [2] },
  { when: 'the office gives up', does: () => at.carrier.hangsUp(), heard: 5, told: [] },
])('the phone is quiet again when $when', async ({ does, heard, told }) => {
  call()
  await at.time.passes(20 * SECOND)
  does()
  await at.time.passes(MINUTE)
  expect([title(), reports(), rings()]).toEqual([undefined, told, heard])
})

test('the driver hangs up: the office hears it of that call, though the next one waits already', async () => {
  const { time, carrier } = at
  call()
  await time.passes(20 * SECOND)
  modalButton(ANSWER)
  await time.passes(10 * SECOND)
  const first = channel()
  hangUp()
  // This replaces the shared channel before the report has reached the office. The report must
  // still carry the channel of the call that was ended.
  videoCall.incomingCallChannel = 'the next one'
  await time.passes(2 * SECOND)
  expect(carrier.holdings.received.callStatus.at(-1)).toMatchObject({ CHANNEL: first, CALL_STATUS: 4 })
})

test('what the office said before the driver decided does not ring again', async () => {
  const { time, phone } = at
  call()
  await time.passes(20 * SECOND)
  const { server } = phone.http
  const line = pending<void>()
  phone.http.server = async (url, body) => {
    // The answer is made before the wait, so it still tells of a ringing call when it is let
    // through.
    const answer = await server(url, body)
    if (unpack(body).fields.FUNC === CHECK_FOR_CALL) await line.promise
    return answer
  }
  await time.passes(11 * SECOND)
  modalButton(ANSWER)
  await time.passes(SECOND)
  // The driver has answered by now. Sending that status made all earlier requests outdated, so
  // this late answer is dropped and the prompt stays away.
  line.settle()
  await time.passes(10 * SECOND)
  expect([title(), videoCall.isInChat]).toEqual([undefined, true])
})

test('another question that is open when the office gives up stays open', async () => {
  call()
  await at.time.passes(20 * SECOND)
  // This takes the place of the call's prompt on the screen. When the call ends, only its own
  // prompt may be closed, not whichever is shown.
  const question = modalShowMessage({ title: 'LOGOUT', buttons: ['Yes', 'No'] })
  at.carrier.hangsUp()
  await at.time.passes(20 * SECOND)
  expect(title()).toBe('LOGOUT')
  modalButton(2)
  expect(await question).toMatchObject({ button: 2 })
})

test('what support announces rings only while the office holds the call open', async () => {
  // Only the time of a call is set here, and not `callActive`, so the phone has to stay silent.
  videoCall.incomingCallTime = Date.now()
  await at.time.passes(MINUTE)
  expect(rings()).toBe(0)
})

test('a phone without the conference client says so', async () => {
  usePhone({ ...at.phone, conference: undefined })
  call()
  await at.time.passes(20 * SECOND)
  modalButton(ANSWER)
  await at.time.passes(SECOND)
  expect(at.phone.dialogs.open).toMatchObject([{ message: 'Video calls are not available on this phone.' }])
})
