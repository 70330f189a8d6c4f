import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../src/core/units.ts'
import { atServer, type EditedDay, openEditedDay } from './edits/editedDay.ts'
import { goOn, send } from './edits/happenings.ts'
import { minutesOf, minutesText, settled } from './edits/minutes.ts'
import { seeds } from './weeks/beginning.ts'

const HAPPENINGS = 25

const textOf = (found: ReturnType<typeof minutesOf>) =>
  typeof found === 'string' ? found : minutesText(found)

const OF_CHANGE = /status inserted|^(Restored Log|Accepted Log Change|Reviewed Unidentified Driving)/

/** Those that tell of a change of the log's duties. */
const audited = async ({ app }: EditedDay) =>
  (await app.db.read<{ msg: string }>('SELECT msg FROM eventlog')).filter(({ msg }) => OF_CHANGE.test(msg))
    .length

/** Each minute is told once, and those that the driver has had behind him as he wants them. */
async function expectTruth(edit: EditedDay): Promise<void> {
  const { app, day, toldUntil, story } = edit
  const told = minutesOf(await app.readDay(day), day, toldUntil())
  story.push(`  ${textOf(told)}`)
  if (typeof told === 'string') throw new Error(told)
  const past = told.slice(0, edit.minutes.length)
  expect(minutesText(past)).toBe(minutesText(settled(edit.minutes, told)))
  expect(await audited(edit)).toBe(edit.changes)
  edit.minutes = told
}

const SEEDS = seeds('1-9')
test.each([
  ...SEEDS.map((seed) => ['yesterday', seed] as const),
  ...SEEDS.map((seed) => ['today', seed] as const),
])(
  'whatever the driver edits %s, his day says it minute by minute, and so does the server’s (%i)',
  async (which, seed) => {
    const edit = await openEditedDay(seed, which)
    const { time, day, isToday } = edit
    for (let count = 0; count < HAPPENINGS; count++) {
      await goOn(edit)
      // The log catches up with the present minute.
      if (isToday) await time.passes(2 * MINUTE)
      await expectTruth(edit)
    }
    await send(edit)
    await time.passes(10 * SECOND)
    const sent = minutesOf(atServer(edit), day, day + edit.minutes.length * MINUTE)
    expect(textOf(sent)).toBe(minutesText(edit.minutes))
  },
)
