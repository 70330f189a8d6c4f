import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_ASSET_LOG, SEND_INSPECTION_LOG, SET_ASSET_MILEAGE } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { QueueTable } from '../../core/queues.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { uploadNewAssets } from '../../jobs/made/upload/assetUpload.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { CANADIAN_POST_TRIP, CANADIAN_PRE_TRIP } from '../../records/log/elogRow.ts'
import type { InitodometerRow } from '../../records/rows/engine/initodometer.ts'
import type { AssetlogRow } from '../../records/rows/inspection/assetlog.ts'
import { isLocalID } from '../../server/lists/localIDs.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { pictureIDOf } from '../signature/signatureUpload.ts'

const COLUMNS = [
  'assetid',
  'type',
  'odometer',
  'logtime',
  'routeid',
  'notes',
  'lat',
  'lon',
  'inspectitems',
] as const
const CANADIAN = [...COLUMNS, 'assetid2'] as const
const OTHERS = [...COLUMNS, 'fuelgallons', 'fuelcost', 'resolution', 'resolvedby', 'parts'] as const

/**
 * Records that can be sent. A signed one waits until its signature has been uploaded, as it names the signature by the
 * carrier's id. An inspection has an empty text in place of that id, and doesn't wait.
 */
const IS_READY = `(coalesce(dvirsigtime, 0) IN (0, '') OR pictureid <> 0
  OR NOT EXISTS (SELECT 1 FROM signature WHERE pictime = dvirsigtime))`

const records = uploader<AssetlogRow>({
  async select() {
    const sql = `SELECT rowid, * FROM assetlog WHERE peopleid = ? AND ${IS_READY} ORDER BY rowid`
    const rows = await db.read<AssetlogRow>(sql, [getPeopleID()])
    // A record about a vehicle that was made on the phone waits until the carrier knows that vehicle.
    const sendable = rows.filter(({ assetid, assetid2 }) => !isLocalID(assetid) && !isLocalID(assetid2))
    deviceLog(`uploadAssetLog: AssetLog Rec Count = ${sendable.length}`)
    return sendable
  },
  send: (row) => request(isCanadian(row) ? SEND_INSPECTION_LOG : SEND_ASSET_LOG, fieldsOf(row)),
  async acknowledge(row, reply) {
    if (whole(reply.LOGTIME) !== row.logtime || whole(reply.TYPE) !== row.type) return false
    const { ok } = await db.transact([whereUnchanged('DELETE FROM assetlog', row)])
    await storeEldSummary(reply)
    return ok
  },
  goesOn({ acknowledged }) {
    if (acknowledged > 0) void getJobs(WHOLE_LIST)
    return false
  },
})

const isCanadian = ({ type }: AssetlogRow) => type === CANADIAN_PRE_TRIP || type === CANADIAN_POST_TRIP

const fieldsOf = (row: AssetlogRow): Reply => ({
  ...Object.fromEntries(
    (isCanadian(row) ? CANADIAN : OTHERS).map((column) => [column.toUpperCase(), row[column]]),
  ),
  // The carrier may have taken the signature while the record was being stored.
  PICTUREID: Number(pictureIDOf(Number(row.dvirsigtime))) || row.pictureid,
  ...(!isCanadian(row) && { SCHEDULE_TYPE: row.scheduletype }),
  MAINT_DATE: row.maindate,
  TRAILER_NAME: cleanReason(row.trailername),
  TRAILER_LICENSE: cleanReason(row.trailerlicense),
})

/** The odometers that the driver has set for the dashboard of a truck. */
const odometers = uploader<InitodometerRow>({
  async select() {
    const sql = 'SELECT rowid, * FROM initodometer WHERE peopleid = ? ORDER BY rowid'
    const rows = await db.read<InitodometerRow>(sql, [getPeopleID()])
    return rows.filter(({ tractorid }) => !isLocalID(tractorid))
  },
  send: (row) =>
    request(SET_ASSET_MILEAGE, {
      CALCULATED_MODE: row.calcodometer,
      TRACTORID: row.tractorid,
      ODSTART: row.odometer,
      DISTANCE: row.distance,
    }),
  async acknowledge(row, { TRACTORID }) {
    if (whole(TRACTORID) !== row.tractorid) return false
    return (await db.transact([whereUnchanged('DELETE FROM initodometer', row)])).ok
  },
})

/** Sends the waiting inspections, fuel purchases and repairs. The vehicles that they name go first. */
export async function uploadAssetLog(): Promise<void> {
  deviceLog('uploadAssetLog: Uploading AssetLog')
  void odometers.upload()
  await uploadNewAssets()
  deviceLog('uploadAssetLog: Done uploadNewAssets')
  await records.upload()
}

export const vehicleRecordsQueue: QueueTable = {
  table: 'assetlog',
  name: 'Inspections, fuel and repairs',
  upload: uploadAssetLog,
  holdsDriver: 'unless waived',
  isReady: IS_READY,
  supportNumber: 2,
  localIDsIn: ['assetid', 'assetid2'],
}

export const odometersQueue: QueueTable = {
  table: 'initodometer',
  name: 'Dashboard odometer',
  upload: () => odometers.upload(),
  holdsDriver: 'for a minute',
  localIDsIn: ['tractorid'],
}
