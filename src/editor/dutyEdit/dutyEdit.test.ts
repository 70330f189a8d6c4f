import { expect, onTestFinished, test } from 'vitest'
import { effectScope } from 'vue'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigID } from '../../config/settings.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, instantOf, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { getEventsForDate } from '../../elog/day/dayEvents.ts'
import { currentLogDate, setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { at, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { updateElog } from '../../recording/minute/minuteUpdate.ts'
import { AS_WAITING, IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { areHoursKnown } from '../../records/log/hoursLeft.ts'
import { official } from '../duty/official.ts'
import { type DutyEditOptions, openDutyEdit } from './dutyEditPage.ts'

/** As a page that is open for the whole test, or until its `scope` ends. */
function openPage(options: DutyEditOptions) {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return { ...scope.run(() => openDutyEdit(options))!, scope }
}

/** Yesterday's log, as one reads it, with the edit page over it. */
async function editing(log: string, from = '8', to = '12', date?: string) {
  const world = await simulatedDay(date ? { from: date } : {})
  const day = dayDelta(Date.now(), -1)
  await changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: rowsOf(log, day) }), {
    mayCutDriving: 'copy of the server',
  })
  await setCurrentLogDate(day)
  const edit = openPage({ startTime: at(from, day), endTime: at(to, day), city: 'Tulsa', state: 'OK' })
  await world.time.passes(SECOND)
  const audit = async () =>
    (await getEventsForDate(day)).map(({ msg }) => msg).filter((msg) => msg.includes('inserted'))
  return { ...world, day, edit, audit, log: async () => textOf(await readDay(day), day) }
}

test('a driver lays three duties over his day in one visit: each has its audit event', async () => {
  const { edit, log, audit, time } = await editing('off 0-24')
  edit.page.changeNotes = "Dale's truck was loaded"
  await edit.save({ status: ON_DUTY })
  expect([edit.isLaid({ status: OFF_DUTY }), edit.isLaid({ status: ON_DUTY })]).toEqual([false, true])
  edit.page.changeNotes = ''
  edit.step('end', 'earlier')
  await edit.save({ status: SLEEPER })
  const personal = { status: OFF_DUTY, moveType: IN_PERSONAL_CONVEYANCE } as const
  await edit.save(personal)
  expect([edit.isLaid({ status: OFF_DUTY }), edit.isLaid(personal)]).toEqual([false, true])
  expect(await log()).toBe('off 0-8, off* 8-11:45, pc 8-11:45, on* 11:45-12, off* 12-24')
  expect(await audit()).toEqual([
    'On Duty status inserted for 06/09/2026 08:00 to 12:00 from previous status of 0 for 06/09/2026 00:00 to 00:00 ',
    'Sleeping status inserted for 06/09/2026 08:00 to 11:45 from previous status of 3 for 06/09/2026 08:00 to 12:00 ',
    'Off Duty Personal Use status inserted for 06/09/2026 08:00 to 11:45 from previous status of 1 for 06/09/2026 08:00 to 11:45 ',
  ])

  void edit.close()
  await time.passes(MINUTE)
  expect(await log()).toBe('off 0-8, off* 8-11:45, pc 8-11:45, on* 11:45-12, off* 12-24')
})

test('what the driver notes stands in the row, also once the day is repaired', async () => {
  const { edit, day, time } = await editing('off 0-8, on* 8-12, off 12-24', '12', '14')
  edit.page.changeNotes = "Waited for Dale's load"
  await edit.save({ status: ON_DUTY })
  void edit.close()
  await time.passes(MINUTE)
  const noted = (await readDay(day)).filter(({ reason }) => reason.includes('Waited for Dales load'))
  expect(noted).toMatchObject([{ status: ON_DUTY, endtime: at('14', day) }])
})

