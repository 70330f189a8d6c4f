import { toHexVals } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { reconnectWished, serial } from './serialState.ts'

const RUN_COMMAND = 0x52

/** Writes to an OBD-II adapter. */
export const writeBytes = (text: string) => write(`${text}\r`, text)

/** Writes to the framed device. */
export const writePacket = (packet: Uint8Array) => write(packet, toHexVals(withoutSecret(packet)))

/** The run command's parameters are its password. */
const withoutSecret = (packet: Uint8Array) => (packet[1] === RUN_COMMAND ? packet.slice(0, 3) : packet)

async function write(content: string | Uint8Array, shown: string): Promise<void> {
  // The carrier may have the adapter asked only every few minutes: it isn't silent in between.
  const patience = Math.max(20 * SECOND, 2 * engineTuning.modemReadFrequency)
  if (!serial.openFor || isDue(serial.lastCommandResponse, patience)) {
    // The command is dropped: the new connection begins with its own. An order to erase must never reach a device whose
    // answer nobody hears.
    reconnectWished.emit()
    return
  }
  const written = await phone.bluetoothSerial?.write(content)
  addToLog(written?.ok ? `TX:${shown}` : 'Failed Write AT')
}
