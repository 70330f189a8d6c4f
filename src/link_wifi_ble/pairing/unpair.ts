/*
 * Unpairs the tablet from its truck once the driver has confirmed, and tells the carrier which
 * truck a device sits in. The carrier is told first, then the pairing on the phone is removed, and
 * at last the lists of trucks are brought up to date.
 */
import { build } from '../../core/build.ts'
import { STORE_FOB_ID } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { text } from '../../i18n/text.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetListAdmin, whoPairs } from '../../server/lists/companyLists.ts'
import { request } from '../../server/request.ts'
import { dropGoneTrucks } from '../finder/foundTrucks.ts'
import { removeTabletPair } from './pairingFile.ts'

type Truck = { deviceID: string; truckID: number; truckName: string }

/** Tells the carrier that the device sits in no truck any more. */
export const NO_TRUCK = -100

/** Tells the carrier which truck has the device. If that fails, a message says so, and the tablet goes on all the same. */
export async function storeFobID(FOBID: string, ASSETID: number): Promise<void> {
  // `whoPairs()` is spread after `DST`, so a `DST` of its own would replace the 0. The pairing
  // goes along only while the tablet has a truck.
  const fields = {
    DST: 0,
    ...whoPairs(),
    FOBID,
    ASSETID,
    SELF_DEVICEDETAILS: build.truckFinderID,
    ...(tabletPair.assetID ? { TABLET_PAIR: { ...tabletPair } } : {}),
  }
  const reply = await request(STORE_FOB_ID, fields, { timeoutMs: 30 * SECOND })
  if (reply.ok) deviceLog(`storeFobID: ${JSON.stringify(reply.value)}`)
  else void showMessage('Failed storing the Asset Identifier.', 'STORE ASSETID', 'Ok')
}

export async function askToUnpairTablet(truck: Truck): Promise<void> {
  // Both ids must be set and differ: 42 on a tablet paired to 41 brings the longer question, 0 on
  // either side the plain one.
  const isOther = tabletPair.assetID && truck.truckID && truck.truckID !== tabletPair.assetID
  const question = isOther
    ? 'You are unpairing a different truck than what you have paired are sure you want to Unpair truck {0}?'
    : 'Are you sure you want to Unpair truck {0}?'
  if ((await confirmMessage(text(question, truck.truckName), 'UNPAIR TRUCK', ['Yes', 'No'])) !== 1) return

  // Must come before the removal, which sets `assetID` to 0: the request would then go out without
  // `TABLET_PAIR`.
  await storeFobID(truck.deviceID, NO_TRUCK)
  await removeTabletPair()
  Object.assign(truck, { truckID: 0, truckName: '' })
  dropGoneTrucks()
  showToast('Tablet has been unpaired', 'long')
  void getAssetListAdmin()
}
