// The driver brings the engine device up to date by hand. The link to it is kept up while the page is open.

import { computed, reactive } from 'vue'
import { configText } from '../../config/settings.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { targetFirmware } from '../../engine/iosix/targetFirmware.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { isIoSixName } from '../devices/names.ts'
import { closeLinks } from '../keepLink.ts'
import { isFlashedOverBle } from '../linkState.ts'
import { takeRoad } from '../road.ts'
import { turnWifiOn } from '../wifi/deviceNetwork.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { tryAccessPoint } from '../wifiTurns.ts'
import { updateOverBle } from './overBle.ts'
import { isUpdating, stopUpdate } from './session.ts'
import { readyToDownload, statusOf, type UpdateState, versionOf } from './updateStatus.ts'
import { updateOverWifi } from './webServer.ts'

const { every, cancel } = ownTimers()
const TITLE = 'FIRMWARE UPDATE'

/**
 * Opens the page's state and begins to look for the device. The caller must call `leave` in the
 * end: it stops the timer and the trial of the access point, which would otherwise go on behind
 * other pages.
 */
export function openFwUpdate() {
  const page = reactive({ isOnDeviceWifi: false })
  // Read once, so the way of updating stays the same for as long as the page is open.
  const isOverBle = isFlashedOverBle()

  const state = computed(
    (): UpdateState => ({
      current: versionOf(firmware.ioSixFwVersion),
      target: versionOf(targetFirmware()),
      isUpdating: isUpdating(),
      hasFailed: firmware.whyUpdateFailed !== '',
      isReachable: isOverBle ? engineHeard() !== 'none' : page.isOnDeviceWifi,
    }),
  )

  async function askAndUpdate(): Promise<void> {
    const question = 'This update can take a while? Are you ready to update now?'
    // The answer is the number of the button, counted from 1, so only 'Yes' goes on.
    if ((await confirmMessage(question, TITLE, ['Yes', 'No'])) !== 1) return
    // Saved before the update starts, so that the request stands in the log ahead of its outcome.
    await saveEldEdits(`User requested Firmware Update to ${targetFirmware()}`, { type: AUDIT_NOTE })
    await (isOverBle ? updateOverBle() : updateOverWifi())
  }

  // The flag stays set until `leave`. An old reason is cleared, or the page would open with a
  // failure from an earlier attempt.
  Object.assign(firmware, { manualButtonCommInProcess: true, whyUpdateFailed: '' })
  // If the app has begun an update by itself, that goes on.
  if (!isOverBle && !isUpdating()) {
    void takeRoad('access point')
    closeLinks()
  }
  const endTrial = tryAccessPoint()
  if (!isOverBle)
    every('network', 3 * SECOND, async () => {
      // The joined network is asked for again and again, as nothing here reports a change. Over
      // Wi-Fi the page becomes ready only through this.
      page.isOnDeviceWifi = isIoSixName(await wifi.joinedName())
    })

  return {
    state,
    serial: computed(() => obdData.lastOBDLinkSN || configText('MODEM_SN')),
    status: computed(() => statusOf(state.value)),
    isReady: computed(() => readyToDownload(state.value)),
    askAndUpdate,
    leave(): void {
      cancel('network')
      firmware.manualButtonCommInProcess = false
      // Ends an update that the app began by itself, too, as both kinds share one session.
      stopUpdate()
      endTrial()
      // The menu has switched the Wi-Fi off on the way to this page.
      void turnWifiOn()
    },
  }
}

/** Leaving the page ends a running update, so the driver is asked first. */
export async function leaveUpdatePage(): Promise<void> {
  // Without a running update there is nothing to lose, and the page closes unasked.
  if (isUpdating()) {
    const question =
      'If you exit this page it will interrupt the firmware update. Are you sure you want to exit?'
    // Only the second button, 'Exit', leads on. Any other answer keeps the page and the update.
    if ((await confirmMessage(question, TITLE, ['Keep Updating', 'Exit'])) !== 2) return
    // This only notes the cancelling. The update itself is stopped by stopUpdate in the page's
    // `leave`.
    await saveEldEdits(`User cancelled Firmware Update to ${targetFirmware()}`, { type: AUDIT_NOTE })
  }
  await closePage('fwupdate')
}
