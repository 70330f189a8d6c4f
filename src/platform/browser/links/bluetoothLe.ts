/*
 * Talks to Bluetooth Low Energy devices through the browser's Web Bluetooth interface. A device
 * enters the map of known ones when it is picked or recalled, and connecting, scanning and
 * requests find it there. Reads, writes and subscriptions wait in one shared queue and look up
 * their characteristic afresh, while a successful connect starts a new queue and puts the loss
 * handler in place. Failed connects and requests come back as refused results, not as exceptions.
 */
import type { BluetoothLe, Characteristic, LeDevice, LeFailure } from '../../links/bluetoothLe.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { turns } from '../../turns.ts'
import { listen } from '../events.ts'

/** TypeScript doesn't know these yet. */
type Remote = EventTarget & {
  value?: DataView
  readValue(): Promise<DataView>
  writeValueWithResponse(bytes: BufferSource): Promise<void>
  writeValueWithoutResponse(bytes: BufferSource): Promise<void>
  startNotifications(): Promise<void>
  stopNotifications(): Promise<void>
}
type Server = {
  connected: boolean
  connect(): Promise<void>
  disconnect(): void
  getPrimaryService(id: string | number): Promise<{ getCharacteristic(id: string | number): Promise<Remote> }>
}
type Peripheral = EventTarget & {
  id: string
  name?: string
  gatt: Server
  ongattserverdisconnected: (() => void) | null
  watchAdvertisements?(options: { signal: AbortSignal }): Promise<void>
}
type Advertisement = Event & { rssi?: number; manufacturerData: Map<number, DataView> }
type Bluetooth = {
  getAvailability(): Promise<boolean>
  getDevices?(): Promise<Peripheral[]>
  requestDevice(wish: object): Promise<Peripheral>
}

const RETRY_MS = 5000

export const hasBluetoothLe = 'bluetooth' in navigator
const radio = () => (navigator as unknown as { bluetooth: Bluetooth }).bluetooth

/**
 * The driver must pick a device in the browser's own list, which opens after a tap only. From then on the page may find that device again.
 */
