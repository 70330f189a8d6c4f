import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import type { EditionFlags } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { getAuthority, setAuthority } from '../../elog/rows/authority.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { getViolations } from '../../hos/violations.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { toggleRuleCountry } from '../page/tools/dayTools.ts'
import { setAllDayExempt } from './agriculture.ts'
import { clearAllDay100MileExempt, setAllDay100MileExempt, setShortHaulOption } from './airMiles.ts'
import { deferOffDuty, removeDeferOffDuty } from './deferral.ts'
import { setShortHaul16 } from './shortHaul.ts'

const back = (days: number) => dayDelta(todayMidnight(), -days)
const SIXTEEN = '|16 Hour Short-Haul Exception 395.1(o)|'

/** A driver at work, whose last days are off duty 0-8 and on duty 8-10. */
async function begin(edition: Partial<EditionFlags> = {}) {
  const day = await simulatedDay({ edition })
  for (const days of [6, 5, 4, 3, 2, 1]) await work(back(days))
  return day
}

const work = (day: number, reason = 'hay') =>
  changeDay(
    day,
    (rows) => ({
      ...NO_CHANGE,
      deletes: rows,
      inserts: [
        newRow({ status: 0, starttime: day, endtime: day + 8 * HOUR, reason }),
        newRow({ status: 3, starttime: day + 8 * HOUR, endtime: day + 10 * HOUR, reason }),
      ],
    }),
    { evenCertified: true, mayCutDriving: 'copy of the server' },
  )

const marksOf = async (day: number) =>
  (await readDay(day))
    .filter(({ status }) => [70, 71].includes(status) || status > 300)
    .map(({ status }) => status)
const dutiesOf = async (day: number) => (await readDay(day)).filter(isDutyRow)
const reasonsOf = async (day: number) => (await dutiesOf(day)).map(({ reason }) => reason)
const notes = async (word: string) =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE msg LIKE ?', [`%${word}%`])).map(
    ({ msg }) => msg,
  )

test('an air-mile exemption stands once, whatever was claimed before, and goes without other notes', async () => {
  await begin({ shortHaulDriver: 1 })
  const day = back(1)
  await work(day, `${SIXTEEN} hay`)
  await setCurrentLogDate(day)
  await setAllDay100MileExempt()
  expect(await marksOf(day)).toEqual([70])
  await setAllDay100MileExempt(1)
  // The rules keep what the driver claims.
  await getViolations(day)
  expect(await marksOf(day)).toEqual([71])
  const claimed = `|150 Air Mile Non-CDL-Driver Short-Haul Exemption 395.1(e)(2)|${SIXTEEN} hay`
  expect(await reasonsOf(day)).toEqual([claimed, claimed])

  await clearAllDay100MileExempt()
  expect(await marksOf(day)).toEqual([])
  expect(await reasonsOf(day)).toEqual([`${SIXTEEN} hay`, `${SIXTEEN} hay`])
  expect(await notes('mile Exemption')).toEqual([
    'Set all day 100 mile Exemption for 06/09/2026',
    'Set all day 100 mile Exemption for 06/09/2026',
    'Clear all day 150 mile Exemption for 06/09/2026',
  ])
})

test('a day with waiting time gets no air-mile exemption, and a certified one nothing at all', async () => {
  const { driver, phone } = await begin({ ogm: 1 })
  setConfigID('OIL_WAITING_TIME_EXCEPTION', 1)
  await changeDay(back(1), (rows) => ({
    ...NO_CHANGE,
    updates: rows.map((row) => ({ ...row, authority: setAuthority(row.authority, { waitTime: 'W' }) })),
  }))
  await setCurrentLogDate(back(1))
  driver.answers('Ok')
  await setAllDay100MileExempt()
  expect(await marksOf(back(1))).toEqual([])

  await lockElog(back(2))
  await setCurrentLogDate(back(2))
  const before = await readDay(back(2))
  for (const edit of [setAllDayExempt, setAllDay100MileExempt, () => setShortHaul16('S')]) {
    driver.answers('Ok')
    await edit()
  }
  expect(await readDay(back(2))).toEqual(before)
  expect(phone.dialogs.open).toEqual([])
  expect(await notes('exemption')).toEqual([])
})

test('the choice in the list of reporting locations changes only its own day, and only when it is another one', async () => {
  await begin({ shortHaulDriver: 1 })
  await setShortHaulOption(back(2), 0)
  await setShortHaulOption(back(1), 1)
  await setCurrentLogDate(back(2))
  expect(eLogData.found70).toBe(0)
  const before = await readDay(back(2))
  await setShortHaulOption(back(2), 0)
  expect(await readDay(back(2))).toEqual(before)
  await setShortHaulOption(back(2), -1)
  expect([await marksOf(back(2)), await marksOf(back(1))]).toEqual([[], [71]])
})

