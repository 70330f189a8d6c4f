/*
 * Runs the driver's side of a call against a simulated phone whose server, conference and camera
 * can be made to fail or to wait, on a clock that moves only when a test moves it. The tests start
 * a call, feed in news as the conference would, and then compare three things: the status and
 * callers in `ostra`, the `isInChat` flag, and the tracks still live on the phone. The last shows
 * whether microphone and camera were really released. Tests share module state, so each one has to
 * begin without a call.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { resetRecords } from '../../core/record.ts'
import { MINUTE, MPS_TO_MPH, SECOND } from '../../core/text/units.ts'
import { pending } from '../../platform/pending.ts'
import { usePhone } from '../../platform/phone.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import {
  beginConferenceCall,
  callersInSight,
  endChat,
  hangUp,
  isOnlyHeard,
  ostra,
  reconnect,
  switchCamera,
  toggleMuteMe,
} from './ostra.ts'

const GRANT = JSON.stringify([{ StatusCode: 1, Token: 'let-him-in' }])
/**
 * The name has to be a number in text form, because the call module turns it into the `personID`.
 * The `id` only tells one participant's connection from another.
 */
const MARCY = { id: 'a1', name: '50100' }
const VIC = { id: 'b2', name: '50101' }
/**
 * Orders such as `ostraMute41` carry this `personID`. A number other than 41 is meant for somebody
 * else.
 */
const OPTIONS = { server: 'meet.example', channel: 'room 9', personID: 41, hungUp: () => undefined }

let phone: ReturnType<typeof simulatedPhone>
let time: ReturnType<typeof steppedTime>

// `endChat` is needed besides the reset of the records, because the running call is a plain
// variable of the module. If it still had a room, the next beginning would wait three seconds on a
// clock that nobody moves.
beforeEach(() => {
  endChat()
  resetRecords()
  time = steppedTime('2026-06-10T09:00')
  phone = simulatedPhone()
  phone.http.server = () => GRANT
  usePhone(phone)
})

/**
 * Looked up at each use, since every connection gets handlers of its own.
 */
const news = () => phone.conference.call!.news
/**
 * A microphone has no camera side and appears as `audio`. A camera appears as the side it faces,
 * so a normal call gives `['audio', 'user']`.
 */
const cameras = () => phone.conference.live.map(({ kind, camera }) => camera ?? kind)
const isMute = () => phone.conference.live.find(({ kind }) => kind === 'audio')?.isMuted

/**
 * `beginConferenceCall` returns as soon as it has the token, while connecting and opening the
 * tracks go on. The caller may enter only after these have settled, because a track that arrives
 * before the room is set is dropped.
 */
async function inCall() {
  await beginConferenceCall(OPTIONS)
  await time.settled()
  phone.conference.enters(MARCY)
}

test.each([
  { driver: 'who drives alone', mph: 65, isHeard: true },
  { driver: 'at a halt', mph: 0, isHeard: false },
  { driver: 'in a team', mph: 65, team: { CoDriverName: 'Renee Ortiz' }, isHeard: false },
])('a driver $driver only hears the office: $isHeard', ({ mph, team, isHeard }) => {
  Object.assign(routeData, team)
  setLastPosition({ at: Date.now(), speed: mph / MPS_TO_MPH, speedAt: Date.now() })
  expect(isOnlyHeard()).toBe(isHeard)
})

// No answer, an empty list, a text that isn't JSON, and a status without a token all end before
// the conference is asked to connect, so there is no call on the phone.
test.each([
  { reply: undefined },
  { reply: '[]' },
  { reply: 'Free Wi-Fi' },
  { reply: JSON.stringify([{ StatusCode: 3 }]) },
])('whom the server answers $reply is not let in', async ({ reply }) => {
  phone.http.server = () => reply
  expect(await beginConferenceCall(OPTIONS)).toBe('refused')
  expect([ostra.callStatus, phone.conference.call]).toEqual(['Failed to Connect', undefined])
})

// The result is `begun` because that covers only the token; the failed connection shows in `ostra`
// alone. The call stays on the screen with its options kept, and that is what `reconnect` uses.
test('a connection that fails tells the driver, who can try again', async () => {
  phone.conference.trouble = { refuses: true }
  expect(await beginConferenceCall(OPTIONS)).toBe('begun')
  await time.settled()
  expect([videoCall.isInChat, ostra.callStatus]).toEqual([true, 'Failed to Connect'])

  phone.conference.trouble = {}
  await reconnect()
  await time.settled()
  phone.conference.enters(MARCY)
  expect(ostra.callStatus).toBe('Connected')
})

test('when the connection is lost, camera and microphone go off and he can reconnect', async () => {
  await inCall()
  news().lost()
  expect([ostra.callStatus, callersInSight(), cameras()]).toEqual(['Disconnected', [], []])
  void reconnect()
  await time.passes(5 * SECOND)
  expect(cameras()).toEqual(['audio', 'user'])
})

