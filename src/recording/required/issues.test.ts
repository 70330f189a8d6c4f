import { expect, test } from 'vitest'
import { issuesOf, type RequiredData } from './issues.ts'

const manifest = { hasTruck: true, lacksTrailer: false, documents: 'BOL 4471' }
const COMPLETE: RequiredData = {
  isLite: false,
  areDetailsOwn: false,
  isToday: true,
  vehicle: 'Tractor',
  name: { first: 'Al', last: 'Wu' },
  companyName: 'ACME',
  DOTNum: '4',
  DriversLicense: 'H204118367 MO',
  hasDriving: true,
  vins: ['', '1XKYDP9X7KJ253118'],
  manifest,
}
const NO_PAPERS = { vins: ['', ''], manifest: { hasTruck: false, lacksTrailer: true, documents: 'null' } }
const STATE = "Missing Driver's License State/Province: quicksetup"

test.each<[string, Partial<RequiredData>, string[]]>([
  ['all is there', {}, []],
  [
    'names are initials',
    { name: { first: 'A', last: 'W' } },
    ['Missing Driver First Name', 'Missing Driver Last Name'],
  ],
  ['the DOT number is 3', { DOTNum: '3' }, ['Invalid DOT Number']],
  ['there is no DOT number', { DOTNum: '' }, ['Invalid DOT Number']],
  ['the DOT number is a text', { DOTNum: 'ON-114' }, []],
  ['the carrier has three letters', { companyName: 'ACM' }, ['Missing Carrier Name']],
  [
    'the driver is his own office',
    { areDetailsOwn: true, companyName: '' },
    ['Missing Carrier Name: quicksetup'],
  ],
  ['the licence has no state', { DriversLicense: 'H204118367' }, [STATE]],
  ['its state has three letters', { DriversLicense: 'H204118367 ONT' }, [STATE]],
  ['there is no licence', { DriversLicense: '' }, ["Missing Driver's License: quicksetup", STATE]],
  ['nothing was driven', { ...NO_PAPERS, hasDriving: false }, []],
  [
    'the day has no summary',
    { vins: ['1XKYDP9X7KJ25311'], manifest: undefined },
    ['Missing VIN: routedetails'],
  ],
  [
    'a bus was driven on a past day',
    { ...NO_PAPERS, isToday: false, vehicle: 'Bus' },
    [
      'Missing VIN: routedetails',
      'Missing Trailer Name: manifestupdate',
      'Missing Manifest Documents: manifestupdate',
      'Missing Bus ID: manifestupdate',
    ],
  ],
])('%s', (_, given, missing) => {
  const issues = issuesOf({ ...COMPLETE, ...given })
  expect(issues.map(({ title, fixPage }) => (fixPage ? `${title}: ${fixPage}` : title))).toEqual(missing)
})
