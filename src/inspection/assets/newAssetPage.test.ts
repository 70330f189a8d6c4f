import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import { TRUCK } from '../../records/carrier/referenceLists.ts'
import { type NewAssetOptions, openNewAsset } from './newAssetPage.ts'

async function onNewAssetPage(options: NewAssetOptions = {}) {
  const day = await simulatedDay()
  await pushPage('newasset')
  const page = openNewAsset(options)
  await day.time.settled()
  const saves = async (...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    void page.exit()
    await day.time.passes(5 * SECOND)
    return topPage()
  }
  const madeAtCarrier = () => day.server.holdings.received.newAssets ?? []
  return { ...day, ...page, saves, madeAtCarrier }
}

test.each([
  { entered: {}, refused: { name: 'Please give it a name.' } },
  {
    entered: { newAssetName: 'Rental 9', newAssetType: undefined },
    refused: { type: 'Missing Asset Type selection' },
  },
  { entered: { newAssetName: 'truck 118' }, refused: { name: 'There is one of this name already.' } },
  { entered: { newAssetName: '< add new >' }, refused: { name: 'There is one of this name already.' } },
])('$entered is refused at its field', async ({ entered, refused }) => {
  const { errors, form, saves, madeAtCarrier } = await onNewAssetPage({ newAssetType: TRUCK })
  Object.assign(form, entered)
  expect(errors.value).toEqual({})
  expect(await saves()).toBe('newasset')
  expect(errors.value).toEqual(refused)
  expect(madeAtCarrier()).toEqual([])
})

test('a new truck is made once and answers its opener; a full phone says so first', async () => {
  const saveAssetName = vi.fn()
  const { form, saves, close, madeAtCarrier, time } = await onNewAssetPage({
    newAssetType: TRUCK,
    saveAssetName,
  })
  Object.assign(form, { newAssetName: 'Rental 9', newAssetYear: '2021' })
  const write = vi.spyOn(db, 'write').mockResolvedValue(refused('failed'))
  expect(await saves('Ok')).toBe('newasset')
  write.mockRestore()

  expect(await saves()).toBe('home')
  close()
  expect(saveAssetName).toHaveBeenCalledExactlyOnceWith(expect.any(Number))
  await time.passes(MINUTE)
  expect(madeAtCarrier()).toMatchObject([{ ASSETNAME: 'Rental 9', ASSETYEAR: '2021', timesSent: 1 }])
})
