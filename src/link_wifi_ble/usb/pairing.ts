import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { getCompanyID, getLoginStatus } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { pickListedTruck } from '../../engine/motion/truck/listedTrucks.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { cableNoticed } from '../../location/coDriver.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { isPairedOverUsb, tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetListAdmin } from '../../server/lists/companyLists.ts'
import { loadTabletPair, pairingLine, saveTabletPairFile } from '../pairing/pairingFile.ts'
import { storeFobID } from '../pairing/unpair.ts'
import { leaveTruck, usb } from './serial.ts'

const question = record(() => ({ showPairTruck: false }))

/**
 * Runs every minute. A tablet that is paired over USB counts as in the truck while the device talks. If the tablet isn't
 * paired yet, the driver is asked which truck it is in.
 */
export async function checkPairingFromSerial(): Promise<void> {
  // An administrator looks at other trucks: a silent cable must not end that link.
  if (!phone.usbSerial || appState.adminMode) return
  const isTalking = !isDue(engineLink.lastSerialMsg, 10 * SECOND)
  if (isPairedOverUsb()) {
    if (isTalking) cableNoticed.emit('talks')
    else leaveTruck()
  }
  const isUnpaired = usb.serialDeviceID !== '' && build.vexaeld === 2 && !tabletPair.assetID
  // Without a driver there is no carrier to pair it for.
  if (!getLoginStatus() || !isTalking || !isUnpaired || question.showPairTruck) return
  question.showPairTruck = true
  try {
    await offerPairing()
  } finally {
    question.showPairTruck = false
  }
}

async function offerPairing(): Promise<void> {
  const { answer } = raisePrompt({
    title: 'PAIR TO PLUGIN',
    msg: 'You are using a connected ELD you have not yet paired it to a vehicle. Select from the following list.',
    buttons: ['Pair Now'],
  })
  if ((await answer).button !== 1) return
  const truck = await pickListedTruck(`Choose a ${getVehicleType()}`)
  // The question may have stood for long: by now the cable may lead to another truck's device.
  const fobID = usb.serialDeviceID
  if (!truck) return
  const assetID = truck.ID
  const none = { pingMinutes: 0, connectLoggedOut: 0 }
  const line = pairingLine({ fobID, assetID, pluginType: 'S', companyID: getCompanyID(), ...none })
  if (!(await saveTabletPairFile(line))) return showMessage('Tablet paring failed!', 'TABLET PAIRING', 'Ok')
  await loadTabletPair()
  takeTruck(assetID)
  routeSaveWished.emit()
  await storeFobID(fobID, assetID)
  void getAssetListAdmin()
}
