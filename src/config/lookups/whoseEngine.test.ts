import { expect, test } from 'vitest'
import { type Engine, seatOf, type TruckFacts, type Whose, whoseEngine } from './whoseEngine.ts'

const [TRUCK, OTHER] = [41, 42]
const [VIN, OTHERS, UNLISTED] = ['1XKYDP9X1KJ253118', '1FUJGLDR8CSBM3124', '3AKJHHDR2KSKB4471']
const [FOB, OTHERS_FOB, NEW] = ['98CDAC5E0118', '98CDAC5E0124', '98CDAC5E7007']

const listed = (FI: string, VIN: string): TruckFacts['assets'] => [
  { ID: TRUCK, FI, VIN },
  { ID: OTHER, FI: FI && OTHERS_FOB, VIN: VIN && OTHERS },
]
const [BOTH, DEVICES, VINS, NEITHER] = [listed(FOB, VIN), listed(FOB, ''), listed('', VIN), listed('', '')]
const LEFT_AT = { [TRUCK]: 256_400 }
const rode = (engine: string, truck = TRUCK) => [seatOf(truck, engine)]

test.each<[string, Engine, Partial<TruckFacts>, Whose]>([
  ['his device, before its engine says anything', { serial: FOB, vin: '' }, { assets: BOTH }, 'his'],
  ['a new device in his truck', { serial: NEW, vin: VIN }, { assets: BOTH }, 'his'],
  [
    'his device in a truck with another engine computer',
    { serial: FOB, vin: OTHERS },
    { assets: BOTH },
    'his',
  ],
  ["a colleague's truck", { serial: OTHERS_FOB, vin: OTHERS }, { assets: BOTH }, 'other'],
  ['a stranger, where devices are listed', { serial: NEW, vin: '' }, { assets: DEVICES }, 'other'],
  ['a stranger, where VINs are listed', { serial: NEW, vin: UNLISTED }, { assets: VINS }, 'other'],
  ['a silent device, where VINs are listed', { serial: NEW, vin: '' }, { assets: VINS }, 'unknown'],
  ['anything, where nothing is listed', { serial: NEW, vin: UNLISTED }, { assets: NEITHER }, 'unknown'],
  ['what rode with him', { serial: NEW, vin: UNLISTED }, { assets: BOTH, seats: rode(NEW) }, 'his'],
  [
    'what rode with him in another truck',
    { serial: NEW, vin: '' },
    { assets: NEITHER, seats: rode(NEW, OTHER) },
    'unknown',
  ],
  [
    'what rode with him before he named a truck',
    { serial: NEW, vin: '', miles: 256_400 },
    { assets: NEITHER, seats: rode(NEW, 0) },
    'unknown',
  ],
  [
    'one that has told no name yet',
    { serial: '', vin: '' },
    { assets: NEITHER, seats: rode(FOB) },
    'unknown',
  ],
  [
    'one that the list has with a VIN of its own',
    { serial: NEW, vin: UNLISTED },
    { assets: [{ ID: TRUCK, FI: FOB, VIN, OVIN: UNLISTED }] },
    'his',
  ],
  [
    "a colleague's, where nothing is listed of his own truck",
    { serial: OTHERS_FOB, vin: '' },
    { assets: [{ ID: TRUCK, VIN: '' }, ...BOTH.slice(1)] },
    'other',
  ],
  ['one beside what rode with him', { serial: NEW, vin: '' }, { assets: NEITHER, seats: rode(FOB) }, 'other'],
  [
    'his device, that counts on from elsewhere',
    { serial: FOB, vin: '', miles: 116_945 },
    { assets: BOTH, seats: rode(FOB) },
    'unknown',
  ],
  [
    'what rode with him, that counts on from elsewhere',
    { serial: NEW, vin: '', miles: 116_945 },
    { assets: NEITHER, seats: rode(NEW) },
    'unknown',
  ],
  [
    "his device in a colleague's truck",
    { serial: FOB, vin: OTHERS, miles: 116_945 },
    { assets: BOTH, seats: rode(FOB) },
    'other',
  ],
  ['his device behind another dashboard', { serial: FOB, vin: VIN, miles: 116_945 }, { assets: BOTH }, 'his'],
  [
    'one that counts on in his truck, whatever the list says of its device',
    { serial: OTHERS_FOB, vin: '', miles: 256_401 },
    { assets: DEVICES },
    'his',
  ],
  [
    'one that is listed under a truck that counts elsewhere',
    { serial: OTHERS_FOB, vin: '', miles: 256_390 },
    { assets: DEVICES, counted: { [OTHER]: 116_945 } },
    'unknown',
  ],
  [
    'one that counts as another truck did, whatever the list says of its device',
    { serial: FOB, vin: '', miles: 116_945 },
    { assets: DEVICES, counted: { [OTHER]: 116_945 } },
    'unknown',
  ],
  [
    'an adapter that no list has',
    { serial: NEW, vin: '', isNeverListed: true },
    { assets: DEVICES },
    'unknown',
  ],
  ['any, before he has a truck', { serial: FOB, vin: VIN }, { truck: 0, assets: BOTH }, 'unknown'],
])('whose engine it is: %s', (_, engine, facts, whose) => {
  expect(whoseEngine(engine, { truck: TRUCK, seats: [], assets: NEITHER, counted: LEFT_AT, ...facts })).toBe(
    whose,
  )
})
