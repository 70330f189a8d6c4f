import { reactive } from 'vue'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { currentLogDate, getTruckLogData } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { type InspectionIssue, missingData } from '../../records/log/missingData.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { checkDataForFMCSA } from './requiredData.ts'

const { after } = ownTimers()

const CAUTION =
  'Caution! If you turn off these warnings you will need to review your data before sending any files to the FMCSA to ensure the information is not rejected. Are you sure you want to turn off these warinings?'

export async function viewMissingDataForFMCSA(): Promise<void> {
  // The office may have filled in the missing fields meanwhile.
  void loadMobileSettings({ force: true })
  if (mustWait()) return
  if (!(await checkElogLock(currentLogDate()))) return pushPage('missingdata')
  await showMessage(
    'To correct your missing information you must uncertify your log',
    'LOG IS CERTIFIED',
    'Close',
  )
}

export function openMissingData() {
  const page = reactive({ isAsking: false })
  const showMissing = () => !page.isAsking && configNumber('CHECK_FOR_MISSING_INFO') !== 0

  async function turnOffMissingData(isOn: boolean): Promise<void> {
    if (isOn) await storeSettings({ CHECK_FOR_MISSING_INFO: 1 })
    else await askAndTurnOff()
    checkDataForFMCSA()
  }

  async function askAndTurnOff(): Promise<void> {
    page.isAsking = true
    try {
      if ((await confirmMessage(CAUTION, 'TURN OFF MSSING CHECK', ['Yes', 'No'])) !== 1) return
      await storeSettings({ CHECK_FOR_MISSING_INFO: 0 })
      await saveEldEdits('Turned off the missing data warnings', { type: AUDIT_NOTE })
    } finally {
      page.isAsking = false
    }
  }

  // The log page pauses the check when it opens. On this page the driver wants the result now.
  missingData.skipMissingCheck = false
  checkDataForFMCSA()
  return { showMissing, turnOffMissingData }
}

export async function goToFixPage({ fixPage }: InspectionIssue): Promise<void> {
  if (!fixPage || mustWait()) return
  await pushPage(fixPage)
}

export const redrawSoon = () => after('log after the missing data page', 2 * SECOND, () => getTruckLogData())
