import { configNumber } from '../../config/settings.ts'
import { getUserID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { modalShowTry } from '../../core/screen/prompts/busy.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { text } from '../../i18n/text.ts'
import { settleAgreement } from '../../login/agreement/userAgreement.ts'
import { beginWork, bringLogUpToDate, completeLog, welcome } from '../../login/beginWork.ts'
import { askWhoDrives, leaveWithoutKey } from '../../login/signOut/rejectedKey.ts'
import { phone } from '../../platform/phone.ts'
import { refused } from '../../platform/tried.ts'
import { appState } from '../../records/app/appState.ts'
import { openGate } from '../../records/app/gates.ts'
import { lte } from '../../records/carrier/lte.ts'
import { chooseServers } from '../../server/hosts/serverChoice.ts'
import { loadStartUpSettings } from '../../server/mobileSettings.ts'

/** The driver who was signed in goes on working. Resolves when he can. */
export async function goOnWorking(): Promise<void> {
  phone.screen.keepAwake(configNumber('KEEP_DISPLAY_ON') !== 0)
  if (appState.agreedToTerms) openGate('deferredAgreement')
  modalShowTry(lte.driverName ? text('Starting up . . . for {0}', lte.driverName) : 'Starting up . . .')
  // The driver's first tap comes before the question: to pack and send a request holds the page.
  await beginWork(wait(SECOND / 2).then(askServer), 72 * SECOND)
}

/**
 * Asks the carrier's server who drives. Only if it rejects the driver's key is he signed out. If it can't be reached or
 * says nothing sensible, he works on offline.
 */
async function askServer(): Promise<void> {
  await loadStartUpSettings()
  const reply = getUserID() ? await askWhoDrives() : refused('key rejected')
  if (reply.ok) {
    await welcome(reply.value)
    return bringLogUpToDate()
  }
  if (reply.why === 'key rejected' && (await leaveWithoutKey())) return
  deviceLog(`cannot get to api ${reply.why === 'refused' ? 'Bad Return' : reply.why}`)
  void chooseServers()
  await settleAgreement()
  await completeLog()
}
