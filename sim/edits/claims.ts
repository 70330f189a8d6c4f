// What the driver claims for a whole day, or notes beside a duty. It changes no minute.
import { type EditedDay, happens, note } from './editedDay.ts'

/** The audit tells of every radius and every deferral. Of a day of 16 hours it tells only what that replaces. */
const OF_CLAIM = /all day|deferred/i

/** What is claimed, and how many claims the audit tells of. */
export async function claimed({ app, day }: EditedDay) {
  const rows = await app.readDay(day)
  const markers = rows.filter(({ status }) => [70, 71, 301, 302, 311, 312].includes(status))
  const events = await app.db.read<{ msg: string }>('SELECT msg FROM eventlog')
  return {
    text: markers
      .map(({ status }) => status)
      .sort()
      .join(),
    events: events.filter(({ msg }) => OF_CLAIM.test(msg)).length,
  }
}

export async function claim(edit: EditedDay): Promise<void> {
  const { app, random, day } = edit
  const claims = {
    'a day of 16 hours': () => app.setShortHaul16('S'),
    'no day of 16 hours': () => app.setShortHaul16(''),
    'a radius': () => app.setAllDay100MileExempt(random.oneOf([0, 1])),
    'no radius': () => app.clearAllDay100MileExempt(),
    'deferred hours': () => app.deferOffDuty(day, random.oneOf([1, 2])),
    'no deferred hours': () => app.removeDeferOffDuty(),
  }
  const name = random.oneOf(Object.keys(claims) as (keyof typeof claims)[])
  note(edit, `claims ${name}`)
  edit.claimed = await claimed(edit)
  await happens(edit, claims[name]())
}

export async function writeNote(edit: EditedDay): Promise<void> {
  const { app, random } = edit
  const { items, violations } = app.eLogData
  const written = app.openNote(random.oneOf([...items, ...violations]))
  written.draft.reason = random.oneOf(['', 'Waited for the forklift', "Driver's door was open"])
  note(edit, `notes "${written.draft.reason}"`)
  await happens(edit, written.saveReason())
}
