/*
 * Checks what the list of commodity sources stores when it closes, and for which day. Each test
 * prepares a simulated day, opens the list through the panel, closes it with `closePanel`, and
 * then reads the day's rows back, since the option is written only by the panel's `close`. `show`
 * moves the shown day first, because the list takes its day from there when it opens.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../sim/sourcesDay.ts'
import { isAgExempt } from '../../config/facts/ruleChoices.ts'
import type { EditionFlags } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { setRouteDays } from '../../jobs/route/dayLists.ts'
import { emptyRouteDay } from '../../jobs/route/routeItem.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { jobList } from '../../records/route/jobList.ts'
import { type ShortHaulOption, setShortHaulOption } from '../exemptions/airMiles.ts'
import { closePanel, openPanel } from '../panels.ts'
import { goToCommoditySourceList, showSourceList } from './showSources.ts'
import type { DaySourceList } from './sourceList.ts'

async function show(day: number) {
  eLogData.currentLogDate = day
  await getTruckLogData()
  await showSourceList()
  return (openPanel.panel!.props as { list: DaySourceList }).list
}

/**
 * The option is kept as a row's status, 70 plus the option: status 71 reads as 1, and a day
 * without an option gives an empty list.
 */
const optionsOf = async (day: number) => (await readDay(day)).map(({ status }) => status - 70)

async function reportsInJoplin(edition: Partial<EditionFlags>) {
  const day = await sourcesDay(edition)
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  setRouteDays([...emptyRouteDay(yesterday, [4, 21]), ...jobList.joblistAll])
  for (const shown of [yesterday, today]) await day.adds('Spring River Yard', {}, shown)
  return { ...day, today, yesterday }
}

test('who only looks at his reporting location keeps the day’s option, and a choice is that of its own day', async () => {
  const { today, yesterday } = await reportsInJoplin({ shortHaulDriver: 1 })
  await setShortHaulOption(yesterday, 0)
  expect((await show(yesterday)).shortHaulOption.value).toBe(0)
  await closePanel()
  // Nothing was chosen, so closing stores nothing: yesterday keeps its 0.
  expect([await optionsOf(yesterday), await optionsOf(today)]).toEqual([[0], []])

  const list = await show(yesterday)
  list.shortHaulOption.value = 1
  // The shown day changes while the list is open. The list has held on to yesterday since it
  // opened, so the 1 must land there and today stay empty.
  eLogData.currentLogDate = today
  await closePanel()
  expect([await optionsOf(yesterday), await optionsOf(today)]).toEqual([[1], []])
  expect((await show(today)).shortHaulOption.value).toBe(-1)
})

// Only the waste edition fills in an option by itself, and only where the log has none: -1 becomes
// 1, but a 0 stays.
test.each<[keyof EditionFlags, ShortHaulOption, ShortHaulOption[]]>([
  ['waste', -1, [1]],
  ['waste', 0, [0]],
  ['construction', -1, []],
  ['construction', 0, [0]],
])('a look in the edition for %s, where the log claims %s, leaves %j', async (edition, claimed, left) => {
  const { today } = await reportsInJoplin({ [edition]: 1 })
  await setShortHaulOption(today, claimed)
  await show(today)
  await closePanel()
  expect(await optionsOf(today)).toEqual(left)
})

test('who opens his commodity sources claims the exemption, and has settled today’s himself', async () => {
  await sourcesDay({ agriculture: 1 })
  await goToCommoditySourceList()
  expect([isAgExempt(), jobList.enterCommodityList]).toEqual([true, Date.now()])
})
