// The additive tank and the weight scale. The phone can hold one Bluetooth-serial connection at a time: while an accessory
// has it, the engine link waits.
import type { BluetoothSerial } from '../../platform/links/bluetoothSerial.ts'
import type { Stop } from '../../platform/stop.ts'
import { turns } from '../../platform/turns.ts'
import { borrowClient, serialClient } from './connect.ts'

export type Accessory = {
  address: string
  /** Subscribes to what the accessory says. */
  listen(client: BluetoothSerial): Stop
  /** Called when the link is lost, or when another accessory takes the connection over. */
  ended(): void
}

const inTurn = turns()
let user: Accessory | undefined

const isUsedBy = (accessory: Accessory) => user === accessory

/** False if the accessory can't be reached. Call `closeAccessory` when you are done with it, and also after a failure. */
export async function openAccessory(accessory: Accessory): Promise<boolean> {
  const before = user
  user = accessory
  before?.ended()
  return inTurn(async () => {
    const serial = await serialClient()
    if (!serial || !isUsedBy(accessory)) return false
    giveBack = await borrowClient()
    await disconnect(serial)
    if (!isUsedBy(accessory)) return false
    const lost = () => {
      if (isUsedBy(accessory)) accessory.ended()
    }
    if (!(await serial.connect(accessory.address, lost)).ok) return false
    if (isUsedBy(accessory)) stopListening = accessory.listen(serial)
    return isUsedBy(accessory)
  })
}

/** The engine link takes up its device again, unless another accessory has come. */
export function closeAccessory(accessory: Accessory): Promise<void> {
  if (!isUsedBy(accessory)) return Promise.resolve()
  user = undefined
  return inTurn(async () => {
    const serial = await serialClient()
    if (user || !serial) return
    await disconnect(serial)
    if (!user) giveBack()
  })
}

export async function writeTo(accessory: Accessory, text: string): Promise<boolean> {
  const serial = await serialClient()
  return isUsedBy(accessory) && !!serial && (await serial.write(text)).ok
}

let stopListening: Stop = () => undefined
let giveBack: Stop = () => undefined

async function disconnect(serial: BluetoothSerial): Promise<void> {
  stopListening()
  // A client without a connection may refuse.
  await serial.disconnect().catch(() => undefined)
}
