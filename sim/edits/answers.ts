// What the driver is asked: whether the office may change his log, and whether it was he who drove.
import { MINUTE } from '../../src/core/text/units.ts'
import { changes, type EditedDay, happens, note, toldOf } from './editedDay.ts'
import { driven, type Minutes, minutesOf, minutesText, withOffices } from './minutes.ts'

/** The office wants another duty in one stretch of the day, as the server knows it. */
export async function answerOffice(edit: EditedDay): Promise<void> {
  const { app, random, carrier, driver, time, day, nextDay } = edit
  const rows = carrier.holdings.logs[driver.id].filter(
    ({ STARTTIME }) => day <= STARTTIME && STARTTIME < nextDay,
  )
  const isPlain = ({ DUTYSTATUS, STARTTIME, ENDTIME }: (typeof rows)[number]) =>
    DUTYSTATUS <= 3 &&
    !rows.some(
      (row) => [21, 22].includes(row.DUTYSTATUS) && row.STARTTIME < ENDTIME && STARTTIME < row.ENDTIME,
    )
  // The last row is the duty that still goes on. The office changes only what is over.
  const changed = random.oneOf(rows.filter(isPlain).slice(0, -1))
  if (!changed) return
  const DUTYSTATUS = random.below(4)
  const wanted = rows.map((row) => (row === changed ? { ...row, DUTYSTATUS, EVENT_STATUS: 2 } : row))
  const end = Math.max(...toldOf(rows).map(({ endtime }) => endtime))
  const asked = minutesOf(toldOf(wanted), day, Math.min(end, nextDay))
  // The carrier may have got the log while it had a rest that ends in the future.
  if (typeof asked === 'string') return note(edit, `isn't asked: ${asked}`)

  carrier.asksForChange(changed.STARTTIME, { DUTYSTATUS })
  await time.passes(2 * MINUTE)
  const { page, selectRestoreFile, updateRestoreFile, rejectRestoreFile } = app.openChangeRequests()
  await time.passes(MINUTE)
  // The list may still have an earlier request, if the app was killed right after the driver had accepted it.
  const [newest] = page.fileList!.toSorted((one, other) => Number(other.sessionID) - Number(one.sessionID))
  await happens(edit, selectRestoreFile(newest))
  if (!page.selected) {
    note(edit, `knows the office's ${minutesText(asked)}`)
    const duties = (minutes: Minutes) => minutes.map(({ duty }) => duty).join('')
    if (!duties(edit.minutes).startsWith(duties(asked))) throw new Error('The request was new')
    return
  }
  note(edit, `accepts the office's ${minutesText(asked)}${edit.isCertified ? ', and may not' : ''}`)
  const [from, until] = [changed.STARTTIME, changed.ENDTIME].map((at) => (at - day) / MINUTE)
  const minutes = withOffices(edit.minutes, asked, from, until)
  await changes(edit, updateRestoreFile(), edit.isCertified ? undefined : { minutes })
  if (edit.isCertified) await happens(edit, rejectRestoreFile())
}

/** The engine has records of motion that no log explains. */
export async function acceptDrive(edit: EditedDay): Promise<void> {
  const { app, random, day } = edit
  const from = random.below(edit.minutes.length - 20)
  const length = 2 + random.below(15)
  await app.db.transact(
    Array.from({ length }, (_, minute) => ({
      sql: `INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, iosixstr, firmware, vin, uploaded, covered)
        VALUES (?1, 0, ?2, ?2, ?2, '1250,88,160934.4,5120.5,37.08,-94.51,87,90,9,310,0.9,0,0', '312', 'VIN', 1, 0)`,
      values: [edit.driver.id, day + (from + minute) * MINUTE + 5000],
    })),
  )
  await happens(edit, app.getUnassignedDrivingFromLocal())
  const drive = app.unassignedDriving.drives.find(({ DRIVEDAY }) => DRIVEDAY === day)
  if (!drive) return
  const [start, end] = [drive.startTime, drive.endTime].map((at) => (at - day) / MINUTE)
  note(edit, `has driven ${start}-${end}${edit.isCertified ? ', and may not' : ''}`)
  const after = edit.isCertified ? undefined : { minutes: driven(edit.minutes, start, end) }
  await changes(edit, app.openDriveReview().assignDriveTime(drive), after)
}
