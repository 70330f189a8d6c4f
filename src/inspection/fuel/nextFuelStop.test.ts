// Each purchase of fuel has its own receipt.
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { pageStack, pushPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { type CameraOptions, openCameraPage } from '../pictures/cameraPage.ts'
import { openFuelStop } from './fuelStop.ts'

async function atPump() {
  const day = await simulatedDay()
  await day.driver.goes(ON_DUTY)
  await day.time.passes(5 * MINUTE)
  const opens = async () => {
    await pushPage('assets')
    const page = openFuelStop()
    page.form.gallons ||= 90
    return page
  }
  type Page = Awaited<ReturnType<typeof opens>>
  const photographs = async (page: Page) => {
    void page.takePicture()
    await day.time.settled()
    const camera = openCameraPage(pageStack.pages.at(-1)!.options as CameraOptions, () => '')
    await camera.selectPicture()
    await camera.savePicture()
  }
  const saves = async (page: Page) => {
    void page.exit()
    await day.time.passes(30 * SECOND)
  }
  /** The times by which the carrier ties a photo to its purchase. */
  const atCarrier = async () => {
    await day.time.passes(5 * MINUTE)
    const { vehicleRecords, pictures } = day.server.holdings.received
    return {
      purchases: vehicleRecords.map(({ LOGTIME }) => Number(LOGTIME)),
      receipts: pictures.map(({ PICTIME }) => Number(PICTIME)),
    }
  }
  return { ...day, opens, photographs, saves, atCarrier }
}

test('the receipt of the second purchase belongs to the second purchase', async () => {
  const { time, opens, photographs, saves, atCarrier } = await atPump()
  const shown: number[] = []
  for (const _ of ['morning', 'afternoon']) {
    const page = await opens()
    shown.push(page.page.numPics)
    await photographs(page)
    await saves(page)
    await time.passes(30 * MINUTE)
  }
  const { purchases, receipts } = await atCarrier()
  expect({ shown, receipts }).toEqual({ shown: [0, 0], receipts: purchases })
})

test('a purchase that he leaves and finishes in another truck keeps its receipt and its truck', async () => {
  const { time, server, opens, photographs, saves, atCarrier } = await atPump()
  const truck = routeData.routeTractorID
  const first = await opens()
  await photographs(first)
  await first.leave()
  await time.passes(10 * MINUTE)
  takeTruck(43)
  const again = await opens()
  expect(again.page.numPics).toBe(1)
  await saves(again)
  const { purchases, receipts } = await atCarrier()
  expect(receipts).toEqual(purchases)
  expect(server.holdings.received.vehicleRecords).toMatchObject([{ ASSETID: truck }])
})
