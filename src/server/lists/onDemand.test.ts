/*
 * Checks what the requests of a page store or return for unusual answers, and for none. Each test
 * starts a simulated day, and some replace `phone.http.server` to script the reply.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { lte } from '../../records/carrier/lte.ts'
import { getDOTInspectionUnlockCode, getMobileVideos, getPreviousAssetInspections } from './onDemand.ts'

const accepted = { RESULT: 'SUCCESS', KEYSTATUS: 'PASS' }

// Spaces are dropped before the comparison with zero, so "00 0" gives way to the default code,
// while "B000" is no number and stays. An empty code is stored as it is, although `Number('')` is
// 0. With undefined, `JSON.stringify` leaves the field out, and the stored code isn't touched.
test.each([
  { sent: '4471', stored: '4471' },
  { sent: '0', stored: '7264' },
  { sent: '00 0', stored: '7264' },
  { sent: 'B000', stored: 'B000' },
  { sent: '', stored: '' },
  { sent: undefined, stored: '1234' },
])('the unlock code "$sent" is stored as "$stored"', async ({ sent, stored }) => {
  const { phone } = await simulatedDay()
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '1234' })
  phone.http.server = async () => JSON.stringify({ ...accepted, DOT_INSPECT_UNLOCK_CODE: sent })
  await getDOTInspectionUnlockCode()
  expect(configText('DOT_INSPECT_UNLOCK_CODE')).toBe(stored)
})

test('an unlock code that the carrier has not heard of yet stays', async () => {
  await simulatedDay()
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '2580' })
  lte.changes = 1
  await getDOTInspectionUnlockCode()
  expect(configText('DOT_INSPECT_UNLOCK_CODE')).toBe('2580')
})

test("a truck's previous inspections are none without the server", async () => {
  const { phone, server } = await simulatedDay()
  server.goesAway()
  // An empty list and undefined differ: only for the videos can the caller tell "none" from "not
  // asked".
  expect([await getPreviousAssetInspections(41, 0), await getMobileVideos()]).toEqual([[], undefined])
  // The empty second entry shows that missing fields become an empty text and an empty list.
  const PreviousInsp = [{ InspectComments: '<b>brakes</b>', defects: [12] }, {}]
  phone.http.server = async () => JSON.stringify({ ...accepted, PreviousInsp })
  expect(await getPreviousAssetInspections(41, 0)).toEqual([
    PreviousInsp[0],
    { InspectComments: '', defects: [] },
  ])
})
