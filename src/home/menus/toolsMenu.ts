import { type LogTool, logTools } from '../../editor/page/logTools.ts'
import { sendElog } from '../../editor/send/sendLog.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { goToFieldMaintenance, openPage } from '../navigation.ts'
import type { MenuGroups } from './menuEntry.ts'
import { closeMenus } from './menus.ts'

/** What can be done with the shown log day. */
export const toolsMenu = (): MenuGroups => ({
  title: text('menu.logTools'),
  groups: [
    [
      { name: 'menu.eldStatus', page: 'gauges', act: () => openPage('gauges') },
      { name: 'menu.send', page: 'elogedit', act: sendShownLog },
      ...(eLogData.logIsSigned ? [] : [{ name: 'menu.clearNotes', act: clearSpecialExemption }]),
      { name: 'menu.maintenance', page: 'fieldmaint2', act: goToFieldMaintenance },
    ],
    logTools().map(entryOf),
  ],
})

const entryOf = ({ name, page, act }: LogTool) => ({
  name,
  page,
  act() {
    closeMenus()
    return act()
  },
})

function sendShownLog(): Promise<void> {
  closeMenus()
  return sendElog()
}

/** Takes the notes of regulations off the shown day's duties; what the driver wrote stays. */
export async function clearSpecialExemption(): Promise<void> {
  closeMenus()
  const day = eLogData.currentLogDate
  await changeDay(day, (rows) => ({
    ...NO_CHANGE,
    updates: rows
      .filter((row) => isDutyRow(row) && row.reason !== driversText(row.reason))
      .map((row) => ({ ...row, reason: driversText(row.reason) })),
  }))
  await getViolations(day, { force: true })
}