test.each([
  { why: 'driving was recorded then', log: 'off 0-9, drive 9-10, off 10-24', says: 'INVALID DUTY' },
  { why: 'he has certified the day', log: 'off 0-24', isCertified: true, says: 'LOG CERTIFIED' },
])('an edit is refused because $why: the log keeps, and so does the page', async (refused) => {
  const { edit, log, audit, day, driver, phone } = await editing(refused.log)
  if (refused.isCertified) await lockElog(day)
  const before = await log()
  edit.page.changeNotes = 'Yard work'
  const saved = edit.save({ status: ON_DUTY, moveType: IN_YARD_MOVE })
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: refused.says }])
  driver.answers('Ok')
  await saved
  expect([await log(), await audit()]).toEqual([before, []])
  expect(edit.page).toMatchObject({ changeNotes: 'Yard work', carets: { start: at('8', day) } })
})

test('driving that is recorded while the driver still looks stands, also under a yard move', async () => {
  const { edit, log, audit, phone, driver, day } = await editing('off 0-24')
  const { eLogData } = await import('../../records/log/eLogData.ts')
  const items = eLogData.items
  await changeDay(day, (rows) => ({
    ...NO_CHANGE,
    deletes: rows,
    inserts: rowsOf('off 0-9, drive 9-24', day),
  }))
  eLogData.items = items
  const saved = edit.save({ status: ON_DUTY, moveType: IN_YARD_MOVE })
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'INVALID DUTY' }])
  driver.answers('Ok')
  await saved
  expect([await log(), await audit()]).toEqual(['off 0-9, drive 9-24', []])
})

test('on a day under the older recorder rule a corrected city keeps the row a personal trip, and recorded driving recorded', async () => {
  const { edit, log, audit, day } = await editing('off 0-8, off* 8-12, pc 8-12, drive 12-14, off 14-24')
  setConfigID('ALLOW_DRIVE_UPDATE', 1)
  official.base64Image = 'data:image/png;base64,AAAA'
  edit.page.city = 'Broken Arrow'
  await edit.saveLocation()
  await edit.saveLocation()
  edit.page.carets = { start: at('12', day), end: at('14', day) }
  await edit.saveLocation()
  expect(await log()).toBe('off 0-8, off* 8-12, pc* 8-12, drive 12-14, off 14-24')
  expect((await readDay(day)).map(({ city }) => city)).toEqual([
    null,
    'Broken Arrow',
    'Broken Arrow',
    'Broken Arrow',
    null,
  ])
  // They belong to the day on which the official signed.
  expect(await audit()).toEqual([])
  const signed = (await getEventsForDate(todayMidnight()))
    .map(({ msg }) => msg)
    .filter((msg) => msg.includes('inserted'))
  expect(signed).toEqual([
    expect.stringMatching(
      /^Off Duty Personal Use status inserted by a supervisory .* , Location: Broken Arrow, /,
    ),
    expect.stringMatching(/^Driving status inserted by a supervisory /),
  ])
})

test('waiting time ends the day’s short-haul exemption, but not when the edit is refused', async () => {
  const note = '|150 Air Mile Short-Haul Exemption 395.1(e)(1)|'
  const { edit, day, phone, driver } = await editing('off 0-8, on* 8-24')
  const { eLogData } = await import('../../records/log/eLogData.ts')
  await changeDay(day, (rows) => ({
    ...NO_CHANGE,
    updates: rows.map((row) => ({ ...row, reason: `${note} Gravel` })),
  }))
  const reasons = async () => (await readDay(day)).map(({ reason }) => reason)
  const waits = async (answer: string) => {
    eLogData.items = eLogData.items.map((item) => ({ ...item, short100Exempt: true }))
    const saved = edit.save({ status: OFF_DUTY, countsAs: AS_WAITING })
    await expect.poll(() => phone.dialogs.open).toHaveLength(1)
    const { title } = phone.dialogs.open[0]
    driver.answers(answer)
    await saved
    return title
  }
  const { city } = edit.page
  edit.page.city = ''
  expect(await waits('Ok')).toBe('INVALID LOCATION')
  edit.page.city = city
  expect(await waits('Cancel')).toBe('ADD WAIT TIME')
  expect(await reasons()).toEqual([`${note} Gravel`, `${note} Gravel`])

  await waits('Add Wait Time')
  expect((await reasons()).join()).not.toContain('Short-Haul')
  expect((await reasons())[0]).toBe('Gravel')
})

