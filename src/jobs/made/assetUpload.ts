/*
 * Keeps the trucks and trailers made on the phone in the table `newassets` until the carrier has
 * them. `queueNewAsset` only stores; its caller starts the upload, which sends the rows in the
 * order they were made. A row goes once a reply brings the carrier's id for it, and that id then
 * replaces the phone's.
 */
import { db } from '../../config/db.ts'
import { SEND_NEW_ASSETS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { NewassetsRow } from '../../records/rows/route/newassets.ts'
import { getAssetList } from '../../server/companyLists.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { nameMadeThings } from './nameMadeThings.ts'
import { nameByCarrier, noteRefusal, ownID } from './ownIDs.ts'

/**
 * Serves the insert, its values and the request alike, so a name added here needs a column in the
 * table and also goes to the carrier.
 */
const COLUMNS = [
  'assetid',
  'assetname',
  'assetmake',
  'assetmodel',
  'assetyear',
  'assetinfo',
  'assettype',
] as const

/** False when the phone didn't take it. Whoever is done calls `uploadNewAssets`. */
export async function queueNewAsset(asset: Omit<NewassetsRow, 'rowid'>): Promise<boolean> {
  deviceLog(`Insert new asset rec for ${asset.assetname}, ${asset.assetid}`)
  const places = COLUMNS.map(() => '?').join(', ')
  const stored = await db.write(
    `INSERT INTO newassets (${COLUMNS.join(', ')}) VALUES (${places})`,
    COLUMNS.map((column) => asset[column]),
  )
  if (stored.ok) deviceLog('Done insert new asset rec')
  return stored.ok
}

const assets = uploader<NewassetsRow>({
  select: () => db.read<NewassetsRow>('SELECT rowid, * FROM newassets ORDER BY rowid'),
  send: (row) => request(SEND_NEW_ASSETS, fieldsOf(row)),
  acknowledge,
  failed({ why }, { assetid }) {
    if (why === 'refused') noteRefusal(assetid)
  },
})

/** Sends the trucks and trailers that the driver has made. */
export const uploadNewAssets = () => assets.upload()

const fieldsOf = (row: NewassetsRow): Reply =>
  Object.fromEntries(COLUMNS.map((column) => [column.toUpperCase(), row[column]]))

async function acknowledge(row: NewassetsRow, { APPASSETID, ASSETID }: Reply): Promise<boolean> {
  const own = ownID(ASSETID)
  // The reply must repeat the phone's id: if row 5 gets an answer for 6, it stays queued.
  if (own === undefined || whole(APPASSETID) !== row.assetid) return false
  // One transaction, so that the row can't vanish without its new id being noted.
  const stored = await db.transact([
    whereUnchanged('DELETE FROM newassets', row),
    ...nameByCarrier(row.assetid, own),
  ])
  if (!stored.ok) return false
  await nameMadeThings()
  void getAssetList({ force: true, names: [row.assetname] })
  return true
}
