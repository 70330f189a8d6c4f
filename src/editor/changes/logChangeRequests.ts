/*
 * Shows the office's proposed log changes beside the driver's own log and lets the driver accept
 * or refuse them. Selecting a request reads its file and the stored rows of the same days, brings
 * both to the same form, and marks each duty that differs. Accepting writes the file's duties into
 * the log; refusing only stores a note. Either way the request file goes last, and the list is
 * read again, which also clears the selection. The handlers share one reactive `page`, so a slow
 * comparison must check that its request is still the selected one.
 */
import { reactive } from 'vue'
import { removeEngineFile } from '../../backup/folder/backupFolder.ts'
import { previewLogFile, recordOf, updateLogFromFile } from '../../backup/log/restoreLog.ts'
import { db } from '../../config/db.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { covered } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { eldEdit } from '../../elog/events/eldEvents.ts'
import { joinRows } from '../../elog/plans/joinRows.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { getViolations } from '../../hos/violations.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { downloadLog } from '../../upload/log/logDownload.ts'
import { showDay } from '../page/days/steps.ts'
import { type ChangeRequest, listChangeRequests } from './changeFiles.ts'
import { type ComparedDuty, dutiesOf, until, withMatches } from './compareLogs.ts'

/**
 * `itemMatch` asks for one single duty that agrees in every counted field. The other marks may
 * each come from a different duty with the same start, so they can all be true while this one is
 * false.
 */
export const isDifferent = ({ itemMatch }: ComparedDuty) => !itemMatch

/** One copy may have a drive in two rows that the other one has joined. Each duty stands before its special move. */
const recordsOf = (rows: DayRow[]) => joinRows(rows).map(recordOf)

const nameOf = ({ logDate, sessionID }: ChangeRequest) =>
  `${formatDate(logDate, 'MM/DD/YYYY')}, sessionid: ${sessionID}`

export function openChangeRequests() {
  const page = reactive({
    fileList: undefined as ChangeRequest[] | undefined,
    selected: undefined as ChangeRequest | undefined,
    /** `changeLog`: the office's version of the day. `currentLog`: the driver's. */
    changeLog: [] as ComparedDuty[],
    currentLog: [] as ComparedDuty[],
    /** The log days for which the office proposes changes. */
    days: [] as number[],
    isBusy: false,
  })

  // Empties both lists and `days` together with the change of selection, so that no comparison of
  // an earlier request stands under the new one.
  const select = (selected?: ChangeRequest) =>
    Object.assign(page, { selected, changeLog: [], currentLog: [], days: [] })

  // Clears the selection before it waits for the list. A comparison still under way then finds
  // another selection and drops its result.
  async function getChangeRequestElogFileList(): Promise<void> {
    select()
    page.fileList = await listChangeRequests()
    await checkForOfficeRequests()
  }
  void getChangeRequestElogFileList()

  async function selectRestoreFile(request: ChangeRequest): Promise<void> {
    select(request)
    const proposed = await previewLogFile(request.fileName)
    if (!proposed?.length) return
    // Each day counts once. If a day were read twice, its duties would stand twice in `stored`.
    const days = [...new Set(proposed.map(({ logDate }) => logDate))]
    const rows = await Promise.all(days.map((day) => readDay(day)))
    const asked = dutiesOf(proposed.flatMap(({ recs }) => recordsOf(recs)))
    // If the proposal includes today, the driver's log is compared only up to the end of the last
    // proposed duty. With an end at 10:00, a stored duty from 9:00 to 12:00 counts as 9:00 to
    // 10:00, and one from 11:00 is left out. For past days `Infinity` cuts nothing.
    const end = days.includes(todayMidnight()) ? (asked.at(-1)?.endtime ?? 0) : Infinity
    const stored = until(end, dutiesOf(rows.flatMap(recordsOf)))
    // Meanwhile the driver may have selected another change.
    if (page.selected?.fileName !== request.fileName) return

    const changeLog = withMatches(asked, stored)
    if (!changeLog.some(isDifferent)) return dropKnown(request)
    const currentLog = withMatches(stored, asked)
    Object.assign(page, { changeLog, currentLog, days })
  }

  // Goes the same way as a refusal by the driver, but without a question. The toast comes only if
  // the note was stored and the file removed.
  async function dropKnown(request: ChangeRequest): Promise<void> {
    const note = `Rejected Log Change Request since it already contains the changes for ${nameOf(request)}`
    if (!(await reject(request, note))) return
    showToast('The log already contains the suggested changes.', 'long')
  }

  /** Removes the request only after the refusal is stored, to be sent to the office. */
  async function reject(request: ChangeRequest, note: string): Promise<boolean> {
    const { ok } = await db.transact([eldEdit(note, { logDate: request.logDate })])
    if (ok) await remove(request)
    else await tellUnstored('failed', 'edit')
    return ok
  }

  async function remove({ fileName }: ChangeRequest): Promise<void> {
    await removeEngineFile(fileName)
    await getChangeRequestElogFileList()
  }

  async function updateRestoreFile(request: ChangeRequest): Promise<void> {
    // A request may cover several days, and one locked day is enough to stop the whole of it,
    // before the driver is asked.
    const locks = await Promise.all(page.days.map((day) => checkElogLock(day)))
    if (locks.includes(true)) return tellUnstored('locked', 'log of a file')
    const question = 'Are you sure you want to accept these log changes?'
    if ((await confirmMessage(question, 'ACCEPT LOG CHANGES', ['Yes', 'No'])) !== 1) return

    const note = `Accepted Log Change Request For ${nameOf(request)}`
    const changed = await updateLogFromFile(request.fileName, 'duty statuses', [
      eldEdit(note, { logDate: request.logDate }),
    ])
    // Without a result the request file stays, so the driver can still decide on it.
    if (!changed) return
    await remove(request)
    // Goes by `changed` and not by `page.days`, which `remove` has just emptied.
    for (const { logDate } of changed) await getViolations(logDate, { force: true })
  }

  async function rejectRestoreFile(request: ChangeRequest): Promise<void> {
    const question = 'Are you sure you want to reject the requested changes?'
    if ((await confirmMessage(question, 'REJECT LOG CHANGES', ['Yes', 'No'])) !== 1) return
    await reject(request, `Rejected Log Change Request for ${nameOf(request)}`)
  }

  async function loadMissingLogFromServer(request: ChangeRequest): Promise<void> {
    await covered('Loading the log . . .', async () => {
      await showDay(request.logDate)
      await downloadLog(dayDelta(request.logDate, 1))
    })
    // Compares anew, because the stored rows may be others after the download. If they now agree
    // with the proposal, the request is dropped as known.
    await selectRestoreFile(request)
  }

  // The request is taken from `page.selected` when the work starts, so the page passes no
  // argument. With nothing selected, nothing happens.
  const withSelected = (work: (request: ChangeRequest) => Promise<void>) =>
    oneAtATime(page)(async () => page.selected && work(page.selected))

  return {
    page,
    getChangeRequestElogFileList,
    selectRestoreFile,
    updateRestoreFile: withSelected(updateRestoreFile),
    rejectRestoreFile: withSelected(rejectRestoreFile),
    loadMissingLogFromServer: withSelected(loadMissingLogFromServer),
  }
}
