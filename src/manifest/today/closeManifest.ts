import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { build } from '../../core/build.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { forgetModem, getModemSNLen } from '../../link_wifi_ble/devices/nearDevices.ts'
import { deviceOfDriver } from '../../link_wifi_ble/devices/ownPairing.ts'
import { startIoSixConnection, stopIoSixConnection } from '../../link_wifi_ble/engineLink.ts'
import { IOSIX_WIFI } from '../../link_wifi_ble/linkState.ts'
import { checkDataForFMCSA } from '../../recording/required/requiredData.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'

const ADDRESS_LENGTH = 12

/** What the app makes of the manifest, once its page is gone. */
export function closeManifest({ isOtherTruck }: { isOtherTruck: boolean }): void {
  checkDataForFMCSA()
  void getTruckLogData()
  void getUnassignedDrivingFromLocal()
  if (isOtherTruck) void lookForItsDevice()
}

/** The phone lets go of the last truck's device. One that is paired to a truck stays with it, and so does this truck's. */
async function lookForItsDevice(): Promise<void> {
  if (tabletPair.assetID || deviceOfDriver() || (build.liteVer && getModemSNLen() === ADDRESS_LENGTH)) return
  await stopIoSixConnection()
  forgetModem()
  // Nothing else looks for one with a Wi-Fi of its own until the truck moves.
  if (getCurrentEngineConnection() === IOSIX_WIFI) await startIoSixConnection()
}
