/*
 * Plays the Bluetooth radio and the devices around it, all in memory. The state is a switch, the
 * devices in range and the open connections, each with its subscriptions. Devices that come near,
 * get lost in range or see the radio switched on are announced through one signal, which feeds
 * both running scans and connectWhenNear. A device must be in range before it can be connected,
 * and connected before it can be read, written or subscribed to.
 */
import { signal } from '../../src/core/signal.ts'
import type { BluetoothLe, Characteristic, LeDevice } from '../../src/platform/links/bluetoothLe.ts'
import { done, refused } from '../../src/platform/tried.ts'
import { toBytes } from './line.ts'

/** A device that the phone may find: it answers reads, hears writes, and says something on its own when told to. */
export type SimulatedLeDevice = LeDevice & {
  /** The only characteristics that a phone can subscribe or write to. Without this, all of them. */
  offers?: Characteristic[]
  read?(at: Characteristic): Uint8Array | undefined
  written?(at: Characteristic, bytes: Uint8Array): void
  disconnected?(): void
}

export type SimulatedBluetoothLe = BluetoothLe & {
  /** When it is switched off, all connections are lost. */
  on: boolean
  comesNear(device: SimulatedLeDevice): void
  goesAway(id: string): void
  /** The connection breaks, though the device stays in range. */
  loses(id: string): void
  isListeningTo(id: string): boolean
  /** The device notifies whoever subscribed. */
  says(id: string, at: Characteristic, content: string | Uint8Array): void
}

type Connection = { lost(): void; subscriptions: Map<string, (bytes: Uint8Array) => void> }

/**
 * Maps and comparisons need a text here, because two equal Characteristic objects are still
 * different keys.
 */
const keyOf = (at: Characteristic) => `${at.service} ${at.characteristic}`
export const isSamePlace = (one: Characteristic, other: Characteristic) => keyOf(one) === keyOf(other)

export function simulatedBluetoothLe(): SimulatedBluetoothLe {
  const near = new Map<string, SimulatedLeDevice>()
  const connections = new Map<string, Connection>()
  const advertised = signal<SimulatedLeDevice>()
  let isOn = true

  const isInReach = (id: string) => isOn && near.has(id)
  // An empty list of offers refuses everything; only a device without the list accepts all.
  const isOffered = (id: string, at: Characteristic) =>
    near.get(id)?.offers?.some((offered) => isSamePlace(offered, at)) ?? true

  function connect(id: string, lost: () => void): void {
    // Connecting again replaces the callback but keeps the subscriptions that are already there.
    connections.set(id, { lost, subscriptions: connections.get(id)?.subscriptions ?? new Map() })
  }

  function disconnect(id: string): void {
    // Only an existing connection is reported to the device, so a second call does nothing. The
    // app's own callback isn't called here; that is left to lose and goesAway.
    if (connections.delete(id)) near.get(id)?.disconnected?.()
  }

  function lose(id: string): void {
    // Taken out first, since disconnect removes the entry that holds the callback.
    const connection = connections.get(id)
    disconnect(id)
    connection?.lost()
  }

  return {
    get on() {
      return isOn
    },
    set on(wanted) {
      // Set before the connections are lost, so that a callback which tries to connect again is
      // refused.
      isOn = wanted
      if (isOn) for (const device of near.values()) advertised.emit(device)
      else for (const id of [...connections.keys()]) lose(id)
    },
    comesNear(device) {
      near.set(device.id, device)
      if (isOn) advertised.emit(device)
    },
    goesAway(id) {
      const connection = connections.get(id)
      disconnect(id)
      // The device must still be in range for disconnect to tell it, and be gone before the app
      // hears of the loss.
      near.delete(id)
      connection?.lost()
    },
    loses(id) {
      lose(id)
      // This lets a connectWhenNear that is still wanted connect again.
      if (isInReach(id)) advertised.emit(near.get(id)!)
    },
    isListeningTo: (id) => Boolean(connections.get(id)?.subscriptions.size),
    says: (id, at, content) => connections.get(id)?.subscriptions.get(keyOf(at))?.(toBytes(content)),

    isEnabled: async () => isOn,
    async scan({ seconds }, seen) {
      // A device that is connected doesn't advertise.
      const tell = ({ id, name, signal, advertised }: LeDevice) =>
        connections.has(id) || seen({ id, name, signal, advertised })
      // As on a real phone, the first result comes only after this call has returned.
      await Promise.resolve()
      if (isOn) for (const device of [...near.values()]) tell(device)
      const stop = advertised.on(tell)
      await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
      stop()
    },
    async connect(id, lost) {
      if (!isInReach(id)) return refused('not found')
      connect(id, lost)
      return done(undefined)
    },
    connectWhenNear(id, connected, lost) {
      let isWanted = true
      const begin = () => {
        // The microtask can't be withdrawn, so isWanted also stops a begin that was queued before
        // the caller gave up.
        if (!isWanted || !isInReach(id) || connections.has(id)) return
        connect(id, lost)
        connected()
      }
      // Even for a device already in range, connected runs only after the caller has its stop
      // function. That function ends the waiting but leaves an open connection alone.
      queueMicrotask(begin)
      const stop = advertised.on(begin)
      return () => {
        isWanted = false
        stop()
      }
    },
    disconnect: async (id) => disconnect(id),
    async subscribe(id, at, received) {
      const subscriptions = connections.get(id)?.subscriptions
      if (!subscriptions) return refused('not connected')
      if (!isOffered(id, at)) return refused('failed')
      subscriptions.set(keyOf(at), received)
      return done(() => {
        // A newer subscription to the same characteristic has replaced this one and must survive
        // its end.
        if (subscriptions.get(keyOf(at)) === received) subscriptions.delete(keyOf(at))
      })
    },
    async read(id, at) {
      if (!connections.has(id)) return refused('not connected')
      const value = near.get(id)?.read?.(at)
      // An empty array is still a value and succeeds; only undefined fails.
      return value ? done(value) : refused('failed')
    },
    async write(id, at, bytes) {
      if (!connections.has(id)) return refused('not connected')
      if (!isOffered(id, at)) return refused('failed')
      near.get(id)?.written?.(at, bytes)
      return done(undefined)
    },
    async signal(id) {
      return connections.has(id) ? done(near.get(id)!.signal) : refused('not connected')
    },
  }
}