export function browserBluetoothLe(): BluetoothLe {
  // Nothing removes an entry, so a device can be connected again by its id after a disconnect or a
  // loss.
  const known = new Map<string, Peripheral>()
  // An entry lives from a successful connect until the loss or a call of disconnect, whichever
  // comes first.
  const lost = new Map<string, () => void>()
  // The last strength heard per device. It outlives the scan, because `signal` is answered from
  // here and not by the radio.
  const signals = new Map<string, number>()
  // A device does one thing at a time: a second request meanwhile would fail.
  let inTurn = turns()

  async function choose({
    names,
    services,
  }: {
    names: string[]
    services: string[]
  }): Promise<LeDevice | undefined> {
    // The browser opens only those services that were named in this request. One left out here
    // makes getPrimaryService fail later, even on a connected device.
    const wish = {
      filters: names.map((namePrefix) => ({ namePrefix })),
      optionalServices: services.map(uuid),
    }
    // Closing the list without a choice rejects the promise, which counts here as no device.
    const device = await radio()
      .requestDevice(wish)
      .catch(() => undefined)
    if (!device) return undefined
    known.set(device.id, device)
    // Picking from the list brings no advertisement with it, so strength and advertised bytes stay
    // at their empty values.
    return { id: device.id, name: device.name ?? '', signal: 0, advertised: new Uint8Array() }
  }

  /** Some browsers remember the devices that the driver picked in an earlier run. */
  async function recall(): Promise<void> {
    // Where getDevices is missing, the whole chain gives undefined and the loop below has nothing
    // to do.
    const picked = await radio()
      .getDevices?.()
      .catch(() => undefined)
    for (const device of picked ?? []) known.set(device.id, device)
  }

  async function listenFor(device: Peripheral, seen: (device: LeDevice) => void, signal: AbortSignal) {
    // The listener is added before watching starts, so that the first advertisement isn't missed.
    // The same signal ends both.
    const stop = listen(device, ['advertisementreceived'], (event) => {
      const { rssi = 0, manufacturerData } = event as Advertisement
      signals.set(device.id, rssi)
      seen({ id: device.id, name: device.name ?? '', signal: rssi, advertised: bytesOf(manufacturerData) })
    })
    signal.addEventListener('abort', stop)
    // The caller doesn't wait for this promise, so a rejection is swallowed here. Without
    // watchAdvertisements the device simply stays unheard.
    await device.watchAdvertisements?.({ signal }).catch(() => undefined)
  }

  async function connect(id: string, onLost: () => void): Promise<Tried<void, LeFailure>> {
    // After a reload of the page the map is empty, though the browser may still remember the
    // device under this id.
    if (!known.has(id)) await recall()
    const device = known.get(id)
    if (!device) return refused('not found')
    try {
      await device.gatt.connect()
    } catch (fault) {
      return refused('failed', String(fault))
    }
    // Requests over the old connection may never be answered: the new ones don't wait for them.
    inTurn = turns()
    lost.set(id, onLost)
    // Assigned as a property, not added as a listener: connecting again replaces the handler, so
    // one loss isn't told twice.
    device.ongattserverdisconnected = () => {
      const tell = lost.get(id)
      lost.delete(id)
      tell?.()
    }
    return done(undefined)
  }

  async function disconnect(id: string): Promise<void> {
    // This must come before the disconnect below, whose event would otherwise find the callback
    // and report a wanted end as a loss.
    lost.delete(id)
    known.get(id)?.gatt.disconnect()
  }

  // Runs `act` on a characteristic once the requests before it are through. A missing service, a
  // missing characteristic and a failure in `act` itself all end as 'failed', with the browser's
  // text.
  const use = <Value>(
    id: string,
    { service, characteristic }: Characteristic,
    act: (remote: Remote) => Promise<Value>,
  ): Promise<Tried<Value, LeFailure>> =>
    inTurn(async () => {
      // Looked up inside the turn, since the connection can end while the request waits in the
      // queue.
      const gatt = known.get(id)?.gatt
      if (!gatt?.connected) return refused('not connected')
      try {
        const found = await gatt.getPrimaryService(uuid(service))
        return done(await act(await found.getCharacteristic(uuid(characteristic))))
      } catch (fault) {
        return refused('failed', String(fault))
      }
    })

  return {
    isEnabled: () => radio().getAvailability(),
    async scan({ seconds }, seen) {
      // The time runs from here, so whatever recall takes is part of the scan's seconds.
      const signal = AbortSignal.timeout(seconds * 1000)
      await recall()
      for (const device of known.values()) listenFor(device, seen, signal)
      // A signal that has already aborted fires no further event, and waiting for one would never
      // end.
      if (!signal.aborted) await new Promise((resolve) => signal.addEventListener('abort', resolve))
    },
    choose,
    connect,
    // Tries until it succeeds, five seconds after each failure, and tries again at once after a
    // loss. The returned function stops further attempts but leaves an existing connection open.
    connectWhenNear(id, connected, onLost) {
      let isWanted = true
      const attempt = async () => {
        if (!isWanted) return
        const result = await connect(id, () => {
          onLost()
          attempt()
        })
        // The stopper may have been called while connect was under way. A connection that comes
        // too late is therefore closed and not announced.
        if (!result.ok) setTimeout(attempt, RETRY_MS)
        else if (isWanted) connected()
        else disconnect(id)
      }
      attempt()
      return () => {
        isWanted = false
      }
    },
    disconnect,
    subscribe: (id, at, received) =>
      use(id, at, async (remote) => {
        // Listening starts before the notifications do, so the first value can't slip through.
        const stop = listen(remote, ['characteristicvaluechanged'], () => received(toBytes(remote.value!)))
        await remote.startNotifications()
        return () => {
          stop()
          // Stopping is a request like the others and waits its turn. Nobody hears its result, so
          // a lost connection at this point does no harm.
          void use(id, at, () => remote.stopNotifications())
        }
      }),
    read: (id, at) => use(id, at, async (remote) => toBytes(await remote.readValue())),
    write: (id, at, bytes, answer) =>
      use(id, at, (remote) =>
        answer === 'answered'
          ? remote.writeValueWithResponse(bytes as BufferSource)
          : remote.writeValueWithoutResponse(bytes as BufferSource),
      ),
    async signal(id) {
      // Compared with undefined because 0 is a possible entry: it is stored when an advertisement
      // carries no strength.
      const signal = signals.get(id)
      return signal === undefined ? refused('failed') : done(signal)
    },
  }
}

/** A browser wants a short id as a number, "fff0" as 0xfff0, and a long one as a text in small letters. */
const uuid = (id: string) => (id.length <= 8 ? Number.parseInt(id, 16) : id.toLowerCase())

/**
 * A DataView may show just a part of a larger buffer, hence offset and length. The slice makes a
 * copy that owns its bytes.
 */
const toBytes = ({ buffer, byteOffset, byteLength }: DataView) =>
  new Uint8Array(buffer, byteOffset, byteLength).slice()

/**
 * Puts the maker's number, low byte first, in front of its data: 0x1234 with the single byte 5
 * gives 0x34, 0x12, 5. Only the first entry of the map counts, and an empty map gives two zero
 * bytes.
 */
function bytesOf(manufacturerData: Map<number, DataView>): Uint8Array {
  const [[maker, data] = [0, new DataView(new ArrayBuffer())]] = manufacturerData
  return Uint8Array.of(maker & 255, maker >> 8, ...toBytes(data))
}
