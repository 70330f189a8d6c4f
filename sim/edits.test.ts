import { expect, test } from 'vitest'
import { MINUTE } from '../src/core/units.ts'
import { atServer, type EditedDay, openEditedDay } from './edits/editedDay.ts'
import { goOn, send } from './edits/happenings.ts'
import { minutesOf, minutesText, settled } from './edits/minutes.ts'
import { seeds } from './weeks/beginning.ts'

const HAPPENINGS = 25

const textOf = (found: ReturnType<typeof minutesOf>) =>
  typeof found === 'string' ? found : minutesText(found)

/** Those that tell of a change of the log's duties. */
const audited = async ({ app }: EditedDay) =>
  (await app.db.read(`SELECT 1 FROM eventlog WHERE msg LIKE '%status inserted%' OR msg LIKE 'Restored Log%'`))
    .length

test.each(seeds('1-12'))(
  'whatever the driver edits, his day says it minute by minute, and so does the server’s (%i)',
  async (seed) => {
    const edit = await openEditedDay(seed)
    const { app, day, nextDay, time } = edit
    for (let count = 0; count < HAPPENINGS; count++) {
      await goOn(edit)
      const told = minutesOf(await app.readDay(day), day, nextDay)
      edit.story.push(`  ${textOf(told)}`)
      if (typeof told !== 'string') edit.minutes = settled(edit.minutes, told)
      expect(textOf(told)).toBe(minutesText(edit.minutes))
      expect(await audited(edit)).toBe(edit.changes)
    }
    await send(edit)
    await time.passes(2 * MINUTE)
    expect(textOf(minutesOf(atServer(edit), day, nextDay))).toBe(minutesText(edit.minutes))
  },
)
