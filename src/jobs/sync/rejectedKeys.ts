import { clearAllUserData } from '../../config/database/clearAllUserData.ts'
import { getLoginStatus } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/messages.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { restartWished } from './wishes.ts'

/** So many in a row are no mishap of the server's. */
const MOST_REJECTIONS = 8

const MESSAGE =
  'The credentials for this device have been revoked or changed please login again. To prevent this in the future always logout of a device before logging into another one.'

const state = record(() => ({ rejections: 0, isClearing: false }))

export function forgetRejections(): void {
  state.rejections = 0
}

/** A phone whose driver has signed in elsewhere, or is one no longer, forgets his work and asks anew who drives. */
export async function countRejection(): Promise<void> {
  if (!getLoginStatus() || !mobileSettings.ResetDataOnBadUserKey || state.isClearing) return
  state.rejections++
  if (state.rejections <= MOST_REJECTIONS) return
  state.isClearing = true
  await clearAllUserData()
  await showMessage(MESSAGE, '!!! DEVICE CHANGED !!!', 'Ok')
  restartWished.emit('now')
}
