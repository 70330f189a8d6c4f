/*
 * Stands in for the handset around the app: life cycle, device details, network, screen and
 * secrets. Each function builds an independent object that keeps its state in memory. Requests
 * from the app are mostly just recorded in fields that a test can read. In the other direction, a
 * test calls pause, resume, pressBack or switchTo, or changes `is`, and the app's handlers or its
 * next question get the new state.
 */
import { signal } from '../../src/core/signal.ts'
import type { Battery, Device, SimDetails } from '../../src/platform/handset/device.ts'
import type { LifeCycle } from '../../src/platform/handset/lifeCycle.ts'
import type { Screen } from '../../src/platform/handset/screen.ts'
import type { Network, NetworkKind } from '../../src/platform/links/network.ts'
import type { Secrets } from '../../src/platform/storage/secrets.ts'
import { done, refused } from '../../src/platform/tried.ts'

export type SimulatedLifeCycle = LifeCycle & {
  pause(): void
  resume(): void
  pressBack(): void
  /** From here on: what the app has asked the phone for. */
  exited: boolean
  /**
   * Counts the requests only; nothing is started afresh.
   */
  reloads: number
  runsInBackground: 'on' | 'off' | 'silent'
  lockedTo?: 'landscape' | 'portrait'
}

export function simulatedLifeCycle(): SimulatedLifeCycle {
  const [paused, resumed] = [signal(), signal()]
  const backHandlers: (() => void)[] = []

  const lifeCycle: SimulatedLifeCycle = {
    exited: false,
    reloads: 0,
    runsInBackground: 'off',
    pause: () => paused.emit(),
    resume: () => resumed.emit(),
    // Only the handler added last hears the press. With none, nothing happens.
    pressBack: () => backHandlers.at(-1)?.(),
    onPause: paused.on,
    onResume: resumed.on,
    onBackButton(handler) {
      backHandlers.push(handler)
      return () => {
        const place = backHandlers.indexOf(handler)
        // Handlers may go in any order. Without the check, a second call would get place -1, and
        // splice would take away the newest handler.
        if (place >= 0) backHandlers.splice(place, 1)
      }
    },
    showKeyboard: () => undefined,
    hideKeyboard: () => undefined,
    lockOrientation(type) {
      lifeCycle.lockedTo = type
    },
    freeOrientation() {
      lifeCycle.lockedTo = undefined
    },
    keepRunningInBackground(mode) {
      lifeCycle.runsInBackground = mode
    },
    exit() {
      lifeCycle.exited = true
    },
    reload() {
      lifeCycle.reloads++
    },
  }
  return lifeCycle
}

/**
 * A test may change `is` at any time, because each call reads it anew.
 */
export type SimulatedDevice = Device & { is: { battery: Battery; sim?: SimDetails; version: string } }

export function simulatedDevice(): SimulatedDevice {
  const device: SimulatedDevice = {
    is: { battery: { level: 0.8, charging: true }, version: '14' },
    details: async () => ({
      platform: 'Android',
      model: 'Pixel 8',
      version: device.is.version,
      serial: 'unknown',
      uniqueId: '5f3b9c1a7e204d68',
    }),
    async sim() {
      // Until a test sets a SIM, the answer is that it can't be read.
      return device.is.sim ?? 'not readable'
    },
    async battery() {
      return device.is.battery
    },
  }
  return device
}

export type SimulatedNetwork = Network & { switchTo(kind: NetworkKind): void }

export function simulatedNetwork(): SimulatedNetwork {
  const changed = signal<NetworkKind>()
  let now: NetworkKind = '4g'
  return {
    kind: () => now,
    onChange: changed.on,
    switchTo(kind) {
      // Switching to the present kind tells nobody.
      if (kind === now) return
      // Changed before the signal, so that a listener which asks for the kind gets the new one.
      now = kind
      changed.emit(kind)
    },
  }
}

export type SimulatedScreen = Screen & {
  awake: boolean
  brightness: number | 'system'
  /** What the driver felt and heard, in order, as `vibrates 400`, `beeps 2`, `says Turn left`. */
  noticed: string[]
}

export function simulatedScreen(): SimulatedScreen {
  const screen: SimulatedScreen = {
    awake: false,
    brightness: 'system',
    noticed: [],
    keepAwake(on) {
      screen.awake = on
    },
    setBrightness(brightness) {
      screen.brightness = brightness
    },
    vibrate(ms) {
      screen.noticed.push(`vibrates ${ms}`)
    },
    beep(times) {
      screen.noticed.push(`beeps ${times}`)
    },
    async speak(text) {
      // Noted before the outcome is known, so an empty text is refused but still leaves an entry.
      screen.noticed.push(`says ${text}`)
      return text ? done(undefined) : refused('not spoken')
    },
  }
  return screen
}

export function simulatedSecrets(): Secrets {
  const kept = new Map<string, string>()
  return {
    get: async (key) => kept.get(key),
    async set(secrets) {
      // Adds to what is kept: keys that aren't named here stay, and a known key gets the new
      // value.
      for (const [key, value] of Object.entries(secrets)) kept.set(key, value)
    },
    async remove(key) {
      kept.delete(key)
    },
  }
}
