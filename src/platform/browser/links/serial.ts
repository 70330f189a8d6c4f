/*
 * Reaches USB devices and Bluetooth adapters through the browser's Web Serial interface. Both
 * links open a port with the same function, which returns a line for writing and closing while a
 * reading loop passes on the bytes in the background. The USB link takes the first USB port that
 * the browser has granted, whereas the Bluetooth link numbers its ports and refuses a second
 * connection while one is open. Releasing the stream locks before closing the port is what makes a
 * later opening possible.
 */
import type { BluetoothSerial, SerialDevice } from '../../links/bluetoothSerial.ts'
import type { UsbSerial } from '../../links/usbSerial.ts'
import { news } from '../../news.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { listen } from '../events.ts'

/** TypeScript doesn't know these yet. */
type Port = EventTarget & {
  readable: ReadableStream<Uint8Array>
  writable: WritableStream<Uint8Array>
  getInfo(): { bluetoothServiceClassId?: string | number }
  open(options: { baudRate: number }): Promise<void>
  close(): Promise<void>
}
type Serial = EventTarget & { getPorts(): Promise<Port[]>; requestPort(wish?: object): Promise<Port> }
type Line = { write(bytes: Uint8Array): Promise<Tried<void, 'failed'>>; close(): Promise<void> }

const BAUD = 115_200
const SERIAL_PORT_PROFILE = '00001101-0000-1000-8000-00805f9b34fb'

export const hasSerial = 'serial' in navigator
const serial = () => (navigator as unknown as { serial: Serial }).serial
/**
 * Only the presence of the id matters here, not its value.
 */
const isBluetooth = (port: Port) => port.getInfo().bluetoothServiceClassId !== undefined
const ports = async (bluetooth: boolean) =>
  (await serial().getPorts()).filter((port) => isBluetooth(port) === bluetooth)

/** The browser's list of ports, from which the driver picks one. It opens after a tap only. */
const choosePort = async (wish?: object) =>
  navigator.userActivation.isActive
    ? serial()
        .requestPort(wish)
        .catch(() => undefined)
    : undefined

export function browserUsbSerial(): UsbSerial {
  let line: Line | undefined
  return {
    onPlugged(listener) {
      // Events tell only of changes, so a device that was plugged in before is reported here. If
      // there is none, the listener hears nothing.
      ports(false).then((known) => known.length > 0 && listener(true))
      // The event starts at the port and bubbles up to the serial object, so its target is the
      // port. Bluetooth ports are passed over.
      const tell = ({ type, target }: Event) => isBluetooth(target as Port) || listener(type === 'connect')
      return listen(serial(), ['connect', 'disconnect'], tell)
    },
    // The list stays closed if a USB port has already been granted.
    choose: async () => (await ports(false)).length > 0 || (await choosePort()) !== undefined,
    async open(baudRate, received) {
      const [port] = await ports(false)
      if (!port) return refused('refused')
      const heard = news<[Uint8Array]>()
      heard.on(received)
      const opened = await openLine(port, baudRate, heard.tell)
      if (!opened.ok) return opened
      // The line stays here after a loss. Its writer has been released by then, so a write is
      // refused until `open` succeeds again.
      line = opened.value
      return done(undefined)
    },
    write: async (bytes) => line?.write(bytes) ?? refused('failed'),
    close: async () => line?.close(),
  }
}

export function browserBluetoothSerial(): BluetoothSerial {
  // Shared by successive connections, so a listener added once goes on hearing after a reconnect.
  const heard = news<[Uint8Array]>()
  // A port's place in this list is its address, so entries must not be removed or reordered.
  const known: Port[] = []
  let line: Line | undefined

  /** A browser tells neither the address nor the name of a port, so its number stands for both. */
  function deviceOf(port: Port): SerialDevice {
    if (!known.includes(port)) known.push(port)
    // Counts from 1: the second port gets '2', and connect takes 1 off again to find it.
    const address = String(known.indexOf(port) + 1)
    return { address, name: `Bluetooth ${address}`, isChosen: true }
  }

  return {
    isEnabled: async () => true,
    enable: async () => done(undefined),
    paired: async () => (await ports(true)).map(deviceOf),
    async discover() {
      const port = await choosePort({ filters: [{ bluetoothServiceClassId: SERIAL_PORT_PROFILE }] })
      return port ? [deviceOf(port)] : []
    },
    async connect(address, lost) {
      const port = known[Number(address) - 1]
      // An address that isn't a number finds no port either, and is refused the same way.
      if (!port || line) return refused('failed')
      const opened = await openLine(port, BAUD, heard.tell, () => {
        // Cleared before the callback, which may want to connect again at once and would be
        // refused while a line is set.
        line = undefined
        lost()
      })
      if (!opened.ok) return opened
      line = opened.value
      return done(undefined)
    },
    async disconnect() {
      const closing = line?.close()
      // Cleared before the closing has ended, so that writes in the meantime are refused.
      line = undefined
      await closing
    },
    onBytes: heard.on,
    onLine(end, received) {
      // One decoder serves the whole subscription, because in stream mode it keeps the first bytes
      // of a character that is split between two chunks.
      const utf8 = new TextDecoder()
      let rest = ''
      return heard.on((bytes) => {
        const lines = (rest + utf8.decode(bytes, { stream: true })).split(end)
        // The last part has no end mark yet and waits for more: with '\r' as the end, 'O' and then
        // 'K\r>' give the line 'OK' and leave '>'.
        rest = lines.pop()!
        for (const one of lines) received(one)
      })
    },
    write: async (content) =>
      line?.write(typeof content === 'string' ? new TextEncoder().encode(content) : content) ??
      refused('failed'),
  }
}

/** `lost` is called when the connection ends without a call of `close`. */
async function openLine(
  port: Port,
  baudRate: number,
  received: (bytes: Uint8Array) => void,
  lost?: () => void,
): Promise<Tried<Line, 'failed'>> {
  try {
    await port.open({ baudRate })
  } catch (fault) {
    return refused('failed', String(fault))
  }
  let isWanted = true
  const reader = port.readable.getReader()
  const writer = port.writable.getWriter()
  // The reader has let go of its lock by now, and the writer must do so too, or the port would
  // refuse to close. The loss is told last, when the port can be opened again.
  const ended = read(reader, received).then(async () => {
    writer.releaseLock()
    // A device that is gone may make closing fail as well, which must not keep the loss from being
    // told.
    await port.close().catch(() => undefined)
    if (isWanted) lost?.()
  })
  return done({
    write: (bytes) =>
      writer.write(bytes).then(
        () => done(undefined),
        (fault) => refused('failed', String(fault)),
      ),
    async close() {
      // Set before the cancelling, which ends the reading loop just as a loss would.
      isWanted = false
      // Cancelling ends the pending read, so the loop finishes and the steps in `ended` close the
      // port. Waiting for them lets the caller open it again straight away.
      await reader.cancel()
      await ended
    },
  })
}

/** Reads until the port is closed, or the device is gone. */
async function read(reader: ReadableStreamDefaultReader<Uint8Array>, received: (bytes: Uint8Array) => void) {
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) received(next.value)
  } catch {
    // A pulled plug ends the reading with an error: there is nothing more to read.
  } finally {
    reader.releaseLock()
  }
}
