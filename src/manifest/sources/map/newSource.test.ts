/*
 * Makes a source at a point on the map, once with name and type told by the page before and once
 * with neither. Both ways must end on the page for the unscheduled stop, however many pages lay
 * between.
 */
import { expect, test } from 'vitest'
import { sourcesDay } from '../../../../sim/sourcesDay.ts'
import { openNewSource } from './newSource.ts'

test.each([
  {
    told: { jobName: "Hill's Farm", commodityTypeMap: '2' },
    below: ['managelocations', 'newunscheduledstop'],
  },
  { told: {}, below: ['agmap'] },
] as const)('a source made on the map leads back past $below', async ({ told, below }) => {
  const day = await sourcesDay({ agriculture: 1 }, ['unscheduledstopag', ...below, 'createagmap'])
  const { page, createNewJobHere } = openNewSource(told)
  const place = { lat: 37.5, lon: -94.5 }
  if (!told.jobName) {
    // Without a name this call only marks it as missing.
    await createNewJobHere(place)
    expect(page.lacksName).toBe(true)
    page.newJobForMap = 'Hills Farm'
  }
  day.phone.dialogs.answer('Yes')
  await createNewJobHere(place)
  expect(day.openPages()).toEqual(['home', 'unscheduledstopag'])
  // The apostrophe is dropped, and a type that wasn't told stays empty.
  expect(day.location('Hills Farm')).toMatchObject({
    JobLat: 37.5,
    JobLon: -94.5,
    CommodityType: told.commodityTypeMap ?? '',
  })
})
