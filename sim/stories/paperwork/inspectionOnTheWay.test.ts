// What becomes of an inspection that isn't finished where it was begun.
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { drivesTo } from '../../rounds/driver.ts'
import { HOME } from '../../rounds/roads.ts'
import { dayIn } from '../../rounds/telling.ts'
import { passes, rests, setNetwork, sleepsUntil, switchOn, type Week } from '../../rounds/week.ts'

const NEXT_HALT = { ...HOME, lat: HOME.lat + 0.6 }

async function opens(week: Week) {
  await week.app.pushPage('inspection')
  const { openUsInspection } = await import('../../../src/inspection/us/usInspection.ts')
  return openUsInspection({ inspTime: Math.floor(Date.now() / SECOND) * SECOND })
}

async function inYard() {
  const week = await dayIn('plain')
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 5 * MINUTE)
  const page = await opens(week)
  Object.assign(page.form, { assetType: 1, trip: 2, postInspection: 1, comments: 'Left one is cracked' })
  page.form.checkList.find(({ name }) => name === 'Mirrors, Rear Vision')!.ok = false
  return { week, page }
}

test.each(['the page stays open', 'the phone ends the app'])(
  'one that he saves at the next halt was done in the yard: %s',
  async (how) => {
    const { week, page: first } = await inYard()
    const miles = week.app.routeData.routeODEnd
    await drivesTo(week, NEXT_HALT)
    if (how === 'the phone ends the app') {
      week.app.life.ends()
      await switchOn(week)
    }
    const page = how === 'the page stays open' ? first : await opens(week)
    await passes(week, 8 * MINUTE)
    week.app.phone.dialogs.answer('Yes')
    void page.exit()
    await rests(week)
    const [record] = week.carrier.holdings.received.vehicleRecords
    expect([Number(record.LAT).toFixed(2), record.ODOMETER]).toEqual([HOME.lat.toFixed(2), miles])
  },
)

test('a phone that ends the app as the camera opens keeps the inspection, and the photo that it has', async () => {
  const { week, page } = await inYard()
  page.takePicture()
  await passes(week, SECOND)
  const camera = week.app.openCameraPage(week.app.pageStack.pages.at(-1)!.options as never, () => '')
  await camera.selectPicture()
  await camera.savePicture()
  page.takePicture()
  await passes(week, SECOND)
  week.app.life.ends()
  await switchOn(week)
  const again = await opens(week)
  expect([again.form.comments, again.page.numPics]).toEqual(['Left one is cracked', 1])
})

test('the officer reads a defect that he adds after a full phone has refused the inspection and the app has ended', async () => {
  const { week, page } = await inYard()
  setNetwork(week, false)
  week.app.life.refusesWrites(1, 'assetlog')
  page.shownOdometer.value ||= 256_100
  week.app.phone.dialogs.answer('Yes')
  void page.exit()
  await passes(week, 5 * SECOND)
  week.app.life.ends()
  await switchOn(week)
  const again = await opens(week)
  again.form.checkList.find(({ name }) => name === 'Horn')!.ok = false
  week.app.phone.dialogs.answer('Yes')
  void again.exit()
  await passes(week, 5 * SECOND)
  const { recapOf } = await import('../../../src/roadside/view/dayRecord.ts')
  const [{ parseComment }] = (await recapOf(todayMidnight())).Inspections
  expect(parseComment).toBe('  Horn\n  Mirrors, Rear Vision')
})

test('one that he began before midnight is still there when the phone has ended the app, and stays that of the evening', async () => {
  const week = await dayIn('plain')
  const today = todayMidnight()
  await sleepsUntil(week, dayDelta(today, 1) - 10 * MINUTE)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 5 * MINUTE)
  const first = await opens(week)
  Object.assign(first.form, { assetType: 1, trip: 2, postInspection: 0, comments: 'Washed it' })
  await passes(week, 2 * SECOND)
  week.app.life.ends()
  await switchOn(week)
  await passes(week, 10 * MINUTE)
  const again = await opens(week)
  expect([again.form.comments, again.page.time]).toEqual(['Washed it', first.page.time])
  week.app.phone.dialogs.answer('Yes')
  void again.exit()
  await rests(week)
  const rows = await week.app.db.read('SELECT logdate FROM elog WHERE status = 6')
  expect(rows).toEqual([{ logdate: today }])
})
