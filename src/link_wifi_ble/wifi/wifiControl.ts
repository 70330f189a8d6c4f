import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import type { Wifi, WifiFailure } from '../../platform/links/wifi.ts'
import { phone } from '../../platform/phone.ts'
import { done, refused, type Tried } from '../../platform/tried.ts'
import { isPairedOverUsb } from '../../records/engine/tabletPair.ts'
import { isIos } from '../linkState.ts'

type Outcome<Value = void> = Promise<Tried<Value, WifiFailure>>

/** What the phone's Wi-Fi is called in the device log, which the carrier's support reads. */
const LOGGED_AS = 'KavrinWifiWizard'

const joins = record(() => ({ triedAt: 0 }))

export const unquoted = (name: string) => name.replaceAll('"', '')

/** The phone's Wi-Fi, as far as the app may touch it. */
export const wifiControl = {
  /** With the password that all these devices share. */
  addNetwork: (name: string) =>
    change('addNetwork', (wifi) => wifi.add(name, configText('IOSIX_WIFI_PASSWORD'))),
  /** A success doesn't mean that the phone is on it: ask `joinedName`. */
  connectNetwork: (name: string) => change('connectNetwork', (wifi) => joinSeldom(wifi, name)),
  disconnectNetwork: () => change('disconnectNetwork', (wifi) => wifi.leave()),
  setWifiEnabled: async (on: boolean): Outcome =>
    (await isIos()) ? done(undefined) : change('setWifiEnabled', (wifi) => wifi.turn(on)),
  isWifiEnabled: async () => (await isIos()) || ((await phone.wifi?.isOn()) ?? true),
  listNetworks: () => ask('listNetworks', (wifi) => wifi.saved()),
  getScanResults: () => ask('startScan', (wifi) => wifi.scan()),
  removeNetwork: async (name: string) =>
    logged(`removeNetwork ${name}`, (await phone.wifi?.forget(name)) ?? refused('not allowed')),
  /** Without quotes; empty when the phone is on none. */
  joinedName: async () => unquoted((await phone.wifi?.joinedName()) ?? ''),
}

async function ask<Value>(operation: string, act: (wifi: Wifi) => Outcome<Value>): Outcome<Value> {
  if (await isIos()) return refused('not allowed', 'Cannot on iOS')
  return phone.wifi ? logged(operation, await act(phone.wifi)) : refused('not allowed')
}

/** A tablet that is paired over USB leaves the Wi-Fi alone: the change counts as done. */
const change = (operation: string, act: (wifi: Wifi) => Outcome) =>
  ask(operation, async (wifi) => (isPairedOverUsb() ? done(undefined) : act(wifi)))

async function joinSeldom(wifi: Wifi, name: string): Outcome {
  if (!isDue(joins.triedAt, 30 * SECOND)) {
    deviceLog(`${LOGGED_AS}2: connect not timedout: ${name}`)
    return done(undefined)
  }
  joins.triedAt = Date.now()
  return wifi.join(name)
}

function logged<Value>(operation: string, outcome: Tried<Value, WifiFailure>) {
  deviceLog(`${LOGGED_AS}: ${operation} ${outcome.ok ? 'succeeded:' : `failed: ${outcome.why}`}`)
  return outcome
}
