import { createApp, watchEffect } from 'vue'
import { browserTrackerStore } from '../src/platform/browser/storage/trackerStore.ts'
import type { BluetoothLe, LeDevice } from '../src/platform/links/bluetoothLe.ts'
import type { Http } from '../src/platform/links/http.ts'
import type { Network } from '../src/platform/links/network.ts'
import type { Phone } from '../src/platform/phone.ts'
import { positionTracker } from '../src/platform/tracker/tracker.ts'
import { oneServerFor } from './carrier/oneServer.ts'
import { simulatedBluetoothLe } from './phone/bluetoothLe.ts'
import { deskConference } from './phone/deskConference.ts'
import { simulatedNetwork } from './phone/handset.ts'
import { leadsToInternet } from './phone/http.ts'
import { simulatedBluetoothSerial, simulatedSockets, simulatedUsbSerial } from './phone/links.ts'
import { receiptPrinter } from './phone/receiptPrinter.ts'
import { simulatedPosition } from './phone/senses.ts'
import { type SimulatedWifi, simulatedUsbDrive, simulatedWifi, simulatedWifiDirect } from './phone/wifi.ts'
import { type Cab, simulatedCab } from './truck/cab.ts'
import { additiveDoser } from './truck/devices/serial/additiveDoser.ts'
import { weightScale } from './truck/devices/serial/weightScale.ts'
import { usesAccessPoint } from './truck/equip.ts'
import { pageClock } from './truck/pageClock.ts'
import TruckStrip from './truck/TruckStrip.vue'

declare global {
  /** The simulated world, for tests in a browser and for the browser's console. */
  var world: ReturnType<typeof openWorld>
}

/** Puts the browser's phone into a simulated truck. A person drives the truck with the strip beside the page. */
export function simulatedWorld(phone: Phone): Phone {
  oneServerFor(location.host)
  globalThis.world = openWorld()
  const { network, position, bluetoothLe, bluetoothSerial, wifi, wifiDirect, sockets } = world
  const { usbSerial, usbDrive, printer, cab, clock, accessories } = world
  const http = over(network, wifi, phone.http)
  const strip = document.createElement('div')
  document.body.after(strip)
  const extras = { printer, drive: usbDrive, accessories, radio: bluetoothSerial }
  createApp(TruckStrip, { cab, network, clock, ...extras }).mount(strip)
  return {
    ...phone,
    network,
    http,
    position,
    bluetoothLe,
    bluetoothSerial,
    wifi,
    wifiDirect,
    sockets,
    usbSerial,
    device: {
      ...phone.device,
      // The truck's device may need a phone that joins its network by itself. Android does so up to version 9.
      details: async () => ({
        ...(await phone.device.details()),
        ...(usesAccessPoint(cab.device.make) && ({ platform: 'Android', version: '9' } as const)),
      }),
    },
    usbDrive,
    conference: deskConference(network),
    backgroundPosition: positionTracker({ ...phone, network, http, position, store: browserTrackerStore() }),
  }
}

function openWorld() {
  const clock = pageClock()
  const wifi = simulatedWifi()
  const facilities = {
    position: simulatedPosition(),
    bluetoothLe: simulatedBluetoothLe(),
    bluetoothSerial: simulatedBluetoothSerial(),
    wifi,
    wifiDirect: simulatedWifiDirect(),
    sockets: simulatedSockets(wifi),
    usbSerial: simulatedUsbSerial(),
    network: simulatedNetwork(),
    usbDrive: simulatedUsbDrive(),
  }
  const printer = receiptPrinter()
  facilities.bluetoothLe.comesNear(printer.device)
  const cab = lastingCab()
  cab.carries(facilities)
  // The carrier hasn't paired the spare PT30 with a truck: the driver picks it, as in a browser's chooser.
  watchEffect(() => {
    const radio = facilities.bluetoothLe
    radio.choose = cab.device.make === 'PT30' ? ({ names }) => firstNamed(radio, names) : undefined
  })
  const accessories = { 'Additive tank': additiveDoser(), 'Weight scale': weightScale() }
  return { ...facilities, printer, clock, cab, truck: cab.truck, accessories }
}

async function firstNamed(radio: BluetoothLe, names: string[]): Promise<LeDevice | undefined> {
  const heard: LeDevice[] = []
  await radio.scan({ seconds: 0, services: [] }, (device) => heard.push(device))
  return heard.find((device) => names.some((name) => device.name.startsWith(name)))
}

const CAB = 'simulated truck'

/** The truck outlasts a reload of the page: its place, its odometer and its device's history. */
function lastingCab(): Cab {
  const saved = localStorage.getItem(CAB)
  const cab = simulatedCab(saved ? JSON.parse(saved) : undefined)
  if (!saved) cab.fit('IOSiX')
  cab.truck.keepsUpWithClock()
  window.addEventListener('pagehide', () => localStorage.setItem(CAB, JSON.stringify(cab.saved())))
  return cab
}

/**
 * Where the simulated phone has no internet, no request gets through. The cookie tells the carrier the page's clock, which
 * the strip can change.
 */
const over = (network: Network, wifi: SimulatedWifi, http: Http): Http =>
  new Proxy(http, {
    get(target, name: keyof Http) {
      if (!leadsToInternet(network, wifi))
        return async () => ({ ok: false, why: 'no answer', status: 0, detail: 'No network' })
      // biome-ignore lint/suspicious/noDocumentCookie: the other way to set one is asynchronous
      document.cookie = `now=${Date.now()}; path=/`
      return target[name]
    },
  })
