/*
 * Builds the tools menu for the shown day and runs the tools that need the log page. Each tool of
 * the editor is wrapped by `entryOf`, which asks for the log page before the tool acts. A signed
 * log isn't offered the clearing of regulation notes, which edits rows through `changeDay` and
 * then has the violations worked out again.
 */
import { isPageOpen } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import type { LogTool } from '../../editor/page/tools/dayTools.ts'
import { dayTools, logTools } from '../../editor/page/tools/logTools.ts'
import { sendElog } from '../../editor/send/sendLog.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { goToELogPage } from '../logPages.ts'
import { openPage } from '../navigation.ts'
import type { Menu } from './menuEntry.ts'

/** The "More" of the log page: what the driver can do with the shown day. */
export function toolsMenu(): Menu {
  // The first of `logTools()` goes to the top and the rest into the folded group, so their order
  // there matters.
  const [inspect, ...others] = logTools().map(entryOf)
  const clearNotes = { name: 'Clear Regulation Notes', act: clearSpecialExemption }
  return {
    title: text('Tools'),
    note: formatDate(eLogData.currentLogDate, 'MM/DD'),
    groups: [
      {
        entries: [
          inspect,
          ...dayTools().map(entryOf),
          { name: 'HOS Status', act: () => openPage('gauges') },
          { name: 'Send Log', act: sendShownLog },
        ],
      },
      {
        name: 'More for the Day',
        entries: [
          ...others,
          ...(eLogData.logIsSigned ? [] : [clearNotes]),
          { name: 'Fleet Maintenance', act: () => openPage('fieldmaint2') },
        ],
      },
    ],
  }
}

const entryOf = ({ name, note, act }: LogTool) => ({
  name,
  note: note?.(),
  async act() {
    await showLog()
    await act()
  },
})

/** Goes to the log page: most tools open a panel there, and the others change what it shows. */
export async function showLog(): Promise<void> {
  // An open log page is left alone, because `goToELogPage` would switch from the shown day to
  // today.
  if (!isPageOpen('elogedit')) await goToELogPage()
}

async function sendShownLog(): Promise<void> {
  await showLog()
  await sendElog()
}

/** Removes the notes of exemptions from the shown day. The driver's own remarks stay. */
export async function clearSpecialExemption(): Promise<void> {
  // Held fast before the question, so the change and the violations concern the day that was asked
  // about.
  const day = eLogData.currentLogDate
  const question = text('Takes the notes of exemptions off this day. What you wrote stays.')
  if ((await confirmMessage(question, text('Clear Regulation Notes'), ['Clear', 'Cancel'])) !== 1) return
  // Only duty rows whose text would really change are written; a row with nothing but the driver's
  // own words stays untouched.
  await changeDay(day, (rows) => ({
    ...NO_CHANGE,
    updates: rows
      .filter((row) => isDutyRow(row) && row.reason !== driversText(row.reason))
      .map((row) => ({ ...row, reason: driversText(row.reason) })),
  }))
  showToast('The notes of regulations are off this day.')
  await getViolations(day, { force: true })
}
