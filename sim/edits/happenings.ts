import { SEND_ELD_LOG } from '../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import { acceptDrive, answerOffice } from './answers.ts'
import { claim, writeNote } from './claims.ts'
import { changes, type EditedDay, FULL, happens, KILLED, note, startAgain, toldOf } from './editedDay.ts'
import { edited, minutesOf, minutesText, restored } from './minutes.ts'

type Happening = (day: EditedDay) => Promise<void>

/** What can happen, and how often: for one signature there are twelve edits. */
const HAPPENINGS: [Happening, number][] = [
  [editDuties, 12],
  [restore, 3],
  [answerOffice, 2],
  [acceptDrive, 2],
  [claim, 3],
  [writeNote, 2],
  [sign, 1],
  [send, 3],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export async function goOn(edit: EditedDay): Promise<void> {
  // An app that nobody touches goes back to today after a while.
  await edit.app.setCurrentLogDate(edit.day)
  await isDone(edit, edit.random.oneOf(LOTS))
}

/** False if the app was killed meanwhile or its phone was full. A killed app has been started again. */
async function isDone(edit: EditedDay, happening: Happening): Promise<boolean> {
  try {
    await happening(edit)
    return true
  } catch (fault) {
    if (fault === KILLED) await startAgain(edit)
    else if (fault === FULL) await edit.time.passes(2 * MINUTE)
    else throw fault
    return false
  }
}

export async function sendAll(edit: EditedDay): Promise<void> {
  while (!(await isDone(edit, send)));
  await edit.time.passes(MINUTE)
  while (!(await isDone(edit, send)));
}

/** What the edit page offers: a duty, maybe with a special move. `move` is the status that the log gives that move. */
const CHOICES = [
  { status: 0 },
  { status: 1 },
  { status: 2 },
  { status: 3 },
  { status: 3, moveType: 1, move: 21 },
  { status: 0, moveType: 2, move: 22 },
] as const

const QUARTER = 15 * MINUTE

/** The edit page is opened on a row, or on the whole day, and left after some edits. */
async function editDuties(edit: EditedDay): Promise<void> {
  const { app, random, time, day, nextDay } = edit
  const rows = (await app.readDay(day)).filter(({ status }) => status <= 3)
  const { starttime, endtime } = random.chance(70) ? random.oneOf(rows) : { starttime: day, endtime: nextDay }
  const opened = app.openDutyEdit({ startTime: starttime, endTime: endtime, city: 'Joplin', state: 'MO' })
  await time.passes(SECOND)
  try {
    for (let edits = random.below(4); edits >= 0; edits--) {
      for (const caret of ['start', 'end'] as const) {
        if (random.chance(50)) opened.drag(caret, day + random.below(nextDay - day))
        if (random.chance(20)) opened.step(caret, random.oneOf(['earlier', 'later']))
        if (random.chance(20)) await pick(edit, () => opened.selectCaretTime(caret))
      }
      const { start, end } = opened.page.carets
      const choice = random.oneOf(CHOICES)
      const wish = {
        from: (start - day) / MINUTE,
        // The app leaves out work that lies in the future.
        until: (choice.status > 1 ? Math.min(end, roundLastMin(Date.now())) : end) / MINUTE - day / MINUTE,
        duty: choice.status,
        move: 'move' in choice ? choice.move : 0,
      }
      const isPlanned =
        choice.status <= 1 && end > Math.ceil(Date.now() / QUARTER) * QUARTER && end !== nextDay
      const isRefused = edit.isCertified || wish.until <= wish.from || start > Date.now() || isPlanned
      const after = isRefused ? undefined : edited(edit.minutes, wish, edit.allowsPersonalDriving)
      note(edit, `edits ${JSON.stringify(wish)}${after ? '' : ', and may not'}`)
      opened.page.changeNotes = random.oneOf(['', "Dale's note"])
      await changes(edit, opened.save(choice), after && { minutes: after })
    }
  } catch (fault) {
    if (fault === FULL) void opened.close()
    throw fault
  }
  await happens(edit, opened.close())
}

async function pick({ app, random }: EditedDay, ask: () => Promise<void>): Promise<void> {
  const asked = ask()
  app.phone.dialogs.answer({ hour: random.below(24), minute: random.below(60) })
  await asked
}

async function restore(edit: EditedDay): Promise<void> {
  const { app, random, carrier, driver, day, nextDay } = edit
  await happens(edit, app.getLogSnapShotList(day))
  const points = app.logSnapShots.list.filter(({ ID }) => ID !== 0)
  if (points.length === 0) return
  const { T } = random.oneOf(points)
  const point = carrier.holdings.restorePoints[driver.id].find(
    (other) => other.day === day && other.at === T,
  )!
  // The driver may have entered a rest for later that day. The log has that until the next minute only.
  const rows = toldOf(point.rows).filter(({ starttime }) => starttime < T)
  const end = Math.max(...rows.filter(({ status }) => status <= 3).map(({ endtime }) => endtime))
  const earlier = minutesOf(rows, day, Math.min(end, nextDay))
  if (typeof earlier === 'string') throw new Error(`The server had a broken day: ${earlier}`)
  note(edit, `restores ${minutesText(earlier)}${edit.isCertified ? ', and may not' : ''}`)
  let outcome: string | undefined
  const work = app.getLogSnapShot(day, T).then((found) => {
    outcome = found
  })
  await changes(edit, work, edit.isCertified ? undefined : { minutes: restored(edit.minutes, earlier) })
  // The restored log was no other than the present one, so the audit tells of no change.
  if (outcome === 'unchanged') edit.changes--
}

async function sign(edit: EditedDay): Promise<void> {
  const { app, day, isToday } = edit
  // A signature would end today's log here, and the test goes on.
  if (isToday) return
  note(edit, edit.isCertified ? 'takes his signature back' : 'certifies')
  if (edit.isCertified)
    return changes(edit, app.removeLogSignOff(day), { isCertified: false, changes: edit.changes })
  await happens(edit, app.bringUpToDate(day))
  const signature = { filePath: 'cache/tempfiles/1.png', sigJobContact: 'Dale' } as const
  await changes(edit, app.certifyDay(day, signature), { isCertified: true })
}

async function send(edit: EditedDay): Promise<void> {
  const { app, carrier, random } = edit
  const isUnheard = random.chance(30)
  note(edit, isUnheard ? 'sends, and hears nothing' : 'sends')
  if (isUnheard) carrier.suffer({ kind: 'loses replies', command: SEND_ELD_LOG, times: 1 })
  await happens(edit, app.uploadELD('Test'))
  carrier.suffer()
}
