/*
 * Checks that setHelpStatus opens a hint only while its stored flag is 1, and that it then stores
 * the new flag without touching the other hint's.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { configText, setConfigSettingsStr } from '../../../config/settings.ts'
import { modalButton, prompt } from '../../../core/screen/prompts/prompt.ts'
import { setHelpStatus } from './help.ts'

test('a hint that is still to be shown is shown once', async () => {
  await simulatedDay()
  await setHelpStatus('helpEnterViolationNotes', 0)
  expect(prompt.shown).toBeUndefined()

  await setConfigSettingsStr('HELP_STATUS', '{"helpEnterViolationNotes":0,"helpShowDutyDetails":1}')
  await setHelpStatus('helpShowDutyDetails', 0)
  expect(prompt.shown?.modalTitle).toBe('Duty Status Details')
  // Closes the hint, so that the next check can only see one opened by the second call.
  modalButton(1)
  await setHelpStatus('helpShowDutyDetails', 0)
  expect(prompt.shown).toBeUndefined()
  expect(JSON.parse(configText('HELP_STATUS'))).toEqual({
    helpEnterViolationNotes: 0,
    helpShowDutyDetails: 0,
  })
})
