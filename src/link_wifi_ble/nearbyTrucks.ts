import { getAssetIDFromFob, getAssetNameFromID } from '../config/lookups/assets.ts'
import { configText } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { MINUTE } from '../core/text/units.ts'
import { isDue } from '../engine/signsOfLife.ts'
import { engineLink, IOSIX, type TruckNearby } from '../records/engine/engineLink.ts'
import { hasDevice } from './ble/connection.ts'
import { scan } from './ble/scan.ts'
import { deviceOf, isIoSixName, isSecondGeneration, serialOf } from './devices/names.ts'

const search = record(() => ({ lastFindTrucksNearby: 0 }))

/** For pages that offer what is near: however often they are opened, the phone searches every two minutes at most. */
export async function findTrucksNearbyTimer(seconds: number): Promise<void> {
  if (!isDue(search.lastFindTrucksNearby, 2 * MINUTE)) return
  search.lastFindTrucksNearby = Date.now()
  await findTrucksNearby(seconds)
}

/** Lists the carrier's trucks anew whose engine devices are in reach. The list fills while the search runs. */
export async function findTrucksNearby(seconds = 10): Promise<void> {
  engineLink.trucksNearby = []
  // A device that the phone is connected to doesn't call out, and an older one only opens a Wi-Fi network.
  if (hasDevice())
    listTruck(serialOf(configText('MODEM_SN')), { isIoSix: engineLink.pluginDeviceType === IOSIX })
  for (const { sn } of engineLink.iOSixNetworks) if (!isSecondGeneration(sn)) listTruck(sn, { isIoSix: true })
  await scan(seconds, (heard) =>
    listTruck(deviceOf(heard).serial, { rssi: heard.signal, isIoSix: isIoSixName(heard.name) }),
  )
}

function listTruck(deviceID: string, heard: Pick<TruckNearby, 'rssi' | 'isIoSix'>): void {
  const truckID = getAssetIDFromFob(deviceID)
  if (truckID <= 0) return
  const known = engineLink.trucksNearby.find((truck) => truck.truckID === truckID)
  if (known) known.rssi = heard.rssi
  else engineLink.trucksNearby.push({ truckID, truckName: getAssetNameFromID(truckID), deviceID, ...heard })
}

/** The strongest signal first. Before it, what the phone needn't listen for. */
export const cmpTrucksNearby = (one: TruckNearby, other: TruckNearby): number =>
  strengthOf(other) - strengthOf(one)

const strengthOf = ({ rssi }: TruckNearby) => rssi ?? 0
