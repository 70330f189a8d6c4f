/*
 * Describes the engine connection page to the set-up. Entering it empties the typed id and begins
 * a search, and closing it ends an attempt and gives the Wi-Fi back.
 */
import { NO_DEVICE } from '../../../config/facts/engineDevice.ts'
import { text } from '../../../i18n/text.ts'
import { helpToJoinDeviceWifi } from '../../../link_wifi_ble/wifi/setUpHelp.ts'
import { quickSetup } from '../quickSetup.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { deviceStep, leavePluginSetup } from './connection.ts'
import { FAMILIES } from './families.ts'
import { lookAround } from './pairing.ts'

export const deviceSteps: SetUpStep[] = [
  {
    page: 'qs_engine',
    title: 'Engine Connection',
    shows() {
      const { selectedPlugin } = quickSetup
      // NO_DEVICE is left out here, so that it shows as the short 'None' and not by its long name
      // in the list.
      const chosen = FAMILIES.find(({ family }) => family === selectedPlugin && family !== NO_DEVICE)
      return text(chosen?.name ?? 'None')
    },
    enter() {
      deviceStep.deviceID = ''
      lookAround()
    },
    leave: () => void helpToJoinDeviceWifi(),
    closed: leavePluginSetup,
  },
]
