import { IOSIX_WIFI, NO_DEVICE } from '../../../config/facts/engineDevice.ts'
import { type Settings, storeSettings } from '../../../config/settings.ts'
import { removeTabletPair } from '../../../link_wifi_ble/pairing/pairingFile.ts'
import { getAssetList } from '../../../server/lists/companyLists.ts'
import { quickSetup } from '../quickSetup.ts'

const FORGOTTEN: Settings = { MODEM_NAME: '', MODEM_ADDRESS: '', MODEM_SN: '' }

/** Stores the family of engine devices that the driver has picked. The phone forgets the last device, unless the new family is Wi-Fi. */
export async function saveEngineFamily(family: number): Promise<void> {
  const keepsDevice = family === IOSIX_WIFI
  quickSetup.selectedPlugin = family
  await storeSettings({ ENABLE_ENGINE_CONNECTION: family, ...(keepsDevice ? {} : FORGOTTEN) })
  if (family !== NO_DEVICE) return
  await removeTabletPair()
  void getAssetList({ force: true })
}
