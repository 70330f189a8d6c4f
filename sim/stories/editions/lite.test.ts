/*
 * Takes a driver through two trucks in one day and checks that the recap, the screen, the printout
 * and the sent file all name them by number. For each truck he saves the manifest, goes on duty,
 * saves an inspection and drives for ten minutes.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { emptyForm } from '../../../src/inspection/record/form.ts'
import { saveInspection } from '../../../src/inspection/record/saveInspection.ts'
import { saveManifest } from '../../../src/manifest/today/saveManifest.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { routeData } from '../../../src/records/route/routeData.ts'
import { recapOf } from '../../../src/roadside/view/dayRecord.ts'
import { simulatedDay } from '../../day.ts'
import { onScreen, printed, sentFile } from '../../officer/windows.ts'

test('whoever changes trucks in the lite edition was in each of them, by its number', async () => {
  const day = await simulatedDay({ edition: { liteVer: 1 }, engineDevice: true })
  await day.time.passes(MINUTE)
  for (const truckNumber of ['118', '207']) {
    void saveManifest({ truckNumber })
    await day.time.passes(MINUTE)
    await day.driver.goes(ON_DUTY)
    const form = { ...emptyForm({ inspTime: Date.now() }), assetType: 1, trip: 2 } as const
    // The tractor's ID is read from the route, so the manifest must have been saved and had its
    // minute first.
    void saveInspection({ ...form, inspectionID: routeData.routeTractorID })
    await day.time.passes(MINUTE)
    day.truck.drive()
    await day.time.passes(10 * MINUTE)
    day.truck.brake()
    await day.time.passes(HOUR / 4)
  }
  const { Inspections } = await recapOf(todayMidnight())
  expect(Inspections.map(({ AssetName }) => AssetName)).toEqual(['118', '207'])
  const paper = await printed(day)
  const trucks = [...paper.matchAll(/^Truck: (.*)$/gm)].map(([, name]) => name)
  // The summaries name the latest truck first. The printout has three such lines: one for both
  // trucks, then one for each.
  expect([(await onScreen(todayMidnight())).truck, trucks]).toEqual(['207, 118', ['207, 118', '118', '207']])
  const { segments, faults } = await sentFile(day)
  const nameOf = (line: string) => segments['CMV List:'].find(([number]) => number === line)?.[1]
  // Type 1 with code 3 is a change to driving. The event points to its truck by a line number of
  // the CMV list.
  const drives = segments['ELD Event List:'].filter(([, , , type, code]) => `${type},${code}` === '1,3')
  const [, , [present]] = segments['ELD File Header Segment:']
  // The days before have their drives, too.
  const inFile = [...drives.slice(-2).map((event) => nameOf(event[12])), present]
  expect([faults, inFile]).toEqual([[], ['118', '207', '207']])
})
