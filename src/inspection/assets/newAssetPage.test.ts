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
  const leaves = async (...answers: string[]) => {
    for (const answer of answers) day.driver.answers(answer)
    void page.exitAssets()
    void page.exitAssets()
    await day.time.passes(5 * SECOND)
    return topPage()
  }
  const madeAtCarrier = () => day.server.holdings.received.newAssets ?? []
  return { ...day, ...page, leaves, madeAtCarrier }
}

test.each([
  { entered: {}, question: 'MISSING ASSET' },
  { entered: { newAssetName: 'Rental 9', newAssetType: undefined }, question: 'MISSING ASSET' },
  { entered: { newAssetName: 'truck 118' }, question: 'ASSET EXISTS' },
  { entered: { newAssetName: '< add new >' }, question: 'ASSET EXISTS' },
])('$entered asks $question, and stays with the entries', async ({ entered }) => {
  const { form, leaves, madeAtCarrier } = await onNewAssetPage({ newAssetType: TRUCK })
  Object.assign(form, entered)
  const before = { ...form }
  expect(await leaves('Back')).toBe('newasset')
  expect(form).toEqual(before)
  expect(await leaves('Cancel')).toBe('home')
  expect(madeAtCarrier()).toEqual([])
})

test('a new truck is made once and answers its opener; a full phone says so first', async () => {
  const saveAssetName = vi.fn()
  const { form, leaves, close, madeAtCarrier, time } = await onNewAssetPage({
    newAssetType: TRUCK,
    saveAssetName,
  })
  Object.assign(form, { newAssetName: 'Rental 9', newAssetYear: '2021' })
  const write = vi.spyOn(db, 'write').mockResolvedValue(refused('failed'))
  expect(await leaves('OK')).toBe('newasset')
  write.mockRestore()

  expect(await leaves()).toBe('home')
  close()
  expect(saveAssetName).toHaveBeenCalledExactlyOnceWith(expect.any(Number))
  await time.passes(MINUTE)
  expect(madeAtCarrier()).toMatchObject([{ ASSETNAME: 'Rental 9', ASSETYEAR: '2021', timesSent: 1 }])
})
