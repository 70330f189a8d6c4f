// The engine devices that the truck finder has heard, and what it read from each.
import { getAssetIDFromFob, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { deviceOf, isIoSixName, isSameDevice } from '../devices/names.ts'

export type FoundTruck = {
  /** Empty while an entry made by hand has none. */
  deviceID: string
  /** -1 for none. */
  truckID: number
  truckName: string
  /** In dBm. */
  rssi: number
  lastTime: number
  /** Made by hand. */
  editDev: boolean
  /** When the finder last connected to it; 0 for never. */
  triedAt: number
  /** Empty when the engine told none. All three are absent until the device has been read. */
  vin?: string
  ignitionOn?: boolean
  odometer?: number
}

export const finder = record(() => ({
  trucks: [] as FoundTruck[],
  /** The same entries, in the order in which the page shows them. */
  trucksFound: [] as FoundTruck[],
  enableManualTruckAdd: false,
}))

/** A truck whose device isn't heard for this long has driven away. */
const GONE = 15 * SECOND
/** For an entry made by hand: weaker than any signal that is heard. */
const UNHEARD = -1000

const NEW = { truckID: -1, truckName: '', editDev: false, triedAt: 0 }

/** Server and link know a device only by its whole id. */
export const isWholeID = (deviceID: string) => /^[0-9A-F]{12}$/i.test(deviceID)

export function addATruckToList(heard: LeDevice): void {
  const { serial: deviceID } = deviceOf(heard)
  if (!isIoSixName(heard.name) || !deviceID) return
  const sighting = { rssi: heard.signal, lastTime: Date.now() }
  const known = finder.trucks.find((truck) => isSameDevice(truck.deviceID, deviceID))
  if (known) {
    Object.assign(known, sighting)
    return
  }
  const truckID = getAssetIDFromFob(deviceID)
  const truckName = truckID > 0 ? getAssetNameFromID(truckID) : ''
  finder.trucks.push({ ...NEW, deviceID, truckID, truckName, ...sighting })
}

export function addTruckManually(): void {
  finder.trucks.push({ ...NEW, deviceID: '', rssi: UNHEARD, lastTime: Date.now(), editDev: true })
  showTrucks()
}

/**
 * Adds the new trucks below those that are shown, the strongest signal first. What is shown keeps its place: a finger may
 * be on its way to it.
 */
export function showTrucks(): void {
  const { trucks, trucksFound } = finder
  const shown = trucksFound.filter((truck) => trucks.includes(truck))
  const news = trucks.filter((truck) => !shown.includes(truck))
  finder.trucksFound = [...shown, ...news.toSorted((one, other) => other.rssi - one.rssi)]
}

export function dropGoneTrucks(): void {
  finder.trucks = finder.trucks.filter(({ editDev, lastTime }) => editDev || !isDue(lastTime, GONE))
  showTrucks()
}

const SEARCHING = 'Searching'

/** What the page shows of an entry; a value that the engine hasn't told yet is still searched for. */
export const getTruckDetailsVin = ({ vin }: FoundTruck) => vin ?? SEARCHING

export function getTruckDetailsIgnition({ ignitionOn }: FoundTruck): string {
  if (ignitionOn === undefined) return SEARCHING
  return ignitionOn ? 'ON' : 'OFF'
}

export const getTruckDetailsOdometer = ({ odometer }: FoundTruck) =>
  odometer === undefined ? SEARCHING : `${odometer} Miles`
