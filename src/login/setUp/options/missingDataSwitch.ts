/*
 * Makes a writable value for the missing-data switch: `showMissing` supplies the reading, and a
 * write starts `change` without waiting for it.
 */
import { computed } from 'vue'
import { configNumber } from '../../../config/settings.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { openMissingData } from '../../../recording/required/missingDataPage.ts'

const WAY_BACK = 'If you want to turn the warnings back on you can change it preferences from the Quick Setup'

export function missingDataSwitch() {
  const { showMissing, turnOffMissingData } = openMissingData()

  async function change(isOn: boolean): Promise<void> {
    await turnOffMissingData(isOn)
    // Read after the await, so the hint follows what is stored by then, not what was tapped.
    if (configNumber('CHECK_FOR_MISSING_INFO') === 0) await showMessage(WAY_BACK, 'MISSING DATA', 'Close')
  }
  return computed({ get: showMissing, set: (isOn) => void change(isOn) })
}
