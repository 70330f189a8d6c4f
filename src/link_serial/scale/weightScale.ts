// A weight scale over Bluetooth serial. What it says is read in the link's log only.
import { record } from '../../core/record.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type Accessory, closeAccessory, openAccessory } from '../connection/accessory.ts'
import { askForBluetooth, serialClient } from '../connection/connect.ts'

const scale = record(() => ({ address: '', name: '' }))
let present: Accessory | undefined

/** The first call finds the scale, the next one connects it. */
export async function connectToWeightDevice(): Promise<void> {
  if (routeData.coDriverNotDriving || !(await serialClient())) return
  if (!scale.address) return findScale()
  if (!(await askForBluetooth())) return addToLog('Blue Tooth is not enabled')
  addToLog(`${scale.name}, ${scale.address}`)
  const link: Accessory = {
    address: scale.address,
    listen: (client) => client.onLine('\r', (line) => addToLog(`RX: ${line}`)),
    ended: () => void closeAccessory(link),
  }
  present = link
  if (await openAccessory(link)) return
  addToLog('BLUETOOTH: ConnectToDevice(): Failed to connect to the device: ')
  await closeAccessory(link)
}

/** Call when the scale's page closes: the engine link comes back. */
export function disconnectWeightDevice(): void {
  if (present) void closeAccessory(present)
  present = undefined
}

async function findScale(): Promise<void> {
  addToLog('Missing Device Name')
  try {
    const found = (await phone.bluetoothSerial!.paired()).find(({ name }) => name?.startsWith('RNBT'))
    if (found) Object.assign(scale, { address: found.address, name: found.name })
  } catch {
    addToLog('BLUETOOTH: Failed to Discover any devices')
  }
}
