import { tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { parsePairing, saveTabletPairFile } from './pairingFile.ts'
import { NO_TRUCK, storeFobID } from './unpair.ts'

/** All six fields, with a device's whole address, a truck and a company: "98CDAC5E0118,41,V2,30,7,600000". */
const WHOLE_LINE = /^[^,]{12,},0*[1-9]\d*[^,]*,[^,]+,[^,]+,0*[1-9]\d*[^,]*,\n?[^,\n]/

/** Pairs the tablet anew, without a word to the driver. `line` is one of the pairing file; half a line changes nothing. */
export async function pairTablet(line: string): Promise<void> {
  const pairing = WHOLE_LINE.test(line) ? parsePairing(line) : undefined
  if (!pairing) return
  // The new file replaces the old one first, so the tablet is paired whenever the app ends. If the phone can't write the
  // file, the new pairing counts until the app ends.
  await saveTabletPairFile(line)
  Object.assign(tabletPair, pairing, { loaded: true })
  await storeFobID(pairing.fobID, NO_TRUCK)
  await storeFobID(pairing.fobID, pairing.assetID)
  void getAssetList({ force: true })
}
