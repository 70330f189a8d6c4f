import type { Line } from '../../../phone/line.ts'
import type { SerialFarDevice, SimulatedBluetoothSerial } from '../../../phone/links.ts'
import { bytesOf, piecesOf } from './protocol.ts'

/** Over the air a text comes in pieces that end anywhere. */
const PIECE = 7

export const says = (line: Line, text: string) => {
  for (const piece of piecesOf(text, PIECE)) line.say(bytesOf(piece))
}

export type Accessory = ReturnType<typeof accessory>

/** The driver puts it into the cab, paired with his phone, or takes it away. */
export const accessory = (device: SerialFarDevice) => ({
  device,
  joins({ devices }: SimulatedBluetoothSerial): void {
    device.isAway = false
    if (!devices.includes(device)) devices.push(device)
  },
  leaves({ devices }: SimulatedBluetoothSerial): void {
    device.isAway = true
    const place = devices.indexOf(device)
    if (place >= 0) devices.splice(place, 1)
  },
})
