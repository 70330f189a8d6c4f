import { roundLastMin } from '../../src/core/clock.ts'
import { MINUTE, SECOND } from '../../src/core/units.ts'
import { acceptDrive, answerOffice } from './answers.ts'
import { type EditedDay, happens, note, toldOf } from './editedDay.ts'
import { edited, minutesOf, minutesText, restored } from './minutes.ts'

type Happening = (day: EditedDay) => Promise<void>

/** With how often each happens. */
const HAPPENINGS: [Happening, number][] = [
  [editDuties, 12],
  [restore, 3],
  [answerOffice, 2],
  [acceptDrive, 2],
  [sign, 1],
  [send, 3],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export async function goOn(edit: EditedDay): Promise<void> {
  // Left alone, the app has gone back to today.
  await edit.app.setCurrentLogDate(edit.day)
  await edit.random.oneOf(LOTS)(edit)
}

/** As the log's status, the special move's kind and row. */
const CHOICES = [
  { status: 0 },
  { status: 1 },
  { status: 2 },
  { status: 3 },
  { status: 3, moveType: 1, move: 21 },
  { status: 0, moveType: 2, move: 22 },
] as const

/** The edit page is opened on a row, or on the whole day, and left after some edits. */
async function editDuties(edit: EditedDay): Promise<void> {
  const { app, random, time, day, nextDay } = edit
  const rows = (await app.readDay(day)).filter(({ status }) => status <= 3)
  const { starttime, endtime } = random.chance(70) ? random.oneOf(rows) : { starttime: day, endtime: nextDay }
  const opened = app.openDutyEdit({ startTime: starttime, endTime: endtime, city: 'Joplin', state: 'MO' })
  await time.passes(SECOND)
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
      // Work that is still to come is left out.
      until: (choice.status > 1 ? Math.min(end, roundLastMin(Date.now())) : end) / MINUTE - day / MINUTE,
      duty: choice.status,
      move: 'move' in choice ? choice.move : 0,
    }
    const isRefused = edit.isCertified || wish.until <= wish.from
    const after = isRefused ? undefined : edited(edit.minutes, wish, edit.allowsPersonalDriving)
    note(edit, `edits ${JSON.stringify(wish)}${after ? '' : ', and may not'}`)
    if (after) Object.assign(edit, { minutes: after, changes: edit.changes + 1 })
    opened.page.changeNotes = random.oneOf(['', "Dale's note"])
    await happens(edit, opened.save(choice))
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
  const rows = toldOf(point.rows)
  const end = Math.max(...rows.filter(({ status }) => status <= 3).map(({ endtime }) => endtime))
  const earlier = minutesOf(rows, day, Math.min(end, nextDay))
  if (typeof earlier === 'string') throw new Error(`The server had a broken day: ${earlier}`)
  const after = restored(edit.minutes, earlier)
  note(edit, `restores ${minutesText(earlier)}${edit.isCertified ? ', and may not' : ''}`)
  let outcome: string | undefined
  await happens(
    edit,
    app.getLogSnapShot(day, T).then((found) => {
      outcome = found
    }),
  )
  if (outcome === 'changed') edit.changes++
  if (!edit.isCertified) edit.minutes = after
}

async function sign(edit: EditedDay): Promise<void> {
  const { app, day, isToday } = edit
  // Signed, today would end here.
  if (isToday) return
  note(edit, edit.isCertified ? 'takes his signature back' : 'certifies')
  await happens(edit, edit.isCertified ? app.removeLogSignOff(day) : app.lockElog(day))
  edit.isCertified = !edit.isCertified
}

export async function send(edit: EditedDay): Promise<void> {
  note(edit, 'sends')
  await happens(edit, edit.app.uploadELD('Test'))
}
