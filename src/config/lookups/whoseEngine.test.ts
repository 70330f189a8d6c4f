import { beforeEach, expect, test } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { OBD_ADAPTER } from '../facts/engineDevice.ts'
import { configText, noteSettings } from '../settings.ts'
import { told } from './odometerReadings.ts'
import {
  type Engine,
  isCountBorrowed,
  linkedEngine,
  noteRide,
  seatOf,
  type TruckFacts,
  truckOfEngine,
  truckOfStored,
  type Whose,
  whoseEngine,
} from './whoseEngine.ts'

const [TRUCK, OTHER] = [41, 42]
const [VIN, OTHERS, UNLISTED] = ['1XKYDP9X1KJ253118', '1FUJGLDR9CSBM3124', '3AKJHHDR2KSKB4471']
const [FOB, OTHERS_FOB, NEW] = ['98CDAC5E0118', '98CDAC5E0124', '98CDAC5E7007']

const listed = (FI: string, VIN: string): TruckFacts['assets'] => [
  { ID: TRUCK, FI, VIN },
  { ID: OTHER, FI: FI && OTHERS_FOB, VIN: VIN && OTHERS },
]
const [BOTH, DEVICES, VINS, NEITHER] = [listed(FOB, VIN), listed(FOB, ''), listed('', VIN), listed('', '')]
const LEFT_AT = { [TRUCK]: 256_400 }
const rode = (engine: string, truck = TRUCK) => [seatOf(truck, engine)]

beforeEach(resetRecords)

