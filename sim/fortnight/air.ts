import { AsyncLocalStorage } from 'node:async_hooks'
import { metersBetween } from '../../src/platform/tracker/metersBetween.ts'
import type { SimulatedBluetoothLe, SimulatedLeDevice } from '../phone/bluetoothLe.ts'
import type { FarEnd, Line } from '../phone/line.ts'
import type { SerialFarDevice, SimulatedBluetoothSerial } from '../phone/links.ts'
import type { SimulatedWifi, SimulatedWifiNetwork } from '../phone/wifi.ts'
import type { PhoneNearby } from '../truck/devices/serial/protocol.ts'
import type { Spot } from '../truck/roads.ts'
import type { Truck } from '../truck/truck.ts'

type Rider = {
  radio: SimulatedBluetoothLe
  serial: SimulatedBluetoothSerial
  wifi?: SimulatedWifi
  spot: Spot
}

const REACH_METERS = 60

/** What comes over a line runs in the phone that has opened it: while that sleeps, its timers wait. */
const inItsPhone =
  (farEnd: FarEnd, opens?: (line: Line) => void): FarEnd =>
  (opened) => {
    const runs = AsyncLocalStorage.snapshot()
    const line: Line = {
      isOpen: opened.isOpen,
      say: (content) => runs(opened.say, content),
      hangUp: () => runs(opened.hangUp),
    }
    opens?.(line)
    return farEnd(line)
  }

/** The Bluetooth of one truck's device. It reaches the phones within 60 m, and talks to one phone at a time. */
export function airAround(truck: Truck, riders: () => Rider[]) {
  const hearers = new Set<SimulatedBluetoothLe>()
  let device: SimulatedLeDevice | undefined

  const isNear = ({ spot }: Rider) => metersBetween(spot, truck.state.spot) < REACH_METERS

  /** Every phone in reach hears the device now. If one phone is linked to it, only that one does. */
  function settle(): void {
    const near = riders().filter((rider) => device && isNear(rider))
    const talker = [...hearers].find((radio) => device && radio.isListeningTo(device.id))
    const wanted = new Set(near.map(({ radio }) => radio).filter((radio) => !talker || radio === talker))
    for (const radio of [...hearers]) if (!wanted.has(radio)) leave(radio)
    for (const radio of wanted) {
      if (hearers.has(radio)) continue
      hearers.add(radio)
      radio.comesNear(device!)
    }
  }

  function leave(radio: SimulatedBluetoothLe, id = device?.id): void {
    hearers.delete(radio)
    if (id) radio.goesAway(id)
  }

  const radio: Partial<SimulatedBluetoothLe> = {
    comesNear(newDevice) {
      device = newDevice
      settle()
    },
    goesAway(id) {
      device = undefined
      for (const one of [...hearers]) leave(one, id)
    },
    isListeningTo: (id) => [...hearers].some((one) => one.isListeningTo(id)),
    says(...what) {
      for (const one of hearers) one.says(...what)
    },
    loses(id) {
      for (const one of hearers) one.loses(id)
    },
  }
  const serial = serialAround(riders, isNear)
  const wifi = wifiAround(() => riders().filter(isNear))
  return {
    phones: { bluetoothLe: radio, bluetoothSerial: serial.antenna, wifi: wifi.antenna } as PhoneNearby,
    settle() {
      settle()
      serial.settle()
      wifi.settle()
    },
  }
}

/** The same for a device with a Wi-Fi of its own. */
function wifiAround(near: () => Rider[]) {
  const hearers = new Set<SimulatedWifi>()
  let network: SimulatedWifiNetwork | undefined

  function settle(): void {
    const wanted = new Set(near().flatMap(({ wifi }) => wifi ?? []))
    for (const one of hearers) if (network && !wanted.has(one)) one.goesAway(network.name)
    for (const one of wanted) if (network && !hearers.has(one)) one.comesNear(network)
    hearers.clear()
    if (network) for (const one of wanted) hearers.add(one)
  }
  const antenna: Pick<SimulatedWifi, 'comesNear' | 'goesAway'> = {
    comesNear(appeared) {
      const hosts = Object.entries(appeared.hosts ?? {}).map(([host, farEnd]) => [host, inItsPhone(farEnd)])
      network = { ...appeared, hosts: Object.fromEntries(hosts) }
      settle()
    },
    goesAway(name) {
      for (const one of hearers) one.goesAway(name)
      hearers.clear()
      network = undefined
    },
  }
  return { antenna, settle }
}

/** The same for a device that speaks over Bluetooth serial. The phones of all drivers are paired with it, and list it also where it is out of reach. */
function serialAround(riders: () => Rider[], isNear: (rider: Rider) => boolean) {
  const antenna: Pick<SimulatedBluetoothSerial, 'devices'> = { devices: [] }
  const phones = new Set<SimulatedBluetoothSerial>()
  const ends = new WeakMap<SerialFarDevice, SerialFarDevice>()
  const lines = new Map<SerialFarDevice, Line>()

  function settle(): void {
    const near = riders()
      .filter(isNear)
      .map(({ serial }) => serial)
    for (const { serial } of riders()) phones.add(serial)
    const talker = [...lines].find(([, line]) => line.isOpen())?.[0]
    for (const device of antenna.devices)
      for (const radio of phones) {
        const known = radio.devices.find(({ address }) => address === device.address)
        const isSame = known && ends.get(known) === device
        // It was moved to another truck.
        if (known && !isSame && device.isAway) continue
        const own = isSame ? known : pair(radio, device)
        // While one phone talks to the device, the others don't reach it.
        own.isAway = device.isAway || !near.includes(radio) || (talker !== undefined && talker !== own)
        if (own.isAway) lines.get(own)?.hangUp()
      }
  }

  function pair(radio: SimulatedBluetoothSerial, device: SerialFarDevice): SerialFarDevice {
    const own: SerialFarDevice = {
      ...device,
      farEnd: inItsPhone(device.farEnd, (line) => lines.set(own, line)),
    }
    ends.set(own, device)
    radio.devices = [...radio.devices.filter(({ address }) => address !== device.address), own]
    return own
  }

  return { antenna, settle }
}
