import type { Carrier } from '../carrier/carrier.ts'
import { WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { Cab } from './cab.ts'
import type { Make } from './devices/engineDevice.ts'

/** The engine device that a test wants in the truck. `true` stands for the IOSiX. */
export type DeviceWish = boolean | Make

/** The carrier's settings by which its phones link to these makes. All others are linked over Bluetooth LE. */
export const ROADS: Partial<Record<Make, object>> = {
  'OBD-II': { PendingEngineConnection: 1 },
  J1939: { PendingEngineConnection: 2 },
  'IOSiX Wi-Fi': { PendingEngineConnection: 3, UseWiFiDirect: 0 },
  'Wi-Fi Direct': { PendingEngineConnection: 3, UseWiFiDirect: 1 },
}

/** The phone must join this device's own Wi-Fi. For that it needs a system that lets an app join a network. */
export const usesAccessPoint = (make: Make) => make === 'IOSiX Wi-Fi' || make === 'Wi-Fi Direct'

/** The carrier's list names no device that is reached over Bluetooth serial. */
export const isListed = (make: Make) => make !== 'OBD-II' && make !== 'J1939'

export type Fitted = { vin: string; make: Make; serial: string }

/** Plugs a device into Truck 118, and has the carrier tell its phones to link. Settings that the test has made stay. */
export function equip(cab: Cab, carrier: Carrier, wish: true | Make): void {
  const { make, serial } = cab.fit(wish === true ? 'IOSiX' : wish)
  const chosen = carrier.holdings.settings
  learn(carrier, { vin: cab.truck.state.vin, make, serial })
  Object.assign(carrier.holdings.settings, chosen)
}

/** The carrier learns what is plugged into a truck. Its phones hear of it with their next settings. */
export function learn({ holdings }: Carrier, { vin, make, serial }: Fitted): void {
  if (isListed(make)) holdings.assets.find(({ VIN }) => VIN === vin)!.FI = serial
  holdings.settings = { ...holdings.settings, ...WITH_ENGINE_DEVICES, ...ROADS[make] }
}
