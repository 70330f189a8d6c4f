import { tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { parsePairing, saveTabletPairFile } from './pairingFile.ts'
import { NO_TRUCK, storeFobID } from './unpair.ts'

/** All six fields, a device's whole address, a truck and a company. */
const WHOLE_LINE = /^[^,]{12,},0*[1-9]\d*[^,]*,[^,]+,[^,]+,0*[1-9]\d*[^,]*,\n?[^,\n]/

/** Pairs the tablet anew, without a word to the driver. The line is one of the pairing file; half a line changes nothing. */
export async function pairTablet(line: string): Promise<void> {
  const pairing = WHOLE_LINE.test(line) ? parsePairing(line) : undefined
  if (!pairing) return
  // First, and in place of the old one: whenever the app ends, the tablet is paired. Where the phone can't keep the file,
  // the new one counts for this run.
  await saveTabletPairFile(line)
  Object.assign(tabletPair, pairing, { loaded: true })
  await storeFobID(pairing.fobID, NO_TRUCK)
  await storeFobID(pairing.fobID, pairing.assetID)
  void getAssetList({ force: true })
}
