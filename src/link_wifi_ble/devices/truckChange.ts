import { getCurrentEngineConnection, isConfirmTruckChange } from '../../config/facts/engineDevice.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import { startAccelerometerMotionCheck } from '../../engine/motion/sensors.ts'
import { appState } from '../../records/app/appState.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { IOSIX_BLE, IOSIX_WIFI, linkState } from '../linkState.ts'
import { isSilent } from '../supervisor.ts'
import { isSameDevice } from './names.ts'
import { storeModem } from './nearDevices.ts'

const question = record<{ open?: RaisedPrompt }>(() => ({}))

/** Offers the change to another truck whose device is near while the usual one is silent. */
export async function checkTruckInRange(): Promise<void> {
  if (appState.adminMode) return
  if (tabletPair.fobID) {
    storeModem({ name: tabletPair.fobID, serial: tabletPair.fobID })
    startAccelerometerMotionCheck()
  }
  if (isSameDevice(linkState.iOSixInRange, configText('MODEM_NAME'))) linkState.iOSixInRange = ''
  const other = linkState.iOSixInRange
  if (!isSilent()) return question.open?.withdraw()
  if (!other || !isConfirmTruckChange() || question.open || vehicleInMotion({ quiet: true })) return

  question.open = askForChange()
  const { button } = await question.open.answer
  question.open = undefined
  if (button === 1) changeTo(other)
}

function askForChange(): RaisedPrompt {
  const word = getVehicleType()
  const vehicle = word.toLowerCase()
  return raisePrompt({
    title: `CHANGE ${word.toUpperCase()}?`,
    msg: `You are in range of a different ${vehicle}. If you are trying to connect to a different ${vehicle} or device than usual tap "New ${word}"`,
    buttons: [`New ${word}`, 'No Change'],
  })
}

function changeTo(name: string): void {
  if (getCurrentEngineConnection() === IOSIX_BLE)
    void setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', IOSIX_WIFI)
  storeModem({ name, address: '' })
  linkState.iOSixInRange = ''
}
