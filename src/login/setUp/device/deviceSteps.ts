import { checkIoSixWifiConnection } from '../../../link_wifi_ble/wifi/setUpHelp.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { deviceStep, leavePluginSetup } from './connection.ts'
import { lookAround } from './pairing.ts'

export const deviceSteps: SetUpStep[] = [
  {
    page: 'qs_engine',
    title: 'Engine Connection',
    enter() {
      deviceStep.fobidQS = ''
      lookAround()
    },
    leave: () => void checkIoSixWifiConnection(),
    closed: leavePluginSetup,
  },
]
