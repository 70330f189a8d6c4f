import { tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { loadTabletPair, parsePairing, saveTabletPairFile } from './pairingFile.ts'
import { storeFobID, unPairTablet } from './unpair.ts'

/** All six fields, a device's whole address, a truck and a company. */
const WHOLE_LINE = /^[^,]{12,},0*[1-9]\d*[^,]*,[^,]+,[^,]+,0*[1-9]\d*[^,]*,\n?[^,\n]/

/** Pairs the tablet anew, without a word to the driver. The line is one of the pairing file; half a line changes nothing. */
export async function pairTablet(line: string): Promise<void> {
  const pairing = WHOLE_LINE.test(line) ? parsePairing(line) : undefined
  if (!pairing) return
  Object.assign(tabletPair, pairing)
  await unPairTablet(pairing.fobID)
  await storeFobID(pairing.fobID, pairing.assetID)
  // The carrier has the pairing now: it counts also where the phone can't keep the file.
  Object.assign(tabletPair, pairing, { loaded: true })
  void getAssetList({ force: true })
  if (await saveTabletPairFile(line)) await loadTabletPair()
}
