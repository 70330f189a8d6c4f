import { stringToBytes } from '../../core/bytes/bytes.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import { onDataProcess } from '../../engine/deviceText.ts'
import type { Socket } from '../../platform/links/socket.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { watchForOtherTruck } from '../ble/otherTruck.ts'

/** One connection to a device. What arrives after its end is ignored. */
export type TextSocket = { line: DeviceLine; close(): Promise<void> }

export const PORT = 23

/**
 * Opens a connection, whose text goes to `engine/`. Undefined if it fails. The connection ends by itself when the device
 * turns out to sit in another truck than the route's. `ended` is called at every end but the app's own `close`.
 */
export async function openTextSocket(
  road: DeviceLine['road'],
  host: string,
  serial: string,
  ended: () => void,
): Promise<TextSocket | undefined> {
  if (!phone.sockets) return undefined
  let isOpen = true
  const isOtherTruck = watchForOtherTruck(serial)
  function closed(): void {
    if (!isOpen) return
    isOpen = false
    ended()
  }
  const socket = phone.sockets.create({
    data(bytes) {
      if (!isOpen) return
      const text = String.fromCharCode(...bytes)
      if (!isOtherTruck(text)) return onDataProcess(line, text)
      addToLog(`SOCKET: ${road}: ${serial} is in another truck`)
      closed()
      void socket.close()
    },
    failed: (message) => addToLog(`SOCKET: ${road}: ${message}`),
    closed,
  })
  const line: DeviceLine = {
    road,
    write: async (command) => isOpen && writeCommand(socket, command),
  }
  if (!(await socket.open(host, PORT)).ok) {
    isOpen = false
    addToLog(`SOCKET: ${road}: Open Failed: ${host}:${PORT}`)
    return undefined
  }
  return {
    line,
    async close() {
      isOpen = false
      socket.endSending()
      await socket.close()
    },
  }
}

/** False when it didn't go out: nothing is queued or tried again. */
async function writeCommand(socket: Socket, command: string): Promise<boolean> {
  // SETUP carries the passphrase of the phone's group, which must not be logged.
  addToLog(`SOCKET: ${command.startsWith('SETUP') ? 'SETUP' : command}`)
  return (await socket.write(stringToBytes(`${command}\r`))).ok
}
