// The office calls while another question is open.
import { expect, test } from 'vitest'
import { followCalls } from '../../../src/comms/calls/incomingCalls.ts'
import { storeSettings } from '../../../src/config/settings.ts'
import { modalShowMessage, prompt, raisePrompt } from '../../../src/core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { callUp } from '../../carrier/dispatch.ts'
import { simulatedDay } from '../../day.ts'

const OPEN = { title: 'LOG IS NOT UP TO DATE', buttons: ['Driving', 'On Duty'] }

// The same question is asked in two ways, and the call must be able to push aside either.
test.each([
  { asked: 'by the app', ask: () => raisePrompt(OPEN) },
  { asked: 'by his own tap', ask: () => modalShowMessage(OPEN) },
])('a question asked $asked makes room for the call, and comes back', async ({ ask }) => {
  const { time, server } = await simulatedDay()
  await storeSettings({ JITSI_SERVER: 'meet.springriver.example' })
  followCalls()
  // Not awaited: nobody answers the question, so waiting for it would stop the test here.
  void ask()
  callUp(server.holdings, [server.driver('Dale')], Date.now())
  await time.passes(25 * SECOND)
  expect(prompt.shown?.modalTitle).toBe('Incoming Video Call')
  // The call isn't answered either. Within this minute it has to go by itself and give the screen
  // back to the question.
  await time.passes(MINUTE)
  expect(prompt.shown?.modalTitle).toBe(OPEN.title)
})
