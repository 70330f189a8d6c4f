import { numberOf } from './call.ts'
import type { Holdings, Row } from './holdings.ts'
import type { LogRow } from './logRow.ts'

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

/** An inspection, for a day's summary. The log tells when and where it was; the record sent with it, what was found. */
export function inspectionOf(holdings: Holdings, row: LogRow): Row {
  const record = recordOf(holdings, row)
  const isCanadian = row.DUTYSTATUS > 100
  return {
    InspTime: row.INSPECTIONTIME,
    DutyStatus: row.DUTYSTATUS,
    StartTime: row.STARTTIME,
    EndTime: row.ENDTIME,
    AssetID: row.INSPECTION_ASSETID,
    AssetType: isCanadian ? 3 : [8, 9].includes(row.DUTYSTATUS) ? 2 : 1,
    Defects: row.DEFECTS,
    ODReading: row.ODOMETER,
    Comment: record ? sheetOf(record).comments : '',
    TrailerName: record?.TRAILER_NAME ?? '',
    Location: row.CITY ? `${row.CITY}, ${row.STATE}` : '',
    Lat: row.LAT,
    Lon: row.LON,
    ...(isCanadian &&
      record && { AssetID2: numberOf(record.ASSETID2), DefectList: defectsOf(record).map(({ ID }) => ID) }),
  }
}

/** The record of an inspection. Outside Canada its `TYPE` tells only whether it was before the trip (2) or after it (3). */
function recordOf(holdings: Holdings, row: LogRow): Row | undefined {
  const { DUTYSTATUS: status } = row
  const type = status > 100 ? status : 2 + (status % 2)
  return recordsOf(holdings, row.INSPECTION_ASSETID).find(
    ({ LOGTIME, TYPE }) => numberOf(LOGTIME) === numberOf(row.INSPECTIONTIME) && numberOf(TYPE) === type,
  )
}
