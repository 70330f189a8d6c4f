import type { Line } from '../../phone/line.ts'
import type { SimulatedUsbSerial } from '../../phone/links.ts'
import type { Antenna, Ears } from './serial/protocol.ts'

/** A cable to the phone's USB socket, where the device is a serial port. */
export function usbCable({ linkBegins, written }: Ears): Antenna {
  let port: SimulatedUsbSerial | undefined
  let line: Line | undefined
  let isPluggedIn = false

  function pullOut(): void {
    if (isPluggedIn) port?.pullOut()
    isPluggedIn = false
  }
  return {
    meets(phone) {
      port = phone.usbSerial
      isPluggedIn = false
    },
    appears() {
      if (isPluggedIn) return
      isPluggedIn = true
      port?.plugIn((opened) => {
        line = opened
        linkBegins()
        return written
      })
    },
    vanishes: pullOut,
    isHeard: () => line?.isOpen() ?? false,
    sends: (bytes) => line?.say(bytes),
    drops: pullOut,
  }
}
