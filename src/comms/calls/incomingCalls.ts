import { configText } from '../../config/settings.ts'
import { getLoginStatus, getPeopleID } from '../../config/signIn.ts'
import { callBeep, callVibrate } from '../../core/handset.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import {
  ANSWERED,
  checkServerForCall,
  ENDED,
  getDriversForCompany,
  IGNORED,
  NOT_ANSWERED,
  sendCallStatus,
} from './callRequests.ts'
import { type Beginning, beginConferenceCall, endChat } from './ostra.ts'

const { after, every, cancel, isRunning } = ownTimers()

/** Begins to look for calls once the carrier has named a conference server. Goes on until the app ends. */
export function followCalls(): void {
  if (isRunning('tick') || !configText('JITSI_SERVER')) return
  every('tick', 5 * SECOND, checkForIncomingCall)
  every('poll', 15 * SECOND, checkServerForCall)
}

/** "Do you answer?", shown while the phone rings. */
let question: RaisedPrompt | undefined

/** The phone rings only while the office says that it is calling. A message that announces a call isn't enough. */
function checkForIncomingCall(): void {
  if (!videoCall.callActive) {
    stopRinging()
    endChat()
  }
  if (videoCall.incomingCallTime !== 0 && !isRunning('ringing')) startRinging()
}

const LAST_RING = 9

function startRinging(): void {
  let rings = 0
  ring()
  every('ringing', 3 * SECOND, () => {
    ring()
    rings++
    if (rings < LAST_RING) return
    stopRinging()
    sendCallStatus(videoCall.incomingCallChannel, NOT_ANSWERED)
  })
  void getDriversForCompany()
  question = raisePrompt({
    title: 'Incoming Video Call',
    msg: videoCall.incomingCallMessage,
    buttons: ['Answer', 'Ignore'],
    isUrgent: true,
  })
  void question.answer.then(({ button }) => button > 0 && decide(button))
}

function ring(): void {
  callVibrate(SECOND)
  callBeep(1)
}

function stopRinging(): void {
  cancel('ringing')
  videoCall.incomingCallTime = 0
  question?.withdraw()
  question = undefined
}

const ANSWER = 1

/** Keeps the channel of this call: by its end, another call may have replaced the one in `videoCall`. */
function decide(button: number): void {
  const channel = videoCall.incomingCallChannel
  stopRinging()
  sendCallStatus(channel, button === ANSWER ? ANSWERED : IGNORED)
  if (button === ANSWER) void join(channel)
}

const REASONS = {
  refused: 'Not able to start the video conference. Check to make sure you have a data connection',
  'not available': 'Video calls are not available on this phone.',
} satisfies Record<Exclude<Beginning, 'begun'>, string>

async function join(channel: string): Promise<void> {
  const server = configText('JITSI_SERVER')
  const personID = getPeopleID()
  if (!server || !getLoginStatus() || personID <= 0) return
  const hungUp = () => after('end of the call', SECOND, () => sendCallStatus(channel, ENDED))
  const beginning = await beginConferenceCall({ server, channel, personID, hungUp })
  if (beginning !== 'begun') await showMessage(REASONS[beginning], 'Failed to Start Conference', 'OK')
}
