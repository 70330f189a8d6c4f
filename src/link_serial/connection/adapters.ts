import { storeSettings } from '../../config/settings.ts'
import type { SerialDevice } from '../../platform/links/bluetoothSerial.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'

const NAMES = ['384', '379', '391', 'OBDLink']

/** Whether its name is that of an engine device. A browser may not tell names: there, the driver's choice is trusted. */
export const isCandidate = ({ name, isChosen }: SerialDevice) =>
  isChosen || NAMES.some((start) => name?.startsWith(start))

/** The paired devices that may be engine devices; undefined if the phone can't tell. */
export async function pairedAdapters(): Promise<SerialDevice[] | undefined> {
  try {
    return (await phone.bluetoothSerial?.paired())?.filter(isCandidate)
  } catch {
    addToLog('BLUETOOTH: Failed to Discover any devices')
    return undefined
  }
}

export const rememberAdapter = ({ name, address }: SerialDevice) =>
  storeSettings({ MODEM_NAME: name, MODEM_ADDRESS: address })

export const forgetAdapter = () => storeSettings({ MODEM_NAME: '', MODEM_ADDRESS: '', MODEM_SN: '' })
