/*
 * Runs both finders over one list, as the driver's carrier 7, with carrier 8 as the community. The
 * list mixes real places with entries that must not be found: headings, one without a latitude and
 * one with the id -1.
 */
import { beforeEach, expect, test } from 'vitest'
import { setCompanyID } from '../../../config/signIn.ts'
import { resetRecords } from '../../../core/record.ts'
import type { Location } from '../../../records/carrier/referenceLists.ts'
import { findsCommunity, findsOwn } from './filters.ts'

const OWN = 7
const OTHER = 8

const location = (JobName: string, CompanyID: number, more: Partial<Location> = {}) =>
  ({
    JobID: 1,
    JobName,
    JobCity: 'Sarcoxie',
    JobState: 'MO',
    JobLat: 37,
    JobLon: -94,
    CompanyID,
    ...more,
  }) as Location

const LIST = [
  location('Hill Farm', OWN),
  location('Creek Mill', OWN, { JobCity: 'Tulsa', JobState: 'OK' }),
  location('-------------- Farms --------------', OWN),
  location('Lake Farm', OTHER),
  location('-------------- Farms --------------', OTHER),
  location('Farm without a place', OTHER, { JobLat: 0 }),
  location('Farms', OTHER, { JobID: -1 }),
]

beforeEach(() => {
  resetRecords()
  setCompanyID(OWN)
})

// Blank text lists all own places but nobody else's. Other text is matched as typed, spaces
// included: " farm" occurs inside "Hill Farm", but nothing precedes "Hill", so " hill" finds
// nothing. "sarcoxie, m" runs across city and state.
test.each([
  { typed: '', own: ['Hill Farm', 'Creek Mill'], others: [] },
  { typed: '  ', own: ['Hill Farm', 'Creek Mill'], others: [] },
  { typed: 'farm', own: ['Hill Farm'], others: ['Lake Farm'] },
  { typed: 'sarcoxie, m', own: ['Hill Farm'], others: ['Lake Farm'] },
  { typed: ' farm', own: ['Hill Farm'], others: ['Lake Farm'] },
  { typed: ' hill', own: [], others: [] },
])('"$typed" finds $own and in the community $others', ({ typed, own, others }) => {
  const found = (test: (location: Location) => boolean) => LIST.filter(test).map(({ JobName }) => JobName)
  expect(found(findsOwn(typed))).toEqual(own)
  expect(found(findsCommunity(typed))).toEqual(others)
})
