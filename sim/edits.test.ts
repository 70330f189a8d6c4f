import { isDeepStrictEqual } from 'node:util'
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../src/core/text/units.ts'
import type { ElogRow } from '../src/records/log/elogRow.ts'
import { claimed } from './edits/claims.ts'
import { atServer, type EditedDay, openEditedDay, type Truth } from './edits/editedDay.ts'
import { goOn, sendAll } from './edits/happenings.ts'
import { minutesOf, minutesText, settled } from './edits/minutes.ts'
import { seeds } from './weeks/beginning.ts'

const HAPPENINGS = 25

const textOf = (found: ReturnType<typeof minutesOf>) =>
  typeof found === 'string' ? found : minutesText(found)

const OF_CHANGE =
  /status inserted|^(Restored Log|Accepted Log Change|Reviewed Unidentified Driving|Certifying Log)/

/** How many changes of the log's duties, or of its certification, the audit tells of. */
const audited = async ({ app }: EditedDay) =>
  (await app.db.read<{ msg: string }>('SELECT msg FROM eventlog')).filter(({ msg }) => OF_CHANGE.test(msg))
    .length

/** What the driver has signed. The engine's odometer and hours still reach a certified day, so they are left out. */
const signedText = ({ status, starttime, endtime, eventstatus, city, state, reason }: ElogRow) =>
  JSON.stringify([status, starttime, endtime, eventstatus, city, state, reason])

/** The log tells each minute once. The minutes that were over before this step are as the driver wants them. */
async function expectTruth(edit: EditedDay): Promise<void> {
  const { app, day, toldUntil, story } = edit
  const rows = await app.readDay(day)
  const told = minutesOf(rows, day, toldUntil())
  story.push(`  ${textOf(told)}`)
  if (typeof told === 'string') throw new Error(told)
  const found = {
    minutes: minutesText(told.slice(0, edit.minutes.length)),
    isCertified: await app.checkElogLock(day),
    changes: await audited(edit),
  }
  const wanted = ({ minutes, isCertified, changes }: Truth) => ({
    minutes: minutesText(settled(minutes, told)),
    isCertified,
    changes,
  })
  // If the phone was full or the app killed, all of the change is stored or nothing.
  if (edit.before && isDeepStrictEqual(found, wanted(edit.before))) Object.assign(edit, edit.before)
  edit.before = undefined
  expect(found).toEqual(wanted(edit))
  edit.minutes = told

  const signed = rows.map(signedText).join()
  if (edit.isCertified && edit.signed) expect(signed).toBe(edit.signed)
  edit.signed = edit.isCertified ? signed : ''

  if (!edit.claimed) return
  // The audit may also tell of a claim that changes nothing.
  const { text, events } = await claimed(edit)
  if (text !== edit.claimed.text) expect(events).toBe(edit.claimed.events + 1)
  if (edit.isCertified) expect({ text, events }).toEqual(edit.claimed)
  edit.claimed = undefined
}

const SEEDS = seeds('1-6')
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
    await sendAll(edit)
    await time.passes(10 * SECOND)
    const sent = minutesOf(atServer(edit), day, day + edit.minutes.length * MINUTE)
    expect(textOf(sent)).toBe(minutesText(edit.minutes))
  },
)
