import { configNumber, configText } from '../config/settings.ts'
import { settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { ownTimers } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { becameCoDriver } from '../location/coDriver.ts'
import { pairingWished } from '../location/postReply.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startOBD } from './engineLink.ts'
import { findTrucksNearbyTimer } from './nearbyTrucks.ts'

const { after } = ownTimers()

export default {
  listen() {
    settingsLoaded.on(() => configText('LAST_MODEM_ADDRESS') && notBuilt('disconnectBLE'))
    settingsApplied.on(({ occasion }) => {
      if (occasion === 'start') notBuilt('connect to lastIosBLEAddr when it comes near')
    })
    pairingWished.on((wish) => {
      Object.assign(tabletPair, wish)
      notBuilt('saveTabletPairFile')
    })
    becameCoDriver.on(() => {
      notBuilt('closeObd')
      notBuilt('stopIOSix')
    })
  },
  start() {
    notBuilt('loadTabletPair')
    notBuilt('stopIoSixConnection')
    after('engine link over USB', 5 * SECOND, () => notBuilt('startSerialConnection'))
  },
  loops: [
    ['trucks nearby', 30 * MINUTE, () => findTrucksNearbyTimer(10)],
    ['engine device in range', MINUTE, () => notBuilt('checkForV2InRange'), SECOND],
    ['engine device in a fast truck', 15 * MINUTE, () => notBuilt('isThereBLEDevice')],
    ['engine link', MINUTE, () => notBuilt('connectToPluginNow'), 10 * SECOND],
    ['engine link without a driver', MINUTE, () => notBuilt('logged-out engine connection')],
    ['state of the engine link', 15 * SECOND, () => notBuilt('engine link display')],
    ['engine link over Wi-Fi Direct', 45 * SECOND, () => notBuilt('keepWDAlive')],
    ['engine link over Wi-Fi', 30 * SECOND, () => notBuilt('keepWFOnlyAlive')],
    ['pairing over USB', MINUTE, () => notBuilt('checkPairingFromSerial')],
  ],
  startWithDriver() {
    if (duty.currentDuty !== SLEEPER && configNumber('ENABLE_ENGINE_CONNECTION') !== 0)
      void startLinkOfDevice()
  },
} satisfies Folder

async function startLinkOfDevice(): Promise<void> {
  notBuilt('start of the engine link by its kind')
  await startOBD()
  notBuilt('start odometer from the engine')
}
