import { isPhoneLocked, unlockPhone } from '../../config/officer.ts'
import { configText } from '../../config/settings.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { phone } from '../../platform/phone.ts'
import { getDOTInspectionUnlockCode } from '../../server/lists/onDemand.ts'
import { RECAP_PAGE } from './officersPages.ts'
import { unlockCode } from './unlockCode.ts'

const DONE = 1
const UNLOCK = 1

export async function askExitRecap(): Promise<void> {
  const { button } = await modalShowMessage({
    title: 'Inspection Complete',
    msg: 'Please return the device to the driver',
    buttons: ['Done', 'Continue Inspecting'],
  })
  if (button === DONE) await endInspection()
}

/** Ends the inspection, or asks for the unlock code. Also called by `LockNotice`, without the view. */
export async function endInspection(): Promise<void> {
  if (!isPhoneLocked()) return leave()
  // The carrier may have changed the code. Without a network, the phone's copy counts.
  void getDOTInspectionUnlockCode()
  if (unlockCode()) return unlockRecap()
  await leave()
  await showMessage(
    'You security code has been reset. You no longer have a security code set for Roadside Inspection mode.',
    'NO SECURITY CODE',
    'Ok',
  )
}

async function unlockRecap(): Promise<void> {
  const { button, inputFld1 } = await modalShowMessage({
    title: 'Unlock Inspection',
    msg: 'The driver enters his unlock code.',
    msg2: 'His carrier can tell it, too.',
    inputFld1: { inputLabel: 'Code', inputFld: '' },
    buttons: ['Unlock', 'Continue Inspecting'],
  })
  if (button === UNLOCK) await exitRecapUnlock(inputFld1)
}

async function exitRecapUnlock(typed: string): Promise<void> {
  const code = unlockCode()
  const entered = typed.trim().toUpperCase()
  // The carrier may have changed the code since the driver read it. Then both count.
  const isShownCode = entered !== '' && entered === configText('SHOWN_UNLOCK_CODE')
  if (!code || isShownCode || entered === code.trim()) return leave()
  await showMessage('Incorrect Code!', 'BAD CODE', 'Ok')
  await unlockRecap()
}

async function leave(): Promise<void> {
  phone.lifeCycle.freeOrientation()
  void unlockPhone()
  await closePage(RECAP_PAGE)
}
