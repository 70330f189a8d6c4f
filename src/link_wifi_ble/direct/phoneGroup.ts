// The Wi-Fi Direct group that the phone makes for a device to join.
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import {
  createGroup as askForGroup,
  removeGroup as askToRemove,
  type GroupState,
  initGroup,
} from './wifiDirectGroup.ts'

const { after, cancel } = ownTimers()
const GUARD = 'no answer'
/** A tablet that hangs when it is asked for a group. */
const MAKES_NONE = 'DL721-RB'

export const group = record(() => ({
  /** Empty while none is known. The passphrase is never logged. */
  name: '',
  passphrase: '',
  /** When the last group came up; 0 while there is none. */
  groupCreated: 0,
  creatingGroup: false,
  /** The first group that comes up in the first seconds is removed: an earlier run may have left it. */
  removeFirstGroup: true,
  /** The group that is being made was removed before the phone could tell its name. */
  isDropped: false,
}))

export async function initGroups(): Promise<void> {
  if ((await phone.device.details()).platform !== 'Android') return
  // The officer's file may go to a USB drive later.
  void phone.usbDrive?.init()
  after('first group', 2 * SECOND, createGroup)
  const ready = await initGroup(onStateChanged)
  if (!ready.ok) return deviceLog(`Wi-Fi Direct: init failed: ${ready.why}`)
  forgetName()
  after('leftovers', 3 * SECOND, () => {
    group.removeFirstGroup = false
  })
}

function onStateChanged(state: GroupState): void {
  if (state === 'REMOVED') forgetGroup()
  if (state !== 'CREATED') return
  group.groupCreated = Date.now()
  if (!group.removeFirstGroup) return
  Object.assign(group, { removeFirstGroup: false, isDropped: group.creatingGroup })
  void removeGroup()
}

function forgetName(): void {
  Object.assign(group, { name: '', passphrase: '' })
  deviceTalk.wifiDirectIP = ''
}

function forgetGroup(): void {
  forgetName()
  group.groupCreated = 0
}

/** True once there is a new group whose name is known. */
export async function createGroup(): Promise<boolean> {
  const { platform, model } = await phone.device.details()
  const isFresh = group.groupCreated !== 0 && !isDue(group.groupCreated, 10 * SECOND)
  if (platform !== 'Android' || model.includes(MAKES_NONE) || group.creatingGroup || isFresh) return false

  Object.assign(group, { creatingGroup: true, isDropped: false })
  after(GUARD, 15 * SECOND, () => {
    group.creatingGroup = false
  })
  const created = await askForGroup()
  cancel(GUARD)
  group.creatingGroup = false
  if (!created.ok) {
    deviceLog(`Wi-Fi Direct: no group: ${created.why}`)
    if (group.groupCreated) void removeGroup()
    return false
  }
  if (group.isDropped) return false
  Object.assign(group, {
    name: created.value.ssid.trim(),
    passphrase: created.value.passphrase.trim(),
  })
  return true
}

/** Forgets the group's name even if the phone can't remove it: no device must be invited into a group that may be gone. */
export async function removeGroup(): Promise<void> {
  const removed = await askToRemove()
  if (!removed.ok) deviceLog(`Wi-Fi Direct: not removed: ${removed.why}`)
  if (removed.ok || removed.why === 'wrong state') forgetGroup()
  else forgetName()
}
