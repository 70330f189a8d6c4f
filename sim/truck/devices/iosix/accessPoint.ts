import type { FarEnd, Line } from '../../../phone/line.ts'
import type { SimulatedWifi } from '../../../phone/wifi.ts'
import type { Antenna, Ears } from '../serial/protocol.ts'

const HOST = '192.168.4.1'

/** The device's own Wi-Fi, with a text link and a web server, and without internet. */
export const accessPoint =
  (name: string, web: FarEnd) =>
  ({ linkBegins, written }: Ears): Antenna & { textLink: FarEnd } => {
    let wifi: SimulatedWifi | undefined
    let line: Line | undefined

    const textLink: FarEnd = (opened) => {
      // The device serves one phone at a time: the latest.
      line?.hangUp()
      line = opened
      linkBegins()
      return (bytes) => line === opened && written(bytes)
    }
    const network = { name, signal: 3, hosts: { [`${HOST}:23`]: textLink, [`${HOST}:80`]: web } }

    function drops(): void {
      const lost = line
      line = undefined
      lost?.hangUp()
    }
    return {
      textLink,
      meets(phone) {
        wifi = phone.wifi
        line = undefined
      },
      appears() {
        wifi?.comesNear(network)
      },
      vanishes() {
        drops()
        wifi?.goesAway(name)
      },
      isHeard: () => line?.isOpen() ?? false,
      sends: (bytes) => line?.say(bytes),
      drops,
    }
  }
