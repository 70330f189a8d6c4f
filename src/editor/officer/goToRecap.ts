import { lockPhone } from '../../config/officer.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { processMidnight } from '../../recording/day/midnight.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { openRecap } from '../../roadside/view/openRecap.ts'
import { unlockCode } from '../../roadside/view/unlockCode.ts'
import { getDOTInspectionUnlockCode } from '../../server/lists/onDemand.ts'
import { showDay } from '../page/days/steps.ts'
import { closePanel, showPanel } from '../panels.ts'
import LockPanel from './LockPanel.vue'

const SHORTEST = 4

/** The driver is about to hand his phone to an officer. If he has an unlock code, he chooses whether to use it. */
export async function goToRecap(): Promise<void> {
  if (mustWait()) return
  const [newest] = eldSummaryObj.days
  // On a phone that slept over midnight, today's log must begin before the officer reads it.
  if (newest && newest.RouteDay !== todayMidnight()) await processMidnight()
  if (!unlockCode()) return skipInspectUnlockCode()
  // The panel shows the new code as soon as it comes.
  void getDOTInspectionUnlockCode()
  await showPanel({ view: LockPanel, props: { lock: saveInspectUnlockCode, skip: skipInspectUnlockCode } })
}

/** "Use Lock Code". */
export async function saveInspectUnlockCode(): Promise<void> {
  const code = unlockCode().trim()
  if (code.length < SHORTEST) {
    await closePanel()
    await showMessage('Code must be 4 characters', 'BAD CODE', 'Ok')
    return goToRecap()
  }
  // First of all: from here on, the officer's view comes back if the app is killed and started again.
  const isStored = await lockPhone(code)
  await closePanel()
  if (!isStored) await tellUnstored('failed')
  await inspectToday()
}

/** "Do Not Use Lock Code". */
export async function skipInspectUnlockCode(): Promise<void> {
  await closePanel()
  await inspectToday()
}

/** Opens the officer's view at once. Behind it, the log page returns to today. */
async function inspectToday(): Promise<void> {
  void showDay(todayMidnight())
  await openRecap()
}