test.each<[string, Engine, Partial<TruckFacts>, Whose]>([
  ['his device, before its engine says anything', { serial: FOB, vin: '' }, { assets: BOTH }, 'his'],
  [
    'his device, after others have driven his truck',
    { serial: FOB, vin: '', miles: 256_710 },
    { assets: BOTH },
    'his',
  ],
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
  ['what rode with him, and has no serial', { serial: '', vin: UNLISTED }, { seats: rode(UNLISTED) }, 'his'],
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
    'one that tells nonsense at first, where nobody knows the odometer',
    { serial: NEW, vin: '', miles: 1 },
    { assets: NEITHER, counted: {} },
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

test.each<{ phone: string; truck?: number; pair?: object; settings?: object; whose: Whose }>([
  { phone: 'is paired with its truck', pair: { assetID: TRUCK, fobID: FOB }, whose: 'his' },
  { phone: 'is paired with a truck without a device', pair: { assetID: TRUCK, fobID: '' }, whose: 'unknown' },
  {
    phone: 'was paired with it by the driver',
    truck: TRUCK,
    settings: { PAIRED_BY_DRIVER: `${TRUCK} ${FOB}` },
    whose: 'his',
  },
  {
    phone: 'has ridden with it here',
    truck: TRUCK,
    settings: { RODE_ALONG: `${TRUCK} ${FOB},${OTHER} ${FOB}` },
    whose: 'his',
  },
  {
    phone: 'has ridden with it elsewhere since',
    truck: TRUCK,
    settings: { RODE_ALONG: `${OTHER} ${FOB},${TRUCK} ${FOB}` },
    whose: 'unknown',
  },
])('an engine that no list has is $whose, if the phone $phone', ({ truck = 0, pair, settings, whose }) => {
  Object.assign(routeData, { routeTractorID: truck })
  Object.assign(tabletPair, pair)
  noteSettings({ PAIRED_BY_DRIVER: '', RODE_ALONG: '', ...settings })
  expect(whoseEngine({ serial: FOB, vin: '' })).toBe(whose)
})

test.each<{ link: string; obd: object; settings?: object; tells?: string; engine: Engine }>([
  {
    link: 'a listed device',
    obd: { lastOBDLinkSN: FOB, lastVIN: VIN },
    engine: { serial: FOB, vin: VIN, isNeverListed: false, miles: 256_400 },
  },
  {
    link: "a device that hasn't told its VIN yet",
    obd: { lastOBDLinkSN: NEW, lastVIN: `-${VIN}` },
    engine: { serial: NEW, vin: '', isNeverListed: false, miles: 0 },
  },
  {
    link: 'an adapter',
    obd: { lastOBDLinkSN: NEW },
    settings: { ENABLE_ENGINE_CONNECTION: OBD_ADAPTER },
    engine: { serial: NEW, vin: '', isNeverListed: true, miles: 0 },
  },
  {
    link: 'a device without a serial',
    obd: {},
    settings: { MODEM_ADDRESS: '98:CD:AC' },
    engine: { serial: '98CDAC', vin: '', isNeverListed: true, miles: 0 },
  },
  {
    link: 'a device that only the VIN names',
    obd: { lastVIN: VIN },
    tells: VIN,
    engine: { serial: '', vin: VIN, isNeverListed: true, miles: 256_400 },
  },
])('the engine behind $link', ({ obd, settings, tells = FOB, engine }) => {
  noteSettings({ ENABLE_ENGINE_CONNECTION: 0, MODEM_ADDRESS: '', ...settings })
  Object.assign(obdData, obd)
  Object.assign(told, { engine: tells, miles: 256_400 })
  expect(linkedEngine()).toEqual(engine)
})

test.each([
  { engine: 'that he has ridden with here', serial: NEW, truck: TRUCK },
  { engine: "of a colleague's truck", serial: OTHERS_FOB, truck: OTHER },
  { engine: 'that nobody knows', serial: '98CDAC5E0207', truck: -1 },
])('the records of an engine $engine belong to $truck', ({ serial, truck }) => {
  Object.assign(routeData, { routeTractorID: TRUCK })
  referenceLists.assetList = DEVICES as Asset[]
  noteSettings({ RODE_ALONG: `${TRUCK} ${NEW}` })
  obdData.lastOBDLinkSN = serial
  expect(truckOfEngine()).toBe(truck)
})

test.each([
  { way: "the way of an engine that isn't its truck's", engine: 256_400, stands: 256_401, isBorrowed: true },
  { way: "the way of its truck's engine", truck: TRUCK, engine: 256_400, stands: 256_401, isBorrowed: false },
  { way: 'a way of its own', engine: 256_400, stands: 256_500, isBorrowed: false },
  { way: 'a first mile, and no engine', engine: 0, stands: 1, isBorrowed: false },
])('a phone that has counted $way', ({ truck = 0, engine, stands, isBorrowed }) => {
  Object.assign(routeData, { routeTractorID: TRUCK, routeODEnd: stands })
  noteSettings({ RODE_ALONG: seatOf(truck, FOB) })
  obdData.lastOBDLinkSN = FOB
  Object.assign(told, { engine: FOB, miles: engine })
  expect(isCountBorrowed()).toBe(isBorrowed)
})

test.each([
  { record: 'of today', miles: 256_390, truck: TRUCK },
  { record: 'without an odometer', miles: 0, truck: TRUCK },
  { record: 'of his engine, before it got another dashboard', miles: 116_945, vin: VIN, truck: TRUCK },
  { record: 'with the VIN of a listed truck', miles: 116_945, vin: OTHERS, truck: OTHER },
  {
    record: 'with the VIN of a listed truck that has run nearly as far',
    miles: 256_390,
    vin: OTHERS,
    truck: OTHER,
  },
  { record: 'that is as far behind as his truck may have been', miles: 252_000, truck: TRUCK },
  { record: 'of another truck, while no engine tells its VIN', miles: 116_945, engineVin: '', truck: -1 },
])('a stored record $record belongs to $truck', ({ miles, vin = '', engineVin = VIN, truck }) => {
  Object.assign(routeData, { routeTractorID: TRUCK, routeODEnd: 256_400 })
  Object.assign(obdData, { lastOBDLinkSN: FOB, lastVIN: engineVin })
  referenceLists.assetList = listed('', VIN) as Asset[]
  noteSettings({ RODE_ALONG: `${TRUCK} ${FOB}` })
  expect(truckOfStored({ vin, miles })).toBe(truck)
})

test.each([
  { when: 'for the first time', before: '', after: `${TRUCK} ${FOB}` },
  { when: 'again', before: `44 ${NEW},${TRUCK} ${FOB}`, after: `44 ${NEW},${TRUCK} ${FOB}` },
  {
    when: 'after it was in another truck',
    before: `43 ${FOB},${TRUCK} ${FOB}`,
    after: `${TRUCK} ${FOB},43 ${FOB}`,
  },
  { when: "though it is a colleague's", listedIn: OTHER, before: '', after: '' },
  {
    when: "that he has paired with his truck, though the list says it is a colleague's",
    listedIn: OTHER,
    paired: `${TRUCK} ${FOB}`,
    before: '',
    after: `${TRUCK} ${FOB}`,
  },
  {
    when: "that the list says is a colleague's, though its engine tells the VIN of his truck",
    listedIn: OTHER,
    vin: VIN,
    before: '',
    after: `${TRUCK} ${FOB},${TRUCK} ${VIN}`,
  },
  { when: 'that counts as no truck of his', miles: 116_945, before: '', after: '' },
  { when: 'as the list says', listedIn: TRUCK, before: '', after: '' },
  {
    when: 'as the list says, which lacks his VIN',
    listedIn: TRUCK,
    vin: VIN,
    before: '',
    after: `${TRUCK} ${VIN}`,
  },
])('he rides with a device $when', ({ listedIn, paired = '', miles = 0, vin = '', before, after }) => {
  Object.assign(routeData, { routeTractorID: TRUCK, routeODEnd: 256_400, driverEnteredVin: vin })
  Object.assign(told, { engine: FOB, miles })
  Object.assign(obdData, { lastOBDLinkSN: FOB, lastVIN: vin })
  referenceLists.assetList = [TRUCK, OTHER].map((ID) => ({ ID, FI: ID === listedIn ? FOB : '' })) as Asset[]
  noteSettings({ PAIRED_BY_DRIVER: paired, RODE_ALONG: before })
  noteRide()
  expect(configText('RODE_ALONG')).toBe(after)
})
