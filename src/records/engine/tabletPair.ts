// The truck with which this phone is paired. Written by link_wifi_ble/ only.
import { record } from '../../core/record.ts'

export type TabletPair = {
  /** The phone has a pairing file, and it has been read. */
  loaded: boolean
  fobID: string
  /** 0: not paired. */
  assetID: number
  /** "V2": a Bluetooth LE device. "S": one on USB serial. */
  pluginType: '' | 'V2' | 'S'
  pingMinutes: number
  companyID: number
  /** In ms: how long a standing truck keeps its engine link while nobody is signed in. */
  connectLoggedOut: number
}

export const tabletPair = record<TabletPair>(() => ({
  loaded: false,
  fobID: '',
  assetID: 0,
  pluginType: '',
  pingMinutes: 60,
  companyID: 0,
  connectLoggedOut: 0,
}))

export const isPairedOverUsb = () => tabletPair.pluginType === 'S'
