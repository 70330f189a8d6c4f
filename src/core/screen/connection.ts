import type { NetworkKind } from '../../platform/links/network.ts'
import { phone } from '../../platform/phone.ts'
import { record } from '../record.ts'

export type Connection = {
  /** On Wi-Fi or Ethernet. */
  wifiConnected: boolean
  /** The phone can use a cellular network: it has been on one, or its SIM is ready. Once true, it stays true. */
  hasCellConnection: boolean
  /** On the engine device's own Wi-Fi, which doesn't reach the internet. */
  iOSixWifiConnection: boolean
  /** Since when there is a network, in ms; -1 without one. */
  lastConnectTime: number
  simState: number
}

export const connection: Readonly<Connection> = record<Connection>(() => ({
  wifiConnected: false,
  hasCellConnection: false,
  iOSixWifiConnection: false,
  lastConnectTime: -1,
  simState: 0,
}))

export const isOffline = () => connection.lastConnectTime === -1

/** Start-up sets the SIM's state here, and the engine link whether the phone is on the engine device's Wi-Fi. */
export function setConnection(news: Partial<Connection>): void {
  Object.assign(connection, news)
}

const NEAR: NetworkKind[] = ['wifi', 'ethernet']
const CELLULAR: NetworkKind[] = ['2g', '3g', '4g', '5g']
const SIM_READY = 5

/** Whether the phone has any network. Also brings `connection` up to date. */
export function checkConnection(): boolean {
  const kind = phone.network.kind()
  const isConnected = kind !== 'none'
  const since = isOffline() ? Date.now() : connection.lastConnectTime
  setConnection({
    wifiConnected: NEAR.includes(kind),
    hasCellConnection:
      connection.hasCellConnection || CELLULAR.includes(kind) || connection.simState === SIM_READY,
    iOSixWifiConnection: isConnected && connection.iOSixWifiConnection,
    lastConnectTime: isConnected ? since : -1,
  })
  return isConnected
}
