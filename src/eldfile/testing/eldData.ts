import { at, DAY, rowsOf } from '../../elog/testing/testLog.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { type In, noPapers, papersAs } from '../../records/route/papers.ts'
import { dutyEntriesOf } from '../load/dutyEntries.ts'
import type { EldFileData } from '../load/load.ts'

export const TRUCK = 118
export const OTHER_TRUCK = 119

export const summary = (RouteDay: number, more: Partial<DaySummary> = {}): DaySummary => ({
  ...(papersAs('summary', noPapers()) as In<'summary'>),
  RouteDay,
  LogID: 0,
  RouteTractorID: TRUCK,
  DriverEnteredVIN: '',
  RouteTrailerLicense: '',
  Inspections: [],
  FMCSAAuth: '',
  DrivingDutyCount: 0,
  CertDateTime: 0,
  PeopleForAsset: [],
  LoginList: [],
  ...more,
})

/** `odometers`: one for each row. */
export const logOf = (text: string, odometers: number[] = [], more: Partial<ElogRow> = {}) =>
  dutyEntriesOf(
    rowsOf(text).map((row, place) => ({
      ...row,
      assetid: TRUCK,
      logdate: DAY,
      odometer: odometers[place] ?? null,
      ...more,
    })),
    new Map(),
  )

/** What a file of one day is made of. */
export const eldData = (more: Partial<EldFileData> = {}): EldFileData => ({
  firstDay: DAY,
  lastDay: DAY,
  personId: 1,
  companyId: 200,
  driver: { name: 'John Doe', email: 'doe@carrier.example', license: 'D12-345-678 TX', cycle: 2 },
  coDriver: { name: '', email: '' },
  company: { name: 'Carrier', state: 'Missouri', dotNumber: '1234567' },
  comment: '',
  authentication: '0123456789ABCDEF0123456789ABCDEF',
  summaries: [summary(DAY)],
  entries: logOf('off 0-8, drive 8-10:30, on 10:30-12'),
  ends: new Map(),
  certifications: [],
  malfunctions: [],
  unidentified: [],
  history: new Map(),
  engineVins: new Map(),
  assets: new Map([
    [TRUCK, { name: 'Truck 118 blue', vin: '1XKYDP9X1KJ253118' }],
    [OTHER_TRUCK, { name: '119', vin: '1XKYDP9X1KJ253119' }],
  ]),
  people: new Map(),
  manifest: {},
  route: { tractorId: TRUCK, driverEnteredVin: '', odometer: 0 },
  position: { lat: 0, lon: 0 },
  isExempt: false,
  ...more,
})

export const NOW = at('14:05') + 9000
