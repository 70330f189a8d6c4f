/*
 * Tests the notes on two levels. The first two tables call the functions of noteTexts directly
 * with made-up rows. The other tests work on a simulated day: openLog stores two duties for
 * yesterday, writeNote opens the panel and fills in the draft, and the rows are read back with
 * readDay. Filling in the draft stores nothing by itself, so a test must close the panel, call
 * storeAllHeld or choose an exemption before it looks at the rows.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigID } from '../../config/settings.ts'
import type { EditionFlags } from '../../core/build.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { pageStack } from '../../core/screen/pages/pageStack.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { isDutyRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { getViolations } from '../../hos/violations.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { closePanel, openPanel } from '../panels.ts'
import type { Note } from './note.ts'
import { enterViolationReason } from './notes.ts'
import { rewrittenNote, shownNote, storedNote } from './noteTexts.ts'

/**
 * The bars are part of a regulation's text. Typed words lose theirs in rewrittenNote, and without
 * bars they claim nothing.
 */
const SIXTEEN = '|16 Hour Short-Haul Exception 395.1(o)|'
const FARM = '|Agriculture Exemption 395.1(k)|'
const DEFERRED = '|Off-Duty deferral day 1|'
/**
 * An authority that getAuthority reads as claimed by hand. It makes storedNote put the farm text
 * back.
 */
const CLAIMED = '0||M'

// In the first row the driver sees the deferral and "hay". Storing takes the deferral out of the
// text, which leaves "hay", and puts the 16 hour text in front again, although he never saw it.
test.each([
  {
    who: 'a Canadian driver sees his own rules’ notes, and rewrites no note of any rule',
    isCanadian: true,
    row: { reason: `${SIXTEEN} hay`, violation: DEFERRED },
    shown: `${DEFERRED} hay`,
    stored: { reason: `${SIXTEEN} hay`, violation: DEFERRED },
  },
  {
    who: 'under US rules the note is the driver’s',
    row: { reason: `${SIXTEEN} hay`, violation: DEFERRED },
    shown: `${SIXTEEN} hay`,
    stored: { reason: `${SIXTEEN} hay`, violation: '' },
  },
  {
    who: 'what was claimed by hand is noted again',
    row: { reason: 'hay', violation: null, authority: CLAIMED },
    shown: 'hay',
    stored: { reason: `${FARM} hay`, violation: '' },
  },
])('$who', ({ row, isCanadian = false, shown, stored }) => {
  expect(shownNote(row, isCanadian)).toBe(shown)
  // The text goes back just as it was shown, as if the driver had edited nothing. The empty
  // authority stands before the spread, so the third row's own one replaces it.
  expect(storedNote({ authority: '', ...row }, shown, isCanadian)).toEqual(stored)
})

// In the second row the old note holds only the farm text, so only its first copy keeps its bars.
// The 16 hour text and the second copy lose theirs, and the pattern therefore allows exactly two
// bars. In the last row each bar goes but the spaces around it stay, which leaves two in a row.
test.each([
  { before: 'hay', typed: `${SIXTEEN} hay`, stored: '16 Hour Short-Haul Exception 395.1(o) hay' },
  { before: `${FARM} hay`, typed: `${FARM}${SIXTEEN.slice(1)}${FARM.slice(1)}`, stored: /^\|[^|]*\|[^|]*$/ },
  { before: `${SIXTEEN} hay`, typed: `${SIXTEEN} oats`, stored: `${SIXTEEN} oats` },
  { before: `${SIXTEEN} hay`, typed: 'hay', stored: 'hay' },
  { before: null, typed: 'dock 4 | waited | closed', stored: 'dock 4  waited  closed' },
])('who types "$typed" claims no exemption that he had not', ({ before, typed, stored }) => {
  expect(rewrittenNote(before, typed)).toEqual(
    typeof stored === 'string' ? stored : expect.stringMatching(stored),
  )
})

