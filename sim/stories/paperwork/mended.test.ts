// Defects of the evening, mended over night, and the evening's log is signed.
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import type { Previous } from '../../../src/inspection/record/previousInspections.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { dayIn } from '../../rounds/telling.ts'
import { passes, rests, sleepsUntil, type Week } from '../../rounds/week.ts'
import { canadian, canadianRepair, inspection, type Paper, resolution } from '../../weeks/papers/pages.ts'

async function writesDown(week: Week, paper: Paper): Promise<void> {
  const { app } = week
  await app.pushPage(paper.opens)
  const { page, fill } = await paper.open()
  fill()
  if (paper.opens.startsWith('inspection')) app.phone.dialogs.answer('Yes')
  void page.exit()
  await passes(week, 2 * MINUTE)
  expect([app.topPage(), app.phone.dialogs.open]).toEqual(['home', []])
}

test.each([
  { country: 'the US', found: inspection(1, 3, true), repair: resolution, next: inspection(1, 2, false) },
  { country: 'Canada', found: canadian(2, true), repair: canadianRepair, next: canadian(1, false) },
])(
  'in $country, a defect of last evening that is mended isn’t told any more, and the signed evening stays signed',
  async ({ found, repair, next }) => {
    const week = await dayIn('plain')
    const { app } = week
    await app.setCurrentDuty(ON_DUTY)
    await passes(week, 5 * MINUTE)
    await writesDown(week, found)
    await app.setCurrentDuty(OFF_DUTY)
    await passes(week, 5 * MINUTE)
    await sleepsUntil(week, dayDelta(todayMidnight(), 1) + 6 * HOUR)
    const yesterday = dayDelta(todayMidnight(), -1)
    await app.lockElog(yesterday)
    await passes(week, 5 * MINUTE)
    await app.setCurrentDuty(ON_DUTY)
    await passes(week, 5 * MINUTE)

    const toldDefects = async () => {
      await app.pushPage(next.opens)
      const { page } = await next.open()
      await passes(week, MINUTE)
      app.pageStack.pages.pop()
      const { before } = page as unknown as { before: { prevInspections: Previous[] } }
      return before.prevInspections.filter(({ defects, isMended }) => defects.length > 0 && !isMended).length
    }
    expect(await toldDefects()).toBe(1)
    const [mended] = await app.db.read<ElogRow>('SELECT rowid, * FROM elog WHERE defects > 0')
    await writesDown(week, repair(mended))
    await rests(week)
    expect(await toldDefects()).toBe(0)
    const types = week.carrier.holdings.received.vehicleRecords.map(({ TYPE }) => TYPE)
    const certified = await app.db.read('SELECT 1 FROM elog WHERE status = 4 AND logdate = ?', [yesterday])
    expect([types, certified.length]).toEqual([[found.type, repair(mended).type], 1])
  },
)
