import { shallowRef } from 'vue'
import { firstAssets } from '../carrier/company.ts'
import type { SimulatedPosition } from '../phone/senses.ts'
import { type EngineDevice, engineDevice, type Make, type SavedDevice } from './devices/engineDevice.ts'
import type { PhoneNearby } from './devices/serial/protocol.ts'
import { type SavedTruck, simulatedTruck, type Truck } from './truck.ts'

type PhoneInCab = PhoneNearby & { position: SimulatedPosition }
export type SavedCab = { truck: SavedTruck; make: Make; devices: Partial<Record<Make, SavedDevice>> }
export type Cab = ReturnType<typeof simulatedCab>

const [TRUCK_118, TRUCK_124] = firstAssets()
const SPARE_PT30 = 'D4CA6E7130F2'
const OLD_IOSIX = '41187'
const OTHER_OLD_IOSIX = '41502'
const WIRED_IOSIX = '98CDAC5E0377'
const OBD_ADAPTER = '115510473982'
const FRAMED = 'HEG0379104172'

/** Truck 118, with an engine device of each make in the glove box, not plugged in yet. Phones may come and go in it. */
export function simulatedCab(saved?: SavedCab) {
  let phone: PhoneInCab | undefined
  const truck = simulatedTruck((fix) => phone?.position.moveTo(fix), saved?.truck)
  const own = {
    IOSiX: engineDevice('IOSiX', TRUCK_118.FI, truck, saved?.devices.IOSiX),
    'IOSiX Wi-Fi': engineDevice('IOSiX Wi-Fi', OLD_IOSIX, truck, saved?.devices['IOSiX Wi-Fi']),
    'Wi-Fi Direct': engineDevice('Wi-Fi Direct', OTHER_OLD_IOSIX, truck, saved?.devices['Wi-Fi Direct']),
    USB: engineDevice('USB', WIRED_IOSIX, truck, saved?.devices.USB),
    PT30: engineDevice('PT30', SPARE_PT30, truck, saved?.devices.PT30),
    'OBD-II': engineDevice('OBD-II', OBD_ADAPTER, truck, saved?.devices['OBD-II']),
    J1939: engineDevice('J1939', FRAMED, truck, saved?.devices.J1939),
  }
  const make = shallowRef(saved?.make ?? 'IOSiX')
  const trucks: Truck[] = [truck]
  const devices: EngineDevice[] = Object.values(own)

  return {
    truck,
    get device(): EngineDevice {
      return own[make.value]
    },
    /** Plugs in the device of this make, in place of the one before. */
    fit(wanted: Make): EngineDevice {
      if (wanted !== make.value) own[make.value].unplug()
      make.value = wanted
      own[wanted].plugIn()
      return own[wanted]
    },
    /** This phone lies on the dashboard from now on. */
    carries(newPhone: PhoneInCab): void {
      phone = newPhone
      for (const one of trucks) one.livesOn()
      for (const device of devices) device.meets(phone)
    },
    /** Truck 124. Its device is in range until it is told to leave. */
    neighbourParks() {
      const other = simulatedTruck(() => undefined, {
        vin: TRUCK_124.VIN,
        odometerKm: 188_204.6,
        engineHours: 4310.5,
      })
      const device = engineDevice('IOSiX', TRUCK_124.FI, other)
      trucks.push(other)
      devices.push(device)
      if (phone) device.meets(phone)
      device.plugIn()
      return { truck: other, device }
    },
    /** Hours pass in a moment, out of the phone's reach. The trucks go on with what they do, and the devices store it. */
    passesUnheard(ms: number, time: { sleeps(ms: number): void }): void {
      const inRange = devices.filter(({ state }) => state.isInRange)
      for (const device of inRange) device.leavesRange()
      for (const one of trucks) one.runsAhead(ms)
      time.sleeps(ms)
      for (const device of inRange) device.comesInRange()
    },
    saved: (): SavedCab => ({
      truck: truck.saved(),
      make: make.value,
      devices: Object.fromEntries(Object.entries(own).map(([name, device]) => [name, device.saved()])),
    }),
  }
}
