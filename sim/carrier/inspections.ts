import { numberOf } from './call.ts'
import type { Holdings, Row } from './holdings.ts'

type Sheet = { comments: string; checkList: { ok: number; ID?: number; name?: string }[] }

/** The sheet of an inspection, as the phone wrote it. */
function sheetOf({ INSPECTITEMS }: Row): Sheet {
  const { comments = '', checkList = [] } = INSPECTITEMS ? JSON.parse(String(INSPECTITEMS)) : {}
  return { comments, checkList }
}

const defectsOf = (record: Row) => sheetOf(record).checkList.filter(({ ok }) => !ok)

const recordsOf = ({ received }: Holdings, asset: unknown) =>
  (received.vehicleRecords ?? []).filter(({ ASSETID }) => numberOf(ASSETID) === numberOf(asset))

export const previousInspections = (holdings: Holdings, asset: unknown, since: number) =>
  recordsOf(holdings, asset)
    .filter(({ LOGTIME, INSPECTITEMS }) => INSPECTITEMS && numberOf(LOGTIME) >= since)
    .map((record) => ({
      InspectComments: sheetOf(record).comments.replaceAll('\n', '<br>'),
      defects: defectsOf(record),
    }))

/** What a row of the log doesn't tell: the trailer of a Canadian inspection, and which defects it found. */
export function canadianPart(holdings: Holdings, asset: unknown, time: unknown, status: number): Row {
  const record = recordsOf(holdings, asset).find(
    ({ LOGTIME, TYPE }) => numberOf(LOGTIME) === numberOf(time) && numberOf(TYPE) === status,
  )
  if (!record || status < 100) return {}
  return { AssetID2: numberOf(record.ASSETID2), DefectList: defectsOf(record).map(({ ID }) => ID) }
}
