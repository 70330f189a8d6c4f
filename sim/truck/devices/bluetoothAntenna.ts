/*
 * Puts an engine device on a phone's simulated Bluetooth radio. The device's packets go out as
 * notifications, while the phone's writes and the end of a link come back through `Ears`. The
 * radio is unknown until `meets`: before that, nothing appears or is sent, and `isHeard` is false.
 */
import type { Characteristic } from '../../../src/platform/links/bluetoothLe.ts'
import { isSamePlace, type SimulatedBluetoothLe, type SimulatedLeDevice } from '../../phone/bluetoothLe.ts'
import { type Antenna, addressOf, bytesOf, type Ears, type Hardware } from './serial/protocol.ts'

type Advertised = { name: string; notifiesAt: Characteristic; listensAt: Characteristic }

/** The standard characteristic in which a Bluetooth device tells its firmware. */
const FIRMWARE = { service: '180A', characteristic: '2A26' }
/** The maker's number in advertised data. This one is reserved for tests. */
const MAKER = [0xff, 0xff]

export const bluetoothAntenna =
  ({ serial, setUp }: Hardware, { name, notifiesAt, listensAt }: Advertised) =>
  ({ linkBegins, written }: Ears): Antenna => {
    let radio: SimulatedBluetoothLe | undefined
    const address = addressOf(serial)
    const peripheral: SimulatedLeDevice = {
      id: address,
      name,
      signal: -58,
      advertised: Uint8Array.of(...MAKER, ...address.split(':').map((pair) => Number.parseInt(pair, 16))),
      offers: [notifiesAt, listensAt],
      // Looked up at each read, because `setUp.firmware` is filled in only after the protocol has
      // been made.
      read: (at) => (isSamePlace(at, FIRMWARE) ? bytesOf(setUp.firmware) : undefined),
      written(at, bytes) {
        // Writes to any other characteristic are dropped.
        if (isSamePlace(at, listensAt)) written(bytes)
      },
      disconnected: linkBegins,
    }
    return {
      meets(phone) {
        radio = phone.bluetoothLe
      },
      appears: () => radio?.comesNear(peripheral),
      vanishes: () => radio?.goesAway(address),
      isHeard: () => radio?.isListeningTo(address) ?? false,
      sends: (packet) => radio?.says(address, notifiesAt, packet),
      drops: () => radio?.loses(address),
    }
  }
