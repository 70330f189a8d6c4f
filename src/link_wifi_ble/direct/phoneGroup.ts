// The Wi-Fi Direct group that the phone makes for a device to join.
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { createGroup as askForGroup, removeGroup as askToRemove, initGroup } from './wifiDirectGroup.ts'

const { after } = ownTimers()

/** A tablet that hangs when it is asked for a group. */
const MAKES_NONE = 'DL721-RB'

/** Empty while there is none that a device could join. The passphrase is never logged. */
export const group = record(() => ({ name: '', passphrase: '' }))

export async function initGroups(): Promise<void> {
  if ((await phone.device.details()).platform !== 'Android') return
  // The officer's file may go to a USB drive later.
  void phone.usbDrive?.init()
  after('group of an earlier run', SECOND, removeGroup)
  after('first group', 12 * SECOND, createGroup)
  const ready = await initGroup((state) => state === 'REMOVED' && forgetGroup())
  if (!ready.ok) deviceLog(`Wi-Fi Direct: init failed: ${ready.why}`)
}

function forgetGroup(): void {
  Object.assign(group, { name: '', passphrase: '' })
  deviceTalk.wifiDirectIP = ''
}

/** True once there is a new group whose name is known. */
export async function createGroup(): Promise<boolean> {
  if ((await phone.device.details()).model.includes(MAKES_NONE)) return false
  const created = await askForGroup()
  if (!created.ok) {
    deviceLog(`Wi-Fi Direct: no group: ${created.why}`)
    return false
  }
  Object.assign(group, {
    name: created.value.ssid.trim(),
    passphrase: created.value.passphrase.trim(),
  })
  return true
}

/** Forgets the group's name even if the phone can't remove it: no device must be invited into a group that may be gone. */
export async function removeGroup(): Promise<void> {
  forgetGroup()
  await askToRemove()
}