test('the agriculture exemption of a whole day takes the place of other notes', async () => {
  await begin({ agriculture: 1 })
  await work(back(1), `${SIXTEEN} hay`)
  await setCurrentLogDate(back(1))
  await setAllDayExempt()
  const note = '|Agriculture Exemption 395.1(k)| hay'
  expect(await reasonsOf(back(1))).toEqual([note, note])
  expect((await dutiesOf(back(1))).map(({ authority }) => getAuthority(authority).manAgExempt)).toEqual([
    'M',
    'M',
  ])
})

test.each([
  { other: 6, answers: [], isSet: true },
  { other: 5, answers: ['Yes'], isSet: true },
  { other: 5, answers: ['Cancel'], isSet: false },
  // Of a past day, a later one counts.
  { other: 0, answers: ['Yes'], isSet: true },
])('a 16-hour day $other days back: $answers', async ({ other, answers, isSet }) => {
  const { driver, phone } = await begin({ shortHaulDriver: 1 })
  setConfigID('SHORT_HAUL_EXCEPTION', 1)
  const day = other === 0 ? back(1) : todayMidnight()
  await work(back(other), SIXTEEN)
  await setCurrentLogDate(day)
  hoursLeft.startOfCycle = 0
  for (const answer of answers) driver.answers(answer)
  await setShortHaul16('S')
  expect(phone.dialogs.open).toEqual([])
  expect((await reasonsOf(day)).every((reason) => reason.includes(SIXTEEN))).toBe(isSet)
  expect(await notes('another 16 Hour day')).toHaveLength(isSet ? answers.length : 0)

  const before = isSet ? await reasonsOf(day) : []
  await setShortHaul16('')
  if (isSet) expect(await reasonsOf(day)).toEqual(before.map((reason) => reason.replace(SIXTEEN, '').trim()))
})

test('hours deferred today are made up for tomorrow, those of a past day on the next one', async () => {
  const { driver } = await begin()
  expect(await deferOffDuty(todayMidnight(), 2)).toBe(true)
  expect(await marksOf(todayMidnight())).toEqual([302])

  await setCurrentLogDate(back(3))
  await deferOffDuty(back(3), 1)
  await setCurrentLogDate(back(4))
  // The deferral that began a day later gives way, with all that belongs to it.
  await deferOffDuty(back(4), 2)
  expect(await Promise.all([4, 3, 2].map((days) => marksOf(back(days))))).toEqual([[302], [312], []])

  await db.transact([{ sql: 'UPDATE elog SET uploaded = 1', values: [] }])
  driver.answers('Yes')
  await removeDeferOffDuty()
  expect(await Promise.all([4, 3].map((days) => marksOf(back(days))))).toEqual([[], []])
  const waiting = await db.read<{ logdate: number }>(
    'SELECT DISTINCT logdate FROM elog WHERE uploaded <> 1 AND logdate < ?',
    [back(2)],
  )
  expect(waiting.map(({ logdate }) => logdate).sort()).toEqual([back(4), back(3)])
  expect(await notes('Off-Duty hours')).toEqual([
    'Driver added deferred 2 Off-Duty hours for 06/10/2026 00:00',
    'Driver added deferred 1 Off-Duty hours for 06/07/2026 00:00',
    'Driver added deferred 2 Off-Duty hours for 06/06/2026 00:00',
    'Driver removed deferred Off-Duty hours for 06/06/2026 00:00',
  ])
})

test.each(['', 0, 1.5, 3] as const)('%j hours can’t be deferred', async (hours) => {
  const { driver } = await begin()
  driver.answers('Ok')
  expect(await deferOffDuty(todayMidnight(), hours)).toBe(false)
  expect(await marksOf(todayMidnight())).toEqual([])
})

test('no half of a deferral is left beside a certified day, and the driver reads which one that is', async () => {
  const { driver, phone, time } = await begin()
  await lockElog(back(2))
  await setCurrentLogDate(back(3))
  const deferred = deferOffDuty(back(3), 1)
  await time.settled()
  expect(phone.dialogs.open.at(-1)?.message).toMatch(/06\/08\/2026/)
  driver.answers('Ok')
  expect(await deferred).toBe(false)
  expect(await marksOf(back(3))).toEqual([])
})

test('the flag changes the rules to those of the other country, and back', async () => {
  const { driver } = await begin()
  setConfigID('CANADA_CYCLE_SELECTION', 0)
  driver.answers('dismisses')
  await toggleRuleCountry()
  expect(configNumber('RULE_COUNTRY')).toBe(0)
  driver.answers('Switch to Canada')
  await toggleRuleCountry()
  expect([configNumber('RULE_COUNTRY'), configNumber('CYCLE')]).toEqual([1, 3])
  driver.answers('Switch to US')
  await toggleRuleCountry()
  expect(configNumber('RULE_COUNTRY')).toBe(0)
})