/** Yesterday, Dale drove from midnight to 3 PM; today he is off duty. The log page is open. */
async function openLog(edition: Partial<EditionFlags> = {}) {
  const day = await simulatedDay({ edition })
  const yesterday = dayDelta(todayMidnight(), -1)
  // Hours count from yesterday's midnight, and the status is driving unless another is given:
  // drives(15, 24, 0) is off duty from 3 PM to the end of the day.
  const drives = (from: number, to: number, status = 2) =>
    newRow({ status, starttime: yesterday + from * HOUR, endtime: yesterday + to * HOUR })
  // All old rows go, so the tests can rely on exactly two duties, the drive first and the rest
  // second.
  await changeDay(
    yesterday,
    (rows) => ({
      ...NO_CHANGE,
      deletes: rows,
      inserts: [drives(0, 15), drives(15, 24, 0)],
    }),
    { mayCutDriving: 'copy of the server' },
  )
  // Fifteen hours at the wheel break more than one limit. The test that follows a violation needs
  // at least two of them.
  await getViolations(yesterday)
  await setCurrentLogDate(yesterday)
  // A refused note is opened again only while the log page is on top, so the tests of refusals
  // need this stack.
  pageStack.pages = (['home', 'elogedit'] as const).map((name) => ({ name, options: {} }))
  return { ...day, yesterday }
}

async function writeNote(entry: LogItem | Violation, reason: string): Promise<Note> {
  await enterViolationReason(entry)
  const { note } = openPanel.panel!.props as { note: Note }
  // This stands for typing. The note is handed back with its panel still open.
  note.draft.reason = reason
  return note
}

/**
 * The reasons come in the order of the rows, so a pair such as ['long way', ''] means the drive
 * and then the rest.
 */
const reasonsOf = async (day: number, kind: typeof isDutyRow) =>
  (await readDay(day)).filter(kind).map(({ reason }) => reason)

test('a note lands on its violation, however the list changes while the driver writes, and is sent', async () => {
  const { yesterday, time } = await openLog()
  const [first, second] = eLogData.violations
  expect(second).toBeDefined()
  await writeNote(second, "Closed road, wasn't #1")
  // The first one goes, and the second one counts on.
  const is = (violation: Violation) => (row: ElogRow) => row.violation === violation.desc
  // The same breach with a new figure in its text. A note that looked for the exact description
  // would no longer find its row.
  const later = second.desc.replace(' - US', ', 71.25 hrs - US')
  await changeDay(yesterday, (rows) => ({
    ...NO_CHANGE,
    deletes: rows.filter(is(first)),
    updates: rows.filter(is(second)).map((row) => ({ ...row, violation: later })),
  }))
  await closePanel()
  // Exactly one row may carry a reason, so this also shows that the note landed on no other row.
  // The apostrophe and the # are gone because cleanReason removes them.
  const noted = (await readDay(yesterday)).filter(({ reason }) => reason !== '' && reason !== null)
  expect(noted.map(({ reason, violation }) => [violation, reason])).toEqual([[later, 'Closed road, wasnt 1']])
  await time.passes(20 * SECOND)
  expect(await reasonsOf(yesterday, isViolationRow)).toContain('Closed road, wasnt 1')
})

test('a note that is being typed outlasts the end of the app', async () => {
  const { yesterday } = await openLog()
  await writeNote(eLogData.items[1], 'Waited for the forklift')
  // The panel is still open here: the draft must be stored without closePanel.
  await storeAllHeld()
  expect(await reasonsOf(yesterday, isDutyRow)).toContain('Waited for the forklift')
})

