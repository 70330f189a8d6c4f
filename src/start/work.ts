// All of the app that its first screen can do without.
import { watch } from 'vue'
import { isSignedIn } from '../config/signIn.ts'
import { buildSettings } from '../core/buildSettings.ts'
import { registerPages } from '../core/screen/pages/pageStack.ts'
import HomePage from '../home/HomePage.vue'
import { withEquipment } from '../platform/browser/equipment.ts'
import { phone, usePhone } from '../platform/phone.ts'
import { connectParts } from './connectParts.ts'
import { FOLDERS } from './folders.ts'
import { noteGlance } from './glance/noteGlance.ts'
import { openLog } from './openLog.ts'
// It gives a locked phone back, also where no more of the app can be loaded.
import '../roadside/view/LockNotice.vue'
import { keepGlance, noteSignedIn } from './signedIn.ts'
import { startUp } from './startUp.ts'

export async function startWork(): Promise<void> {
  const hasConferenceClient = buildSettings.videoCalls.clientLibrary !== ''
  usePhone(withEquipment(phone, { hasConferenceClient }))
  // It shows at every start, so it lies in this file.
  registerPages({ home: async () => ({ default: HomePage }) })
  for (const { pages = {} } of FOLDERS) registerPages(pages)
  connectParts()
  if (!(await openLog())) return
  watch(isSignedIn, noteSignedIn, { immediate: true })
  noteGlance(keepGlance)
  await startUp()
}
