import type { Carrier } from '../carrier/carrier.ts'
import { WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { Cab } from './cab.ts'
import type { Make } from './devices/engineDevice.ts'

/** What a test asks for: `true` is the IOSiX. */
export type DeviceWish = boolean | Make

/** Where the carrier tells its phones another way to the device. */
const ROADS: Partial<Record<Make, object>> = {
  'OBD-II': { PendingEngineConnection: 1 },
  J1939: { PendingEngineConnection: 2 },
  'IOSiX Wi-Fi': { PendingEngineConnection: 3, UseWiFiDirect: 0 },
  'Wi-Fi Direct': { PendingEngineConnection: 3, UseWiFiDirect: 1 },
}

/** A phone gets onto its network only with a system that lets an app join one. */
export const usesAccessPoint = (make: Make) => make === 'IOSiX Wi-Fi' || make === 'Wi-Fi Direct'

export type Fitted = { vin: string; make: Make; serial: string }

/** The carrier has a device plugged into Truck 118, and tells its phones to link. What a test has set stays. */
export function equip(cab: Cab, carrier: Carrier, wish: true | Make): void {
  const { make, serial } = cab.fit(wish === true ? 'IOSiX' : wish)
  const chosen = carrier.holdings.settings
  learn(carrier, { vin: cab.truck.state.vin, make, serial })
  Object.assign(carrier.holdings.settings, chosen)
}

/** The carrier learns what is plugged into a truck. Its phones hear of it with their next settings. */
export function learn({ holdings }: Carrier, { vin, make, serial }: Fitted): void {
  // A device over Bluetooth serial is nobody's in particular.
  if (make !== 'OBD-II' && make !== 'J1939') holdings.assets.find(({ VIN }) => VIN === vin)!.FI = serial
  holdings.settings = { ...holdings.settings, ...WITH_ENGINE_DEVICES, ...ROADS[make] }
}
