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
  'IOSiX Wi-Fi': { PendingEngineConnection: 3 },
}

/** The carrier has a device plugged into Truck 118, enters it in its list and tells its phones to link. What a test has set stays. */
export function equip(cab: Cab, { holdings }: Carrier, wish: true | Make): void {
  const { make, serial } = cab.fit(wish === true ? 'IOSiX' : wish)
  const road = ROADS[make]
  // A device over Bluetooth serial is nobody's in particular.
  if (make !== 'OBD-II' && make !== 'J1939')
    holdings.assets.find(({ VIN }) => VIN === cab.truck.state.vin)!.FI = serial
  holdings.settings = { ...WITH_ENGINE_DEVICES, ...road, ...holdings.settings }
}
