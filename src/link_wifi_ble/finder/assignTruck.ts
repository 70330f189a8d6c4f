import { getAssetIDFromFob, getAssetNameFromID, getFobFromAssetID } from '../../config/lookups/assets.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { pickListedTruck } from '../../engine/motion/truck/listedTrucks.ts'
import { text } from '../../i18n/text.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getAssetListAdmin } from '../../server/lists/companyLists.ts'
import { loadTabletPair, pairingLine, saveTabletPairFile } from '../pairing/pairingFile.ts'
import { storeFobID } from '../pairing/unpair.ts'
import { dropGoneTrucks, type FoundTruck, finder, isWholeID } from './foundTrucks.ts'

export const disablePairButton = ({ truckID, deviceID }: FoundTruck) => truckID <= 0 || !isWholeID(deviceID)

export const pairedTruckName = () =>
  (tabletPair.assetID > 0 && getAssetNameFromID(tabletPair.assetID)) || 'None'

/** Pairs this tablet with the device and its truck. False, and nothing has changed, if the phone can't write the file. */
export async function savePairing({ deviceID, truckID }: FoundTruck): Promise<boolean> {
  const line = pairingLine({
    fobID: deviceID,
    assetID: truckID,
    pluginType: 'V2',
    pingMinutes: finderLogin.pingMinutes || 60,
    companyID: finderLogin.companyID || tabletPair.companyID,
    connectLoggedOut: finderLogin.connectLoggedOut || tabletPair.connectLoggedOut,
  })
  const isWritten = await saveTabletPairFile(line)
  if (isWritten) {
    showToast('Tablet has been paired', 'long')
    await loadTabletPair()
  } else void showMessage('Tablet paring failed!', 'TABLET PAIRING', 'Ok')
  return isWritten
}

/** The administrator says which truck the device sits in; the tablet is paired with both. */
export async function chooseTruckOf(device: FoundTruck): Promise<void> {
  if (!isWholeID(device.deviceID))
    return showMessage('Invalid Device ID or not specified.', 'INVALID DEVICE ID', 'Ok')
  const picked = await pickListedTruck('Choose an Asset', routeData.routeTractorID)
  if (!picked) return
  const truck = { truckID: picked.ID, truckName: picked.AN }
  if (!(await mayTake(truck.truckID, device.deviceID))) return
  // After a failure the page shows the device without a truck, so that the administrator can try again.
  if (!(await savePairing({ ...device, ...truck }))) return
  // The truck's old device sits in another truck now, or in none.
  for (const other of finder.trucks)
    if (other.truckID === truck.truckID) Object.assign(other, { truckID: -1, truckName: '' })
  Object.assign(device, truck)
  await storeFobID(device.deviceID, truck.truckID)
  dropGoneTrucks()
  void getAssetListAdmin()
}

async function mayTake(truckID: number, deviceID: string): Promise<boolean> {
  const fob = getFobFromAssetID(truckID)
  if (!fob) return true
  const owner = getAssetNameFromID(getAssetIDFromFob(fob))
  const question = text(
    "This truck is already paired? Are you sure you want to remove {0} from '{1}' and associate it with {2}? You may be affecting another truck.",
    fob,
    owner,
    deviceID,
  )
  return (await confirmMessage(question, 'RE-PAIRING TRUCK', ['Yes', 'No'])) === 1
}
