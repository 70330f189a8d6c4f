import { expect, onTestFinished, test } from 'vitest'
import { build } from '../../core/build.ts'
import { at, row, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { type Asset, referenceLists, TRAILER } from '../../records/carrier/referenceLists.ts'
import type { DayInspection } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { commentOf, reportOf } from './comment.ts'
import { emptyForm, type InspectionForm } from './form.ts'
import { assetRecord, planInspection, type ReadyInspection } from './inspectionRows.ts'
import { missingItems } from './missingItems.ts'
import { usCheckList } from './usCheckList.ts'

const TRUCK = 42

const formAt = (clock: string, more: Partial<InspectionForm> = {}): InspectionForm => ({
  ...emptyForm({ inspTime: at(clock) }),
  checkList: usCheckList(),
  assetType: 1,
  trip: 2,
  inspectionID: TRUCK,
  inspectOD: 184200,
  postInspection: 0,
  ...more,
})

const ready = (form: InspectionForm): ReadyInspection => ({
  form,
  assetID: TRUCK,
  trailerID: 0,
  summaryEntries: [],
  place: { lat: 37.08, lon: -94.51, city: 'Joplin', state: 'MO' },
  routeTractorID: TRUCK,
  routeID: 7,
  trailerLicense: '',
})

const marking = (...names: string[]) =>
  usCheckList().map((item) => ({ ...item, ok: !names.includes(item.name) }))

const inspected = (text: string, clock: string, more: Partial<ElogRow> = {}) =>
  row(text, { inspectiontime: String(at(clock)), inspectionassetid: TRUCK, ...more })

test.each([
  { when: 'a duty runs on', day: 'off 0-8, on 8-10:15', time: '10:20', laid: '8-10:15' },
  {
    when: 'a fuel event is the latest row',
    day: 'on 8-10:15, fuel 10-10',
    time: '10:05',
    laid: '8-10:15',
  },
  { when: 'the log has no duty yet', day: '', time: '9', laid: '9-9:01' },
  { when: 'the duty was an earlier one', day: 'on 8-9, drive 9-12', time: '8:30', laid: '8-9' },
])('an inspection lies over the duty of its time: $when', ({ day, time, laid }) => {
  const { inserts, deletes } = planInspection(rowsOf(day), ready(formAt(time)))
  expect(textOf(inserts)).toBe(`inspection ${laid}`)
  expect(deletes).toEqual([])
})

test.each([
  { when: 'of the same time', old: inspected('inspection 9-10', '9:10'), time: '9:20', replaced: 1 },
  {
    when: 'of another truck',
    old: inspected('inspection 9-10', '9:10', { inspectionassetid: 43 }),
    time: '9:20',
    replaced: 0,
  },
  {
    when: 'that ended when this duty began',
    old: inspected('inspection 8-9', '8:10'),
    time: '9',
    replaced: 0,
  },
])('a second inspection replaces the first: one $when', ({ old, time, replaced }) => {
  const plan = planInspection([...rowsOf('on 8-9, on 9-10'), old], ready(formAt(time)))
  expect(plan.deletes).toHaveLength(replaced)
  expect(plan.inserts[0].endtime).toBeGreaterThanOrEqual(at('10'))
})

test.each([
  { trailer: 62, replaced: 0 },
  { trailer: 61, replaced: 1 },
  { trailer: 0, replaced: 0 },
])(
  'a truck that was inspected with trailer 61 keeps that beside one with $trailer: $replaced go',
  (found) => {
    const form = formAt('9:20', { assetType: 3, trip: 1 })
    const old = inspected('inspection 9-10', '9:10', { status: 101 })
    const told = [{ InspTime: at('9:10'), AssetID: TRUCK, DutyStatus: 101, AssetID2: 61 } as DayInspection]
    const plan = planInspection([...rowsOf('on 9-10'), old], {
      ...ready(form),
      summaryEntries: told,
      trailerID: found.trailer,
    })
    expect(plan.deletes).toHaveLength(found.replaced)
  },
)

test.each([
  { name: 'Rental 9', replaced: 1 },
  { name: '53 ft, blue', replaced: 0 },
])('in the lite edition Rental 9 and "$name" are told apart by their names: $replaced go', (second) => {
  Object.assign(build, { liteVer: 1 })
  onTestFinished(() => void Object.assign(build, { liteVer: 0 }))
  const form = formAt('9:20', { assetType: 2, trailerAssetNameLite: second.name })
  const old = inspected('inspection 9-10', '9:10', { status: 8 })
  const told = [
    { InspTime: at('9:10'), AssetID: TRUCK, DutyStatus: 8, TrailerName: 'Rental 9' } as DayInspection,
  ]
  const plan = planInspection([...rowsOf('on 9-10'), old], { ...ready(form), summaryEntries: told })
  expect(plan.deletes).toHaveLength(second.replaced)
})

test('what is mended stays in the log beside its mending', () => {
  const form = formAt('9:20', { resolutionPage: true })
  const plan = planInspection([...rowsOf('on 9-10'), inspected('inspection 9-10', '9:10')], ready(form))
  expect(plan.deletes).toEqual([])
  expect(textOf(plan.inserts)).toBe('inspection 9-10:01')
})

test('the comment names the defects of the inspected vehicle, and the carrier gets it without colons', () => {
  const form = formAt('9', {
    comments: 'Left one "hums"',
    checkList: marking('Horn', 'Landing Gear'),
    postInspection: 1,
  })
  expect(commentOf(form)).toBe(
    `Left one hums

\nCheck List Items that Need Repair ----------
  Horn

Vehicle Condition Post Inspection:
  Requires Attention: Mechanic in the next 30 days`,
  )
  expect(reportOf(commentOf(form).replaceAll(':', ''))).toEqual({
    remarks: 'Left one hums',
    defects: ['Horn'],
    condition: 'Requires Attention: Mechanic in the next 30 days',
  })
  const { checkList, comments } = JSON.parse(assetRecord(ready(form)).inspectitems)
  expect(comments).toMatch(/Vehicle Condition Post Inspection\n {2}Requires Attention Mechanic/)
  expect(checkList).toHaveLength(46)
  expect(checkList.filter(({ ok }: { ok: number }) => !ok)).toEqual([{ ok: 0, dbfield: 'df_Horn ' }])
})

const LEASED = 'Reefer 12, leased'
const SIZE = /^Missing or invalid Comment size/
test.each([
  { when: 'complete', form: {}, missing: [] },
  { when: 'a defect of the other vehicle', form: { checkList: marking('Landing Gear') }, missing: [] },
  { when: 'a defect without a word', form: { checkList: marking('Horn') }, missing: [SIZE] },
  { when: 'a comment of three letters', form: { comments: 'bad' }, missing: [SIZE] },
  {
    when: 'a trailer without a name',
    form: { assetType: 2, inspectOD: 0 },
    missing: [/^Missing Trailer ID$/],
  },
  {
    when: 'two trailers at once',
    form: { assetType: 2, inspectOD: 0, trailerAssetName: '5302, 9' },
    missing: [/^One Trailer ID/],
  },
  {
    when: 'two trailers behind a Canadian truck',
    form: { assetType: 3, trailerAssetName: 'Trailer 4807, Trailer 5311' },
    missing: [/^One Trailer ID/],
  },
  { when: 'one with a comma in its name', form: { assetType: 2, trailerAssetName: LEASED }, missing: [] },
  {
    when: 'nobody could tell what needs attention',
    form: { postInspection: 1 },
    missing: [/Comment/, /Select the items/],
  },
  {
    when: 'nothing chosen',
    form: { trip: undefined, postInspection: undefined, inspectOD: 0 },
    missing: [/Trip Type/, /Odometer/, /Condition/],
  },
] as { when: string; form: Partial<InspectionForm>; missing: RegExp[] }[])(
  'the driver is told what is missing: $when',
  ({ form, missing }) => {
    referenceLists.assetList = [{ ID: 61, AN: LEASED, AT: TRAILER } as Asset]
    const told = missingItems(formAt('9', form))
    expect(Object.values(told)).toEqual(missing.map((text) => expect.stringMatching(text)))
  },
)
