import type { Screen } from '../../handset/screen.ts'
import { pending } from '../../pending.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { listen } from '../events.ts'

export const browserScreen = (): Screen => ({
  keepAwake: wakeLock(),
  // A web page can't change the brightness of the phone's screen.
  setBrightness: () => undefined,
  vibrate: (ms) => void navigator.vibrate?.(ms),
  beep,
  speak,
})

/** Keeps the screen on. A browser ends the lock when the page is hidden, so it is taken again when the page comes back. */
function wakeLock(): Screen['keepAwake'] {
  let wanted = false
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  const take = () => {
    if (wanted && document.visibilityState === 'visible') {
      lock = navigator.wakeLock?.request('screen').catch(() => undefined)
    }
  }
  listen(document, ['visibilitychange'], take)
  return (on) => {
    if (on === wanted) return
    wanted = on
    if (on) take()
    else lock?.then((held) => held?.release())
  }
}

const TONE = 0.15
const PAUSE = 0.1

function beep(times: number): void {
  const sound = new AudioContext()
  const tones = Array.from({ length: times }, (_, index) => {
    const tone = new OscillatorNode(sound, { frequency: 1000 })
    tone.connect(sound.destination)
    tone.start(sound.currentTime + index * (TONE + PAUSE))
    tone.stop(sound.currentTime + index * (TONE + PAUSE) + TONE)
    return tone
  })
  const last = tones.at(-1)
  if (last) last.onended = () => sound.close()
  else sound.close()
}

const MS_A_LETTER = 200

async function speak(text: string, locale: string, rate: number): Promise<Tried<void, 'not spoken'>> {
  if (!('speechSynthesis' in window)) return refused('not spoken', 'no voice')
  const { promise, settle } = pending<Tried<void, 'not spoken'>>()
  const speech = new SpeechSynthesisUtterance(text)
  speech.lang = locale
  speech.rate = rate
  speech.onend = () => settle(done(undefined))
  speech.onerror = ({ error }) => settle(refused('not spoken', error))
  // Without a voice for the language, some browsers stay silent and report nothing.
  setTimeout(settle, 10_000 + (text.length * MS_A_LETTER) / rate, refused('not spoken', 'time-out'))
  speechSynthesis.speak(speech)
  return promise
}
