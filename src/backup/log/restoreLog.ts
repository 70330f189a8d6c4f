import { getOilWaitTimeException } from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { type ChangeOptions, changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { isSameEvent } from '../../elog/rows/heard.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { CERTIFIED, type ElogRow, INTERMEDIATE_LOG, type NewElogRow } from '../../records/log/elogRow.ts'
import { filed } from '../../upload/log/logDays.ts'
import { giveUp, openLogFile } from './logFile.ts'
import { isLost, planRestore, type Restored } from './planRestore.ts'

const { after } = ownTimers()

/** A row of a file, with what the driver reads beside it. `assetName`: "none" for a row without a truck. */
export type LogRecord = NewElogRow & { waitTime: string; assetName: string }
/** Rows of one log day that follow each other in the file. */
export type LogDay = { logDate: number; recs: LogRecord[] }

/** The log days of a file, for a look. Undefined if it can't be used: the driver has been told why. */
export async function previewLogFile(fileName: string): Promise<LogDay[] | undefined> {
  const file = await openLogFile(fileName)
  return file && daysOf(file.rows)
}

/**
 * Puts the log days of a file in the backup folder into the log, all or none, and tells the driver what came of it.
 * Answers with the days; undefined if the log stayed as it was. `alongside` is stored in the same transaction.
 */
export async function updateLogFromFile(
  fileName: string,
  restored: Restored = 'whole days',
  alongside: Statement[] = [],
): Promise<LogDay[] | undefined> {
  const file = await openLogFile(fileName)
  if (!file) return undefined
  const outcome = await restore(file.rows, restored, alongside)
  if (outcome === 'unchanged')
    return giveUp('There is nothing here that your log could take. It stays as it was.', file.name)
  if (outcome !== 'changed') {
    deviceLog(`selectRestoreFile: ${outcome} ${file.name}`)
    return void tellUnstored(outcome, 'log of a file')
  }

  const days = daysOf(file.rows)
  // Who accepts the office's changes knows of no file, and has restored nothing.
  const done =
    restored === 'duty statuses'
      ? text('Your log is changed.')
      : `${text('Restore Complete for {0}', file.name)}.`
  showToast(`${done} ${text('Driving that was recorded stays as it is.')}`, 'long')
  after('office changes after a restore', 3 * SECOND, checkForOfficeRequests)
  return days
}

/** The rows come from the log itself. They go back as they were, and need no completing. */
const AS_THEY_WERE = { once: true, asGiven: true }
const RIGHTS = {
  'whole days': { ...AS_THEY_WERE, evenCertified: true },
  'duty statuses': { ...AS_THEY_WERE, mayCutDriving: 'copy of the server' },
} satisfies Record<Restored, ChangeOptions>

async function restore(rows: NewElogRow[], restored: Restored, alongside: Statement[]): Promise<DayChange> {
  const driver = getPeopleID()
  const mine = rows.filter(({ peopleid }) => peopleid === driver).flatMap(filed)
  const own = restored === 'whole days' ? mine : mine.flatMap(withinItsDay)
  if (own.length === 0) return 'unchanged'
  const days = [...new Set(own.map(({ logdate }) => logdate))].toSorted((a, b) => a - b)
  deviceLog(
    `selectRestoreFile: daylist ${days.map((day) => formatDate(day, 'YYYYMMDD'))}, ${own.length} rows`,
  )
  const lastDay = days.at(-1)
  const options = { ...RIGHTS[restored], lastDay, alongside }
  let lost: number[] = []
  const plan = (stored: ElogRow[]) => {
    lost = days.filter((day) => isLost(day, stored))
    return planRestore(stored, own, restored, Date.now())
  }
  const outcome = await changeDay(days[0], plan, options)
  if (outcome !== 'changed' || restored !== 'whole days') return outcome
  for (const day of days) await getViolations(day, { force: true })
  for (const day of lost) if (day < todayMidnight()) await certifyAgain(day, own)
  return outcome
}

/**
 * Certifies a restored day again if it holds nothing else than what the driver had signed. The day has been judged anew
 * before, as the violations of a file may be wrong.
 */
async function certifyAgain(day: number, file: NewElogRow[]): Promise<void> {
  const signed = file.filter(({ logdate }) => logdate === day)
  const inserts = signed.filter(({ status }) => status === CERTIFIED)
  const isSigned = (row: ElogRow) => signed.some((other) => isSameEvent(row, other))
  // The hourly positions are no part of what is signed.
  const isAsSigned = (rows: ElogRow[]) =>
    rows.every((row) => row.status === INTERMEDIATE_LOG || isSigned(row))
  await changeDay(day, (rows) => (isAsSigned(rows) ? { ...NO_CHANGE, inserts } : NO_CHANGE), AS_THEY_WERE)
}

/**
 * Cuts a row at the bounds of its log day, and at the present minute. The driver has reviewed only the days that the
 * office names, and what he will do later isn't known yet.
 */
function withinItsDay(row: NewElogRow): NewElogRow[] {
  const end = Math.min(dayDelta(row.logdate, 1), roundLastMin(Date.now()) + MINUTE)
  const [starttime, endtime] = [Math.max(row.starttime, row.logdate), Math.min(row.endtime, end)]
  return starttime <= endtime ? [{ ...row, starttime, endtime }] : []
}

function daysOf(rows: NewElogRow[]): LogDay[] {
  const days: LogDay[] = []
  for (const row of rows) {
    if (days.at(-1)?.logDate !== row.logdate) days.push({ logDate: row.logdate, recs: [] })
    days.at(-1)!.recs.push(recordOf(row))
  }
  return days
}

export const recordOf = (row: NewElogRow): LogRecord => ({
  ...row,
  waitTime: getOilWaitTimeException() ? getAuthority(row.authority).waitTime : '',
  assetName: (row.assetid && row.assetid > 0 && getAssetNameFromID(row.assetid)) || 'none',
})
