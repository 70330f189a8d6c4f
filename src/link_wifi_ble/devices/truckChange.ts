import {
  getCurrentEngineConnection,
  IOSIX_BLE,
  IOSIX_WIFI,
  isConfirmTruckChange,
} from '../../config/facts/engineDevice.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { getAssetIDFromFob, getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { linkedEngine, whoseEngine } from '../../config/lookups/whoseEngine.ts'
import { configText, noteSettings } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { startAccelerometerMotionCheck } from '../../engine/motion/sensors.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { closeLinks } from '../keepLink.ts'
import { wiFiOnly } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { giveWifiToDevice, giveWifiToInternet } from '../wifiTurns.ts'
import { isSameDevice, isSecondGeneration, nameOf } from './names.ts'
import { forgetLastDevice, iosixNear, storeModem } from './nearDevices.ts'
import { takePairingAlong } from './ownPairing.ts'

/** The route has another truck: the phone lets go of the last one's device, and looks for this one's. */
export async function followTruck({ before, now }: { before: number; now: number }): Promise<void> {
  takePairingAlong()
  if (now === 0 || isSitting() || isInTruck(before)) return
  closeLinks()
  forgetEngine()
  forgetLastDevice()
  // The phone leaves the last device's Wi-Fi before it looks for this one's.
  await giveWifiToInternet()
  await giveWifiToDevice()
}

/**
 * What the carrier has chosen. Bluetooth LE and the device's Wi-Fi count as one: the app changes between them by itself.
 */
const chosenRoad = () => `${Math.min(getCurrentEngineConnection(), IOSIX_WIFI)} ${wiFiOnly()}`
const followed = record<{ road?: string }>(() => ({}))

/** Call when new settings have come. If the carrier has chosen another road, the link over the old one ends. */
export async function followRoad({ occasion }: { occasion: string }): Promise<void> {
  // The truck may have got another device as well: the carrier's list tells.
  if (occasion !== 'start') await getAssetList()
  const last = followed.road
  followed.road = chosenRoad()
  if (occasion === 'start' || last === undefined || last === followed.road) return
  closeLinks()
  await giveWifiToInternet()
  await giveWifiToDevice()
}

/** Forgets what the last truck's engine told: it would go to the carrier as this truck's. */
function forgetEngine(): void {
  Object.assign(obdData, { lastVIN: '', lastTruckDistance: -1, engineHours: 0, currEngineHours: 0 })
  noteSettings({ LAST_TRUCK_DISTANCE: 0 })
}

/**
 * The chosen device stays: the tablet is paired to its truck, or the driver has paired the device with this truck. The
 * lite edition keeps every device of the second generation.
 */
const isSitting = () =>
  tabletPair.assetID !== 0 || (build.liteVer === 1 && isSecondGeneration(configText('MODEM_SN')))

/**
 * Whether the device sits in the truck that the driver has just taken. If nobody knows, it counts as sitting in the first
 * truck that he names, but not in the next one as well.
 */
function isInTruck(before: number): boolean {
  const whose = whoseEngine(
    engineHeard() !== 'none' ? linkedEngine() : { serial: configText('MODEM_SN'), vin: '' },
  )
  return whose === 'his' || (before === 0 && whose === 'unknown')
}

/** `declined`: devices that the driver didn't want. He isn't asked about them again until his usual device talks. */
const question = record<{ open?: RaisedPrompt; declined: string[] }>(() => ({ declined: [] }))

/** Offers the change to another truck whose device is near while the usual one is silent. */
export async function checkTruckInRange(): Promise<void> {
  if (appState.adminMode) return
  // A truck's own tablet knows its device. It also feels how long the truck has stood.
  if (tabletPair.fobID) {
    storeModem({ name: tabletPair.fobID, serial: tabletPair.fobID })
    startAccelerometerMotionCheck()
  }
  if (engineHeard() === 'talks') {
    question.declined = []
    return question.open?.withdraw()
  }
  const other = otherInRange()
  if (!other || !isConfirmTruckChange() || question.open) return

  question.open = askForChange(other)
  const { button } = await question.open.answer
  question.open = undefined
  if (button === 1) changeTo(other)
  if (button === 2) question.declined.push(other)
}

/** A device near the phone, while the usual one isn't heard. One that is listed for a truck comes before an unknown one. */
function otherInRange(): string | undefined {
  const near = iosixNear().map(({ serial }) => serial)
  if (near.some((serial) => isSameDevice(serial, configText('MODEM_NAME')))) return undefined
  const others = near.filter((serial) => !question.declined.includes(serial))
  return others.find((serial) => getAssetIDFromFob(serial) > 0) ?? others[0]
}

function askForChange(serial: string): RaisedPrompt {
  const vehicle = text(getVehicleType())
  const name = getAssetNameFromID(getAssetIDFromFob(serial)) || nameOf(serial)
  return raisePrompt({
    title: text('CHANGE {0}?', vehicle.toUpperCase()),
    msg: text(
      'You are in range of a different {0}. If you are trying to connect to a different {0} or device than usual tap "New {1}": {2}',
      vehicle.toLowerCase(),
      vehicle,
      name,
    ),
    buttons: [text('New {0}', vehicle), 'No Change'],
  })
}

function changeTo(serial: string): void {
  const truck = getAssetIDFromFob(serial)
  if (truck > 0) {
    takeTruck(truck)
    routeSaveWished.emit()
  }
  // The search that begins with the Wi-Fi also finds out whether this truck's device has Bluetooth LE.
  if (getCurrentEngineConnection() === IOSIX_BLE) void takeRoad('access point')
  storeModem({ name: nameOf(serial), address: '' })
}
