import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers, wait } from '../core/time/timers.ts'
import { phone } from '../platform/phone.ts'
import { driverHasPhone } from './officer.ts'
import { configNumber } from './settings.ts'

const { after } = ownTimers()

/** What the home page's banner says; empty without a notice. It is shown as plain text, so a carrier's markup does nothing. */
export const banner = record(() => ({ notificationMessage: '' }))

const LONGEST = 300

/** Shows the notice for 15 seconds, or until the next one. */
export function showNotice(text: string): void {
  banner.notificationMessage = text
  after('hideNotice', 15 * SECOND, () => {
    banner.notificationMessage = ''
  })
}

/**
 * Shows the notice, and reads it out twice to a driver who has chosen that. While an officer holds the phone, the reading waits. `rate`:
 * 1.3 is a third faster than usual speech.
 */
export function showAndReadMessage(message: string, rate = 1.3): void {
  deviceLog(`TTS Msg ${message}`)
  const text = message.slice(0, LONGEST).replace(/<[^>]+>/g, '')
  showNotice(message.length > LONGEST ? `${text} . . .` : text)
  if (configNumber('TEXT_TO_SPEECH') === 1) void sayTwice(text, rate)
}

async function sayTwice(text: string, rate: number): Promise<void> {
  await driverHasPhone()
  if (!(await say(text, rate))) return
  await wait(3 * SECOND)
  await say(text, rate)
}

async function say(text: string, rate: number): Promise<boolean> {
  const spoken = await phone.screen.speak(text, 'en-GB', rate)
  deviceLog(spoken.ok ? `TTS Msg DONE ${text}` : `TTS Msg NOT DONE ${spoken.detail ?? spoken.why}`)
  return spoken.ok
}