// `Connected` depends on a picture from the office, not on his own, so a missing camera doesn't
// hold the call back.
test('without a camera he hears and sees the office, and can end the call', async () => {
  phone.conference.trouble = { noCamera: true }
  await inCall()
  expect([ostra.callStatus, videoCall.isInChat, ostra.picture]).toEqual(['Connected', true, undefined])
  hangUp()
  expect([videoCall.isInChat, phone.conference.call]).toEqual([false, undefined])
})

// Each case stops at a different `await` of the beginning. What arrives after the end must be
// given back: a token is ignored, a fresh connection is left, and opened tracks are released.
test.each([
  { waits: 'the token', slow: () => pendingToken() },
  { waits: 'the connection', slow: () => (phone.conference.trouble.connects = waiting.promise) },
  { waits: 'the camera', slow: () => (phone.conference.trouble.opensCamera = waiting.promise) },
])('a call that ends while it waits for $waits leaves nothing on', async ({ slow }) => {
  waiting = pending()
  slow()
  void beginConferenceCall(OPTIONS)
  // Brings the call up to the step that waits, so that `hangUp` meets it there and not earlier.
  await time.settled()
  hangUp()
  waiting.settle()
  await time.passes(MINUTE)
  expect([cameras(), phone.conference.call, videoCall.isInChat]).toEqual([[], undefined, false])
})

/**
 * Stands below its use without harm: the `slow` functions read it only while a test runs, after
 * that test has put a new promise in.
 */
let waiting = pending<void>()
const pendingToken = () => {
  phone.http.server = () => waiting.promise.then(() => GRANT)
}

test('the camera changes sides, unless the call ends before the other one is there', async () => {
  await inCall()
  await switchCamera()
  expect(cameras()).toEqual(['audio', 'environment'])

  // The switch has already cleared the picture when the call ends. The camera that opens
  // afterwards finds no room and is released, and the microphone went off with `endChat`.
  waiting = pending()
  phone.conference.trouble.opensCamera = waiting.promise
  void switchCamera()
  endChat()
  waiting.settle()
  await time.settled()
  expect([cameras(), ostra.picture]).toEqual([[], undefined])
})

// The switch tries `environment`, gets nothing, and then opens `user` again.
test('a camera that does not open leaves him the one he had', async () => {
  await inCall()
  phone.conference.trouble.broken = 'environment'
  await switchCamera()
  expect([cameras(), ostra.picture !== undefined]).toEqual([['audio', 'user'], true])
})

test('the microphone is on when neither the driver nor the office has muted it', async () => {
  await inCall()
  const office = (value: number, person = 41) => news().property(`ostraMute${person}`, value)
  // Traced: on at first; a mute for 42 changes nothing; a mute for 41 turns it off; his own mute
  // comes on top; lifting his own leaves the office's; `office(0)` lifts the last one.
  const heard = [isMute()]
  for (const act of [() => office(1, 42), () => office(1), toggleMuteMe, toggleMuteMe, () => office(0)]) {
    act()
    heard.push(isMute())
  }
  expect(heard).toEqual([false, false, true, true, true, false])

  // His own mute outlives the call, whereas the office's is cleared at each beginning.
  toggleMuteMe()
  endChat()
  await inCall()
  expect(isMute()).toBe(true)
})

test('another camera lifts the mute of the office, but not one that comes while it opens', async () => {
  await inCall()
  const mute = () => news().property('ostraMute41', 1)
  mute()
  await switchCamera()
  expect(isMute()).toBe(false)

  // The office's mute is cleared before the wait for the camera, not after it. A mute that comes
  // in between is therefore kept, and applied when the new picture is shown.
  waiting = pending()
  phone.conference.trouble.opensCamera = waiting.promise
  const switched = switchCamera()
  mute()
  waiting.settle()
  await switched
  expect(isMute()).toBe(true)
})

test('the office ends the call of this driver only', async () => {
  await inCall()
  news().property('ostraKick42', 1)
  news().property('ostraKick41', 0)
  expect(videoCall.isInChat).toBe(true)
  // The value may also come as text: `'1'` counts like 1.
  news().property('ostraKick41', '1')
  expect(videoCall.isInChat).toBe(false)
})

test('of several callers he sees the one who talks, and whoever is left when she goes', async () => {
  await inCall()
  phone.conference.enters(VIC)
  const seen = () => callersInSight().map(({ personID }) => personID)
  const shown = [seen()]
  // Levels are compared in hundredths: 0.5 becomes 50 and passes the threshold of 20, so Marcy is
  // shown alone. Vic's 0.1 becomes 10 and changes nothing. When Marcy leaves, nobody in sight
  // matches the last talker, and all who are left are shown.
  news().audioLevel(MARCY.id, 0.5)
  shown.push(seen())
  news().audioLevel(VIC.id, 0.1)
  shown.push(seen())
  news().left(MARCY.id)
  shown.push(seen())
  expect(shown).toEqual([[50100, 50101], [50100], [50100], [50101]])
  news().left(VIC.id)
  expect(ostra.callStatus).toBe('Disconnected')
})

test('whoever gives no name is not shown', async () => {
  await inCall()
  phone.conference.enters({ id: 'c3', name: '' })
  expect(callersInSight()).toHaveLength(1)
})
