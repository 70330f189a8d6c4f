import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type CanadianInspectionOptions, openCanadianInspection } from './canadianInspection.ts'
import { canadianCheckList } from './schedule.ts'

/** Étienne, on duty in Windsor beside his truck and Trailer 4807. */
async function inWindsor() {
  const day = await simulatedDay({ who: 'Étienne' })
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10 * MINUTE)
  const opens = async (options: Partial<CanadianInspectionOptions> = {}) => {
    await pushPage('inspectionca')
    const page = openCanadianInspection({ inspTime: Date.now(), ...options })
    await day.time.settled()
    return page
  }
  const saves = async (page: Awaited<ReturnType<typeof opens>>, ...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    await day.time.passes(10 * SECOND)
    return topPage()
  }
  const atCarrier = () =>
    (day.server.holdings.received.vehicleRecords ?? []).map((record) => {
      const { checkList, comments } = JSON.parse(String(record.INSPECTITEMS))
      const defects = checkList.filter(({ ok }: { ok: number }) => !ok)
      const { TYPE, ASSETID, ASSETID2, timesSent } = record
      return { TYPE, ASSETID, ASSETID2, timesSent, defects, comments }
    })
  return { ...day, opens, saves, atCarrier }
}

const marks = ({ form }: Awaited<ReturnType<typeof openCanadianInspection>>, ...ids: number[]) => {
  for (const item of form.checkList) if (ids.includes(item.ID)) item.ok = false
}

test('a defect keeps its number in the schedule, and nothing marked stays for the next inspection', () => {
  const list = canadianCheckList([3, 3, 99])
  expect(list.filter(({ ok }) => !ok).map(({ name }) => name)).toEqual([
    'Pushrod stroke of any brake exceeds the adjustment limit',
  ])
  const numbered = (wanted: number) => {
    const { subSection, name, defectLevel } = list.find(({ ID }) => ID === wanted)!
    return [subSection, name, defectLevel]
  }
  expect(numbered(17)).toEqual(['Dangerous Goods', 'Dangerous goods requirements not met', 1])
  expect(numbered(44)[1]).toBe('Brake fluid reservoir is less than ¼ full.')
  expect(numbered(75)[0]).toBe('Windshield Wiper/Washer')
  expect([list.length, list.filter(({ defectLevel }) => defectLevel === 0).length]).toEqual([75, 29])
  expect(canadianCheckList().every(({ ok }) => ok)).toBe(true)
})

test('what was found without a network reaches the carrier once, and its repair names the truck of then', async () => {
  const { opens, saves, atCarrier, server, time } = await inWindsor()
  const truck = routeData.routeTractorID
  server.goesAway()
  const page = await opens({ preTripOnly: true })
  marks(page, 17, 25)
  Object.assign(page.form, { trailerAssetName: 'Rental 9', postInspection: 2 })
  page.shownOdometer.value = 300_000
  expect(await saves(page)).toBe('inspectionca')
  page.form.comments = 'Placards are gone'
  expect(await saves(page, 'Yes')).toBe('home')
  expect(eLogData.elogInspItems).toMatchObject([{ status: 101, defects: 2, inspectionassetid: truck }])
  expect(atCarrier()).toEqual([])

  server.comesBack()
  await time.passes(3 * MINUTE)
  const rental = server.holdings.assets.find(({ AN }) => AN === 'Rental 9')!
  const defects = [
    { ok: 0, ID: 17, defectLevel: 1 },
    { ok: 0, ID: 25, defectLevel: 0 },
  ]
  const found = { TYPE: 101, ASSETID: truck, ASSETID2: rental.ID, defects, timesSent: 1 }
  expect(atCarrier()).toMatchObject([found])

  takeTruck(41)
  const [{ row: mended, inspectionTime }] = eLogData.elogInspItems
  const resolution = await opens({ inspTime: inspectionTime + 10 * SECOND, mended })
  expect(resolution.form.checkList.filter(({ ok }) => !ok).map(({ ID }) => ID)).toEqual([17, 25])
  expect(resolution.form).toMatchObject({ inspectionID: truck, trailerAssetName: 'Rental 9' })
  Object.assign(resolution.form, { trip: 2, postInspection: 0, comments: 'New placards' })
  resolution.shownOdometer.value = 300_000
  expect(await saves(resolution, 'Yes')).toBe('home')
  await time.passes(2 * MINUTE)
  expect(atCarrier()).toMatchObject([found, { TYPE: 102, ASSETID: truck }])
  expect(atCarrier()[1].comments).toMatch(/^Resolution/)
})

test('a truck without a trailer is inspected alone', async () => {
  const { opens, saves, atCarrier } = await inWindsor()
  const page = await opens({ known: { status: 101 } })
  expect(page.form.trailerAssetName).toBe(getAssetNameFromID(routeData.routeTrailerID))
  Object.assign(page.form, { trailerAssetName: ' ', postInspection: 0 })
  page.shownOdometer.value = 300_000
  expect(await saves(page, 'Yes')).toBe('home')
  expect(atCarrier()).toMatchObject([{ TYPE: 101, ASSETID2: null }])
})
