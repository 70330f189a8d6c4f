// The rest of the app: all that the first screen can do without.
import { watch } from 'vue'
import { isSignedIn } from '../config/signIn.ts'
import { buildSettings } from '../core/buildSettings.ts'
import { registerPages } from '../core/screen/pages/pageStack.ts'
import { nextTask } from '../core/time/timers.ts'
import HomePage from '../home/HomePage.vue'
import { withEquipment } from '../platform/browser/equipment.ts'
import { phone, usePhone } from '../platform/phone.ts'
import { connectParts } from './connectParts.ts'
import { FOLDERS } from './folders.ts'
import { keepPictures } from './glance/keepPictures.ts'
import { noteGlance } from './glance/noteGlance.ts'
import { openLog } from './openLog.ts'
// Gives the driver a locked phone back, even if no more of the app can be loaded.
import '../roadside/view/LockNotice.vue'
import { noteSignedIn } from './signedIn.ts'
import { startUp } from './startUp.ts'

export async function startWork(): Promise<void> {
  // To load this code took the phone a moment already.
  await nextTask()
  const hasConferenceClient = buildSettings.videoCalls.clientLibrary !== ''
  usePhone(withEquipment(phone, { hasConferenceClient }))
  registerPages({ home: homePage })
  for (const { pages = {} } of FOLDERS) registerPages(pages)
  connectParts()
  if (!(await openLog())) return
  await nextTask()
  watch(isSignedIn, noteSignedIn, { immediate: true })
  noteGlance(keepPictures)
  await startUp()
}

/**
 * The home page shows at every start, so it lies in this file. It is drawn in a task of its own, and holds up neither
 * taps nor recording.
 */
async function homePage() {
  await nextTask()
  return { default: HomePage }
}