test('who only looks at a note leaves it as it was written', async () => {
  const { yesterday } = await openLog()
  const reason = 'Détour: 5 km'
  await changeDay(yesterday, (rows) => ({
    ...NO_CHANGE,
    updates: rows.filter(isDutyRow).map((row) => ({ ...row, reason, violation: DEFERRED })),
  }))
  // The draft stays as it was opened, so saveReason returns before it cleans or stores anything.
  // Storing under US rules would have emptied the violation too.
  await enterViolationReason(eLogData.items[0])
  await closePanel()
  expect((await readDay(yesterday)).filter(isDutyRow)).toMatchObject([
    { reason, violation: DEFERRED },
    { reason, violation: DEFERRED },
  ])
})

test('the return to today stores what is being typed on the day it was typed for', async () => {
  const { yesterday } = await openLog()
  await writeNote(eLogData.items[0], 'long way')
  // The shown day changes while the draft is still unsaved. The note keeps the day on which it was
  // opened, so it must not follow.
  await setCurrentLogDate(todayMidnight())
  await closePanel()
  expect(await reasonsOf(yesterday, isDutyRow)).toEqual(['long way', ''])
  expect(await reasonsOf(todayMidnight(), isDutyRow)).not.toContain('long way')
})

test('a Canadian driver’s note of three letters is asked for again, and nobody writes on a certified day', async () => {
  const { phone, yesterday, time } = await openLog()
  setConfigID('HOME_COUNTRY', 1)
  phone.dialogs.answer('Ok')
  await writeNote(eLogData.items[0], 'hay')
  await closePanel()
  // Closing doesn't wait for the message and the reopening, so both must settle before the panel
  // is read.
  await time.settled()
  const { note } = openPanel.panel!.props as { note: Note }
  // The same note comes back, so the driver finds his three letters and can add to them.
  expect(note.draft.reason).toBe('hay')
  expect(await reasonsOf(yesterday, isDutyRow)).toEqual(['', ''])
  note.draft.reason = 'hay bales'
  await closePanel()
  expect(await reasonsOf(yesterday, isDutyRow)).toEqual(['hay bales', ''])

  // A note reads whether the day is certified when it opens, so the lock must come before
  // writeNote.
  await lockElog(yesterday)
  await writeNote(eLogData.items[0], 'something else')
  await closePanel()
  expect(await reasonsOf(yesterday, isDutyRow)).toEqual(['hay bales', ''])
  expect(phone.dialogs.open).toEqual([])
})

// The second text keeps its "2" after cleaning. A check for an empty result alone would let that
// replace "Closed road".
test.each(['ਪਰਾਗ ਦੀਆਂ ਗੰਢਾਂ', '刹车 2'])(
  'a note that can’t be kept is asked for again, and takes no older one away: "%s"',
  async (reason) => {
    const { phone, yesterday, time } = await openLog()
    await writeNote(eLogData.items[0], 'Closed road')
    await closePanel()
    phone.dialogs.answer('Ok')
    await writeNote(eLogData.items[0], reason)
    await closePanel()
    await time.settled()
    const { note } = openPanel.panel!.props as { note: Note }
    expect([note.draft.reason, await reasonsOf(yesterday, isDutyRow)]).toEqual([reason, ['Closed road', '']])
  },
)

test('a farm driver puts a duty under the agriculture exemption, and takes it out', async () => {
  const { yesterday } = await openLog({ agriculture: 1 })
  // The 16 hour text is only in the draft. The claim keeps the driver's own "hay" and puts the
  // farm text before it.
  const { draft, exemptions, choose } = await writeNote(eLogData.items[1], `${SIXTEEN} hay`)
  const stored = async () => {
    const { reason, authority } = (await readDay(yesterday)).filter(isDutyRow).at(-1)!
    return [reason, getAuthority(authority).manAgExempt]
  }
  // An exemption is stored at once, with the panel still open.
  await choose(exemptions[0], true)
  expect([draft.reason, ...(await stored())]).toEqual([`${FARM} hay`, `${FARM} hay`, 'M'])
  await choose(exemptions[0], false)
  // The draft equals what was stored last, so closing must not change the row again.
  await closePanel()
  expect(await stored()).toEqual(['hay', ''])
})