test.each([
  { date: '2026-11-02T07:00', hours: 25 },
  { date: '2026-03-09T07:00', hours: 23 },
])('on a day of $hours hours a row that is saved as it opened covers itself', async ({ date, hours }) => {
  const { edit, log, day } = await editing(`off 0-3, on* 3-${hours}`, '3', String(hours), date)
  expect(currentLogDate()).toBe(
    instantOf(
      date.startsWith('2026-11') ? { year: 2026, month: 11, day: 1 } : { year: 2026, month: 3, day: 8 },
    ),
  )
  await edit.save({ status: SLEEPER })
  expect(await log()).toBe(`off 0-3, sleep* 3-${hours}`)
  expect(dayDelta(day, 1) - day).toBe(hours * HOUR)
})

test('the driver enters his driving himself, up to the present minute', async () => {
  const { edit, driver, time } = await editing('off 0-24')
  edit.scope.stop()
  void edit.close()
  await time.passes(HOUR)
  await setCurrentLogDate(todayMidnight())
  const today = openPage({})
  await time.passes(SECOND)
  today.page.carets = { start: at('7', todayMidnight()), end: at('20', todayMidnight()) }
  await today.save({ status: DRIVING })
  expect(await driver.log()).toBe('off 0-7, drive* 7-8, off* 8-8:01')
})

test('who lays a rest over the rest of the day rests from now on', async () => {
  const { edit, driver, time } = await editing('off 0-24')
  edit.scope.stop()
  await driver.goes(ON_DUTY)
  await time.passes(HOUR)
  await setCurrentLogDate(todayMidnight())
  const today = openPage({ startTime: Date.now() })
  await time.passes(SECOND)
  await today.save({ status: OFF_DUTY, moveType: IN_PERSONAL_CONVEYANCE })
  today.scope.stop()
  void today.close()
  await time.passes(10 * MINUTE)
  expect(textOf(await readDay(todayMidnight()))).toBe('off 0-7, on 7-8, off* 8-8:11, pc 8-8:11')
})

test.each([
  {
    who: 'had tapped Off Duty by mistake at eight',
    from: '8',
    taps: [ON_DUTY],
    after: 'on* 8-9:16',
  },
  {
    who: 'had rested since eight, and taps Sleeper first',
    from: '8:30',
    taps: [SLEEPER, ON_DUTY],
    after: 'off 8-8:30, on* 8:30-9:18',
  },
] as const)(
  'who $who, and lays On Duty from $from over his log up to now, is at work',
  async ({ from, taps, after }) => {
    const { driver, time } = await simulatedDay()
    await driver.goes(ON_DUTY)
    await time.passes(HOUR)
    await driver.goes(OFF_DUTY)
    await time.passes(HOUR)
    await setCurrentLogDate(todayMidnight())
    const today = openPage({ startTime: at(from, todayMidnight()), endTime: at('9:01', todayMidnight()) })
    await time.passes(3 * MINUTE)
    for (const status of taps) {
      await today.save({ status })
      await time.passes(2 * MINUTE)
      await updateElog()
    }
    today.scope.stop()
    void today.close()
    await time.passes(10 * MINUTE)
    expect(await driver.log()).toBe(`off 0-7, on 7-8, ${after}`)
  },
)

test('who has corrected his log for some minutes finds his hours as he leaves the page', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(20 * SECOND)
  const { close, scope } = openPage({})
  await time.passes(4.5 * MINUTE)
  scope.stop()
  void close()
  await time.passes(2 * SECOND)
  expect([areHoursKnown(), await driver.log()]).toEqual([true, 'off 0-7, on 7-7:05'])
})

test('at midnight the page keeps the day that the driver is at work on', async () => {
  const { day, time } = await editing('off 0-24')
  await setCurrentLogDate(todayMidnight())
  await time.passes(SECOND)
  expect(currentLogDate()).toBe(day)
})
