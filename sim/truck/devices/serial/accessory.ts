import type { Line } from '../../../phone/line.ts'
import type { SerialFarDevice, SimulatedBluetoothSerial } from '../../../phone/links.ts'
import { bytesOf, piecesOf } from './protocol.ts'

/** Over the air, text comes in pieces of this length, cut anywhere. */
const PIECE = 7

export const says = (line: Line, text: string) => {
  for (const piece of piecesOf(text, PIECE)) line.say(bytesOf(piece))
}

export type Accessory = ReturnType<typeof accessory>

/** A device that the driver can put into the cab, where it is paired with his phone, and take away again. */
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
