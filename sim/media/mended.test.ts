// Defects of the evening, mended over night, and the evening's log is signed.
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight, wholeSeconds } from '../../src/core/time/clock.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { dayIn } from '../rounds/telling.ts'
import { passes, rests, sleepsUntil } from '../rounds/week.ts'

test('a defect of last evening that is mended isn’t told any more, and the signed evening stays signed', async () => {
  const week = await dayIn('plain')
  const { app } = week
  await app.setCurrentDuty(ON_DUTY)
  await passes(week, 5 * MINUTE)
  await app.pushPage('inspection')
  const us = await import('../../src/inspection/us/usInspection.ts')
  const page = us.openUsInspection({ inspTime: wholeSeconds(Date.now()) })
  Object.assign(page.form, { assetType: 1, trip: 3, postInspection: 1, comments: 'Left one is cracked' })
  page.form.checkList.find(({ name }) => name === 'Mirrors, Rear Vision')!.ok = false
  if (!page.shownOdometer.value) page.shownOdometer.value = 256_100
  app.phone.dialogs.answer('Yes')
  void page.exit()
  await passes(week, 2 * MINUTE)
  await app.setCurrentDuty(OFF_DUTY)
  await passes(week, 5 * MINUTE)
  await sleepsUntil(week, dayDelta(todayMidnight(), 1) + 6 * HOUR)
  const yesterday = dayDelta(todayMidnight(), -1)
  await app.lockElog(yesterday)
  await passes(week, 5 * MINUTE)
  await app.setCurrentDuty(ON_DUTY)
  await passes(week, 5 * MINUTE)
  const [mended] = await app.db.read<ElogRow>('SELECT rowid, * FROM elog WHERE status = 7 AND defects > 0')
  await app.pushPage('fieldmaint')
  const { openFieldResolution } = await import('../../src/inspection/maintenance/fieldResolution.ts')
  const resolution = openFieldResolution({ mended })
  Object.assign(resolution.form, { resolution: 'The mirror is a new one', resolvedBy: 'Hank' })
  void resolution.exit()
  await rests(week)
  // The next inspection of the truck begins without yesterday's defect.
  await app.pushPage('inspection')
  const { before } = us.openUsInspection({ inspTime: Date.now() })
  await passes(week, MINUTE)
  expect(before.prevInspections).toMatchObject([{ defects: [{}], resolution: 'The mirror is a new one' }])
  const types = week.carrier.holdings.received.vehicleRecords.map(({ TYPE }) => TYPE)
  const certified = await app.db.read('SELECT 1 FROM elog WHERE status = 4 AND logdate = ?', [yesterday])
  expect([types, certified.length]).toEqual([[3, 6], 1])
})
