import { engineOf } from '../../config/lookups/odometerReadings.ts'
import { linkedEngine, nameOf, ownTruck } from '../../config/lookups/whoseEngine.ts'
import { configText, storeSettings } from '../../config/settings.ts'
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

/** The same, beginning with the one that is listed after the remembered adapter. */
export async function adaptersInTurn(): Promise<SerialDevice[]> {
  const adapters = (await pairedAdapters()) ?? []
  const next = adapters.findIndex(({ address }) => address === configText('MODEM_ADDRESS')) + 1
  return [...adapters.slice(next), ...adapters.slice(0, next)]
}

/**
 * Call it when the linked adapter is silent. In the yard it may be that of the truck beside the driver's: the next one takes its turn, unless this
 * one has told the odometer of his truck before.
 */
export async function passOverSilent(): Promise<void> {
  if (engineOf(ownTruck()) === nameOf(linkedEngine())) return
  const [next] = await adaptersInTurn()
  if (!next) return
  await forgetAdapter()
  await rememberAdapter(next)
}

export const rememberAdapter = ({ name, address }: SerialDevice) =>
  storeSettings({ MODEM_NAME: name, MODEM_ADDRESS: address })

export const forgetAdapter = () => storeSettings({ MODEM_NAME: '', MODEM_ADDRESS: '', MODEM_SN: '' })
