// The truck that this phone is paired to. Written by link_wifi_ble/ only.
import { record } from '../../core/record.ts'

export type TabletPair = {
  /** A pairing file has been read. */
  loaded: boolean
  fobID: string
  /** 0 is not paired. */
  assetID: number
  /** A Bluetooth LE device, or one on USB serial. */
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
