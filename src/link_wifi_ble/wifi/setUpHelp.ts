import { getCurrentEngineConnection, IOSIX_WIFI } from '../../config/facts/engineDevice.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { configText } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { text } from '../../i18n/text.ts'
import { disconnectCurrent } from '../ble/connection.ts'
import { isIoSixName, nameOf, serialOf } from '../devices/names.ts'
import { isIos } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { wifiControl as wifi } from './wifiControl.ts'

/** On an iPhone the driver joins the device's network by hand: no app may open the settings for it. */
export async function helpToJoinDeviceWifi(): Promise<void> {
  if (getCurrentEngineConnection() !== IOSIX_WIFI || build.agriculture || !(await isIos())) return
  if (isIoSixName(await wifi.joinedName())) return
  const vehicle = text(getVehicleType()).toLowerCase()
  const password = configText('IOSIX_WIFI_PASSWORD')
  const message = text(
    'You are not connected to the ELD. Install the ELD in your {0} and select a device that starts with "IOSiX" and use the password "{1}"',
    vehicle,
    password,
  )
  await showMessage(message, 'WiFi Settings', 'Ok')
}

/** Opens the page that checks the device over its own Wi-Fi. For that the link begins anew, and so does the phone's Wi-Fi: the page turns it on. */
export async function openDeviceCheckPage(): Promise<void> {
  void takeRoad('access point')
  disconnectCurrent()
  await wifi.setWifiEnabled(false)
  await wifi.removeNetwork(nameOf(serialOf(configText('MODEM_NAME'))))
  await pushPage('checkiosixplugin')
}
