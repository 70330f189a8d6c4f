import { expect, test } from 'vitest'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { noPapers, type Papers } from '../records/route/papers.ts'
import { layOver, type Words } from './words.ts'

const BOTH = { truck: 118, truckLicense: 'K 118', trailers: [61], document: 'BOL 1' }

type Case = { his: Partial<Papers>; office: Partial<Papers>; isOld?: true; both: Partial<Papers> }

test.each<Case>([
  { his: { document: 'BOL 2' }, office: {}, both: { document: 'BOL 2' } },
  {
    his: { document: 'BOL 2' },
    office: { truck: 207, truckLicense: '' },
    both: { document: 'BOL 2', truck: 207 },
  },
  { his: { document: 'BOL 2' }, office: { document: 'BOL 3' }, both: { document: 'BOL 2' } },
  // The carrier may have had his word before.
  { his: { document: 'BOL 2' }, office: { document: 'BOL 3' }, isOld: true, both: { document: 'BOL 3' } },
  { his: { document: 'BOL 2' }, office: {}, isOld: true, both: { document: 'BOL 2' } },
  { his: { document: 'BOL 1, 555' }, office: { document: 'BOL 3' }, both: { document: 'BOL 3, 555' } },
  {
    his: { document: 'BOL 1, 555' },
    office: { document: 'BOL 3' },
    isOld: true,
    both: { document: 'BOL 3, 555' },
  },
  { his: { document: '' }, office: { document: 'BOL 1, 555' }, both: { document: '' } },
  // The plate is that of the truck which stands.
  {
    his: { truckLicense: 'K 9' },
    office: { truck: 207, truckLicense: 'K 207' },
    both: { truck: 207, truckLicense: 'K 207' },
  },
  {
    his: { truck: 42, truckLicense: '' },
    office: { truckLicense: 'K 9' },
    both: { truck: 42, truckLicense: '' },
  },
  // He has made the trailer on his phone, and the carrier's list doesn't name it yet. It takes the place of the first.
  {
    his: { trailers: [7007], trailerNames: 'Van 7' },
    office: {},
    both: { trailers: [7007], trailerNames: 'Van 7' },
  },
])(
  'where he has said $his (old: $isOld) and his office $office, both have $both',
  ({ his, office, isOld, both }) => {
    referenceLists.assetList = [61, 62].map((ID) => ({
      ID,
      AN: `Van ${ID}`,
    })) as typeof referenceLists.assetList
    const agreed = { ...noPapers(), ...BOTH }
    const words: Words = Object.fromEntries(
      Object.entries(his).map(([fact, said]) => [
        fact,
        { said, before: [agreed[fact as keyof Papers]], isOld },
      ]),
    )
    expect(layOver({ ...agreed, ...his }, { ...agreed, ...office }, words).papers).toMatchObject(both)
  },
)
