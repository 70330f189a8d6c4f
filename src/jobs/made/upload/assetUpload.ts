/*
 * Stores trucks and trailers that the driver makes on the phone and later sends them to the
 * carrier. A new asset gets its id from the phone, goes into `newassets` and then into the shared
 * asset list. The uploader reads the signed-in person's rows and sends them, and a matching answer
 * trades the phone's id for the carrier's, also in the driving records. A refusal is noted against
 * the phone's id.
 */
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { SEND_NEW_ASSETS } from '../../../core/commands.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { QueueTable } from '../../../core/queues.ts'
import { insertInto, type Statement } from '../../../platform/storage/database.ts'
import { JUST_MADE, referenceLists } from '../../../records/carrier/referenceLists.ts'
import type { NewassetsRow } from '../../../records/rows/route/newassets.ts'
import { getAssetList } from '../../../server/lists/companyLists.ts'
import { newLocalID, noteRefusal, readCarriersID, storeCarriersID } from '../../../server/lists/localIDs.ts'
import { assetOfRow, OWN_ASSETS } from '../../../server/lists/madeOnPhone.ts'
import { whole } from '../../../server/reader.ts'
import { type Reply, request } from '../../../server/request.ts'
import { uploader, whereUnchanged } from '../../../server/uploader.ts'
import { replaceLocalIDs } from '../replaceLocalIDs.ts'

const COLUMNS = [
  'assetid',
  'assetname',
  'assetmake',
  'assetmodel',
  'assetyear',
  'assetinfo',
  'assettype',
] as const

type NewAsset = Omit<NewassetsRow, 'rowid' | 'assetid' | 'peopleid'>

/** Makes a truck or trailer, and gives its id. Undefined if the phone couldn't store it. Then call `uploadNewAssets`. */
export async function makeAsset(asset: NewAsset): Promise<number | undefined> {
  const assetid = await newLocalID()
  if (assetid === undefined) return undefined
  deviceLog(`Insert new asset rec for ${asset.assetname}, ${assetid}`)
  const row = { ...asset, assetid }
  // `peopleid` is added for the table alone; `row` goes on to `assetOfRow` without it.
  const stored = await db.transact([insertInto('newassets', { peopleid: getPeopleID(), ...row })])
  deviceLog(
    stored.ok ? 'Done insert new asset rec' : `Data Error save new asset: ${stored.detail ?? stored.why}`,
  )
  if (!stored.ok) return undefined
  // Comes after the insert has succeeded, so that the list gets no asset that the phone failed to
  // store.
  referenceLists.assetList.push({ ...assetOfRow(row), AT: JUST_MADE })
  return assetid
}

const assets = uploader<NewassetsRow>({
  select: () => db.read<NewassetsRow>(OWN_ASSETS, [getPeopleID()]),
  send: (row) => request(SEND_NEW_ASSETS, fieldsOf(row)),
  acknowledge,
  failed({ why }, { assetid }) {
    if (why === 'refused') noteRefusal(assetid)
  },
})

export const uploadNewAssets = () => assets.upload()

export const newAssetsQueue: QueueTable = {
  table: 'newassets',
  name: 'New trucks and trailers',
  upload: uploadNewAssets,
  holdsDriver: 'unless waived',
  supportNumber: 3,
}

/**
 * The keys are the column names in capitals, so the phone's id goes out as ASSETID. In the reply
 * ASSETID is the carrier's id, and the phone's comes back as APPASSETID.
 */
const fieldsOf = (row: NewassetsRow): Reply =>
  Object.fromEntries(COLUMNS.map((column) => [column.toUpperCase(), row[column]]))

/**
 * Table names can't be bound as values and go into the SQL as text, so these must stay constants.
 */
const RECORDED_IN = ['periodic', 'enginetrans', 'ecu', 'eventlog', 'gpslog', 'unassigned_reviewed']

/** Records that name the truck by the phone's id get the carrier's, too. Else they would count as another truck's driving. */
const replaceIDInRecords = (localID: number, carriersID: number): Statement[] =>
  RECORDED_IN.map((table) => ({
    sql: `UPDATE ${table} SET assetid = ? WHERE assetid = ?`,
    values: [carriersID, localID],
  }))

async function acknowledge(row: NewassetsRow, { APPASSETID, ASSETID }: Reply): Promise<boolean> {
  const carriersID = readCarriersID(ASSETID)
  if (carriersID === undefined || whole(APPASSETID) !== row.assetid) return false
  // One transaction, so that the queued row can't vanish without the carrier's id being stored and
  // the records following it.
  const stored = await db.transact([
    whereUnchanged('DELETE FROM newassets', row),
    ...storeCarriersID(row.assetid, carriersID),
    ...replaceIDInRecords(row.assetid, carriersID),
  ])
  if (!stored.ok) return false
  await replaceLocalIDs()
  // Not awaited: the row counts as acknowledged without waiting for the fresh list.
  void getAssetList({ force: true, names: [row.assetname] })
  return true
}
