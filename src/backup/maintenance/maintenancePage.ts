/*
 * Holds the state and actions of a page on which the driver restores his log from a backup, and a
 * separate action that takes an address off the quick list. Listing the backups fills
 * `page.fileList`; a chosen entry, or none, then passes a confirmation before `updateLogFromFile`
 * changes the log. `page.isRestoring` lets one restore run at a time.
 */
import { reactive } from 'vue'
import { diagnostics } from '../../config/facts/diagnostics.ts'
import { selectEmail } from '../../config/lookups/pickers.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { CHOOSE_FILE } from '../log/logFile.ts'
import { updateLogFromFile } from '../log/restoreLog.ts'
import { uploadELOGBackupFile } from '../uploads/backupUploads.ts'
import { listBackups, type RestoreEntry } from './restoreList.ts'

export function openMaintenance() {
  const page = reactive({ fileList: [] as RestoreEntry[], isRestoring: false })
  // The server wants diagnostics of this phone: it gets yesterday's log at once.
  if (diagnostics.showAppDiagnostics !== 0) void uploadELOGBackupFile(dayDelta(todayMidnight(), -1))

  async function restoreElogsFromFile(): Promise<void> {
    page.fileList = await listBackups()
    if (page.fileList.length === 0) showToast('There are no backups of your logs on this device', 'long')
  }

  /** If no `entry` is given, the driver picks the file himself. */
  async function selectRestoreFile(entry?: RestoreEntry): Promise<void> {
    if (page.isRestoring) return
    // Set before the first `await`, so a second tap while the question is still open does nothing.
    page.isRestoring = true
    try {
      if (await isSureToOverwrite(entry)) await restore(entry)
    } finally {
      // Cleared after a cancel or an error too, or no further restore could start on this page.
      page.isRestoring = false
    }
  }

  return { page, restoreElogsFromFile, selectRestoreFile }
}

async function isSureToOverwrite(entry?: RestoreEntry): Promise<boolean> {
  // Without an entry the file is picked only after this question, so its dates can't be named yet.
  const which = entry ? text('{0} AND EARLIER.', entry.fileDate) : text('THE DATES IN THE SELECTED FILE.')
  const { button } = await modalShowMessage({
    title: 'OVERWRITE LOGS',
    msg: text(
      'THIS WILL OVERWRITE LOGS FROM {0} THIS CANNOT BE UNDONE. ARE YOU SURE YOU WANT TO CONTINUE?',
      which,
    ),
    buttons: ['Continue', 'Cancel'],
  })
  // Buttons count from 1, so anything but Continue leaves the log alone.
  return button === 1
}

async function restore(entry?: RestoreEntry): Promise<void> {
  const source = entry?.fileDate ?? ' selected file'
  // Only built here. It is stored along with the changed log, so a restore that changes nothing
  // leaves no note.
  const note = eldEdit(`Overwrite Logs with backup log from ${source}`, { type: AUDIT_NOTE })
  showToast(text('Restoring {0}', source), 'short', 'center')
  await updateLogFromFile(entry?.fileName ?? CHOOSE_FILE, 'whole days', [note])
}

export async function deleteEmailFromChooser(): Promise<void> {
  const chosen = await selectEmail('Choose an email address to remove')
  if (chosen === undefined) {
    return showMessage('There are no email addresses in the list', 'EMAIL ADDRESSES', 'Close')
  }
  // An empty choice ends quietly, unlike `undefined`, which stands for an empty list.
  if (chosen === '') return
  const question = 'Are you sure you want to remove this email address from your quick list?'
  if ((await confirmMessage(question, 'REMOVE EMAIL ADDRESS', ['Yes', 'No'])) !== 1) return
  // Drops each copy of the address and the empty entries: `;a;b;;a;aa` without `a` becomes `b;aa`.
  const kept = configText('SEND_EMAIL_LIST')
    .split(';')
    .filter((address) => address !== '' && address !== chosen)
  await setConfigSettingsStr('SEND_EMAIL_LIST', kept.join(';'))
}
