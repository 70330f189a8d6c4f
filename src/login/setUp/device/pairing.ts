/*
 * Finds engine devices, pairs one with today's truck and then tries the connection. An id reaches
 * `pair` from the typed field, from the list of near devices or from a browser's chooser. `pair`
 * stores the device, enters it for the truck, tells the driver and ends in `tryConnection`, whose
 * result shows in `deviceStep.attempt`. Before a new pairing the running attempt is cancelled, so
 * that its timer can't report on the former device.
 */
import {
  getCurrentEngineConnection,
  IOSIX_BLE,
  IOSIX_WIFI,
  NO_DEVICE,
} from '../../../config/facts/engineDevice.ts'
import { setFobIDForAssetID } from '../../../config/lookups/assets.ts'
import { pickFrom } from '../../../config/lookups/pickers.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { unpairTruck } from '../../../engine/indicators/linkPrompts.ts'
import { text } from '../../../i18n/text.ts'
import { chooseDevice } from '../../../link_wifi_ble/ble/chooser.ts'
import { listenForDevices } from '../../../link_wifi_ble/ble/presence.ts'
import { addressOf, isSecondGeneration, nameOf } from '../../../link_wifi_ble/devices/names.ts'
import { findOldDevices, iosixNear, storeModem } from '../../../link_wifi_ble/devices/nearDevices.ts'
import { keepPairing } from '../../../link_wifi_ble/devices/ownPairing.ts'
import { closeLinks, linkNow } from '../../../link_wifi_ble/keepLink.ts'
import { hasChooser, linkState } from '../../../link_wifi_ble/linkState.ts'
import { takeRoad } from '../../../link_wifi_ble/road.ts'
import { wifiControl } from '../../../link_wifi_ble/wifi/wifiControl.ts'
import { pairingReport } from '../../../records/engine/pairingReport.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { quickSetup } from '../quickSetup.ts'
import { beginAttempt, cancelPluginConnection, deviceStep } from './connection.ts'

/** Begins to look for devices when the page opens, so that the list is there when the driver asks for it. */
export function lookAround(): void {
  // A driver without an engine device needs no search, and his links are left alone.
  if (getCurrentEngineConnection() === NO_DEVICE) return
  closeLinks()
  void searchAround()
}

const searchAround = () => Promise.all([findOldDevices(), listenForDevices()])

async function searchWithWifiOn(): Promise<void> {
  // If the Wi-Fi can't be switched on, the Bluetooth search is skipped as well.
  if ((await wifiControl.setWifiEnabled(true)).ok) await searchAround()
}

/** Pairs today's truck with the engine device whose id the driver has typed. */
export async function pairTyped(): Promise<void> {
  // Checked before `beginPairing`, so that an empty field neither ends a running attempt nor
  // closes a link.
  if (!typedId()) return tellMissingId()
  beginPairing()
  await pair(typedId())
}

/** Pairs today's truck with one of the engine devices in range. */
export async function pairFromList(): Promise<void> {
  if (hasChooser()) return pairChosen()
  beginPairing()
  // The search that `beginPairing` starts isn't awaited. The list holds what was heard earlier,
  // which is why `lookAround` runs when the page opens.
  await pairFound(iosixNear().map(({ serial }) => serial))
}

function beginPairing(): void {
  cancelPluginConnection()
  closeLinks()
  void searchWithWifiOn()
}

/** Removes all but digits and capitals from the typed id, also in the field. */
function typedId(): string {
  deviceStep.deviceID = deviceStep.deviceID.replace(/[^0-9A-Z]/g, '')
  return deviceStep.deviceID
}

const tellMissingId = () =>
  showMessage('You must enter or search for a Plugin ID to Pair with your truck.', 'PAIRING PLUGIN', 'Close')

async function pairFound(serials: string[]): Promise<void> {
  if (serials.length === 1) return pair(serials[0], { isOnlyOne: true })
  if (serials.length > 1) {
    const chosen = await pickFrom(serials, 'Choose a Plugin', serials[0])
    return chosen === undefined ? undefined : pair(chosen)
  }
  const message =
    'We could not find a plugin in range. \n\nMake sure that the plugin is connected to your truck and has power, then try again.'
  await showMessage(message, 'NO PLUGINS FOUND', 'Close')
  // Searches again after the message, so that another try can find a device that has got power
  // meanwhile.
  void searchWithWifiOn()
}

/** A browser may not tell the chosen device's serial. Then it can be tried, but not paired. */
async function pairChosen(): Promise<void> {
  cancelPluginConnection()
  // Compared after the chooser closes: if the choice is still the same object, or there is none,
  // nothing new was chosen and nothing is paired.
  const before = linkState.chosenByDriver
  await chooseDevice()
  const chosen = linkState.chosenByDriver
  if (!chosen || chosen === before) return
  if (chosen.serial) await pair(chosen.serial)
  else beginAttempt()
}

/**
 * A short id that was typed or picked from several stores no address and switches to Wi-Fi. If it
 * was the only one in range, its address is stored and the family and road stay as they are. A
 * second-generation id gets an address and Bluetooth either way.
 */
async function pair(id: string, { isOnlyOne = false } = {}): Promise<void> {
  const isSecond = isSecondGeneration(id)
  deviceStep.deviceID = id
  Object.assign(pairingReport, { fobIDAssign: id, fobIDTruck: routeData.routeTractorID })
  storeModem({ name: nameOf(id), serial: id, address: isSecond || isOnlyOne ? addressOf(id) : '' })
  void keepPairing(id)
  if (isSecond || !isOnlyOne) {
    quickSetup.selectedPlugin = isSecond ? IOSIX_BLE : IOSIX_WIFI
    void takeRoad(isSecond ? 'Bluetooth LE' : 'access point')
  }
  setFobIDForAssetID(routeData.routeTractorID, id)
  // Linking begins while the message is open. The attempt starts after it is closed and sets the
  // revolutions to 0, so only what the engine says from then on counts.
  void linkNow()
  const message = text(
    'Pairing {0} with your truck.\n\nWe will now connect to the plugin make sure your truck is started.',
    id,
  )
  await showMessage(message, 'PAIRING PLUGIN', 'Close')
  await tryConnection()
}

/** Tries the connection again after a failure, without another pairing. */
export async function tryConnection(): Promise<void> {
  if (typedId()) beginAttempt()
  else await tellMissingId()
}

export async function unpairTruckQS(): Promise<void> {
  cancelPluginConnection()
  // If the truck wasn't unpaired, for example because the driver said No, the pairing and the
  // links stay.
  if (!(await unpairTruck())) return
  await keepPairing('')
  closeLinks()
}
