import type { Line } from '../../../phone/line.ts'
import type { SerialFarDevice, SimulatedBluetoothSerial } from '../../../phone/links.ts'
import type { Antenna, Ears } from './protocol.ts'

/** An antenna for Bluetooth serial. Phones are paired with the device already. */
export const serialAntenna =
  (address: string, name: string) =>
  ({ linkBegins, written }: Ears): Antenna => {
    let radio: SimulatedBluetoothSerial | undefined
    let line: Line | undefined
    const device: SerialFarDevice = {
      ...{ address, name, paired: true },
      farEnd(opened) {
        line = opened
        linkBegins()
        return written
      },
    }
    return {
      meets(phone) {
        radio = phone.bluetoothSerial
      },
      appears() {
        device.isAway = false
        if (radio && !radio.devices.includes(device)) radio.devices.push(device)
      },
      vanishes() {
        device.isAway = true
        line?.hangUp()
      },
      isHeard: () => line?.isOpen() ?? false,
      sends: (bytes) => line?.say(bytes),
      drops: () => line?.hangUp(),
    }
  }
