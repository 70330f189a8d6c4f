import { takeTruck } from '../src/config/lookups/routeVehicle.ts'
import { MINUTE, SECOND } from '../src/core/text/units.ts'
import { saveRouteDetails } from '../src/papers/saveRouteDetails.ts'
import { engineHeard, hearing } from '../src/records/engine/engineHeard.ts'
import { engineLink } from '../src/records/engine/engineLink.ts'
import { simulatedDay } from './day.ts'

/** A driver off duty, whose phone has had a minute to find the truck's device. */
export async function linkedDay(wish: Parameters<typeof simulatedDay>[0] = {}) {
  const day = await simulatedDay({ engineDevice: true, ...wish })
  await day.time.passes(MINUTE)
  return day
}

export type Day = Awaited<ReturnType<typeof linkedDay>>

export const isLinked = () => engineHeard() === 'talks' && Date.now() - hearing.spokeAt < 2 * SECOND

/** Makes the phone's Bluetooth call each device by an id of its own, as a browser or an iPhone does. */
function usesOwnIds({ phone: { bluetoothLe: radio } }: Day): void {
  const { scan, connect, connectWhenNear, subscribe, write, disconnect } = radio
  const address = (id: string) => (id.startsWith('id-') ? id.slice(3) : '')
  radio.scan = (search, seen) => scan(search, (device) => seen({ ...device, id: `id-${device.id}` }))
  radio.connect = (id, ...rest) => connect(address(id), ...rest)
  radio.connectWhenNear = (id, ...rest) => connectWhenNear(address(id), ...rest)
  radio.subscribe = (id, ...rest) => subscribe(address(id), ...rest)
  radio.write = (id, ...rest) => write(address(id), ...rest)
  radio.disconnect = (id) => disconnect(address(id))
}

export async function becomesIPhone(day: Day): Promise<void> {
  const details = { ...(await day.phone.device.details()), platform: 'iPhone' as const }
  day.phone.device.details = async () => details
  engineLink.devices = []
  usesOwnIds(day)
}

/**
 * A browser can't search for devices. Its user picks one from a list, here the truck's. Some have their serial in `name`.
 */
export function becomesBrowser(day: Day, name = 'IOSiX ELD'): void {
  usesOwnIds(day)
  const picked = { id: `id-${day.device.address}`, name, signal: 0, advertised: Uint8Array.of() }
  Object.assign(day.phone.bluetoothLe, { scan: async () => undefined, choose: async () => picked })
  engineLink.devices = []
}

/** The driver takes another truck and tells the carrier. Otherwise its job list would give him the old one back. */
export async function ridesIn(truck: number): Promise<void> {
  takeTruck(truck)
  await saveRouteDetails()
}
