import { db } from '../../config/db.ts'
import { configText, type Settings, setConfigID, settingRows } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { fromBase64 } from '../../core/bytes/bytes.ts'
import { STORE_SIGNATURE_FROM_PHONE } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { QueueTable } from '../../core/queues.ts'
import { removeSignatureFile } from '../../core/screen/tempFiles.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { withPresentIDs, withSettledStops } from '../../jobs/sync/presentStops.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import {
  OF_VEHICLE,
  ON_DELIVERY,
  ON_PHOTO,
  type SignatureRow,
} from '../../records/rows/inspection/signature.ts'
import { textOf } from '../../server/fields.ts'
import { type UploadFailure, uploadFile } from '../../server/files/fileUpload.ts'
import { sendable } from '../../server/lists/localIDs.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'

const { after } = ownTimers()

/** A delivery that nobody signed is sent with an empty sheet. */
const NO_SIGNATURE: FilePath = 'cache/nosig.png'
const EMPTY_SHEET =
  'iVBORw0KGgoAAAANSUhEUgAAAGAAAAAZAQAAAADmzhacAAAAEElEQVR42mP4jwQYRjlkcQC76irkCQD/RQAAAABJRU5ErkJggg=='

/** The carrier's ids by the time of the signature. A record may be stored only after its signature was sent, maybe by the next run. */
const sentSignatures = (): [signedAt: number, PictureID: string][] =>
  JSON.parse(configText('SENT_SIGNATURES') || '[]')
const MOST_REMEMBERED = 20

function remember(signedAt: number, PictureID: string): Settings {
  const SENT_SIGNATURES = JSON.stringify([...sentSignatures(), [signedAt, PictureID]].slice(-MOST_REMEMBERED))
  setConfigID('SENT_SIGNATURES', SENT_SIGNATURES)
  return { SENT_SIGNATURES }
}

/** The carrier's id of a vehicle record's signature; empty while it has none. */
export const pictureIDOf = (signedAt: number) => new Map(sentSignatures()).get(signedAt) ?? ''

const WAITING = `SELECT rowid, * FROM signature
  WHERE peopleid = ? AND (
    sigtype <> '${ON_PHOTO}' OR NOT EXISTS (SELECT 1 FROM picture WHERE picture.pictime = signature.pictime))
  ORDER BY timesigned`

const COLUMNS = [
  'routedetailid',
  'timesigned',
  'sigtype',
  'signlat',
  'signlon',
  'jobcontact',
  'pictureid',
  'checknum',
  'stopnotes',
  'signed1',
  'signed2',
  'signed3',
  'signed4',
  'signed5',
  'sigx',
  'sigy',
  'rectime',
  'pictime',
] as const

/**
 * A signature on a photo is sent after the photo, so that the carrier knows what it belongs to. No other one waits for
 * a photo.
 */
const signatures = uploader<SignatureRow, UploadFailure>({
  spacing: () => 10 * SECOND,
  async select() {
    const rows = await withSettledStops(() => db.read<SignatureRow>(WAITING, [getPeopleID()]))
    return sendable(rows, ({ routedetailid }) => [routedetailid])
  },
  async send(row) {
    if (!row.filepath) await phone.files.write(NO_SIGNATURE, fromBase64(EMPTY_SHEET))
    const file = (row.filepath || NO_SIGNATURE) as FilePath
    const options = { timeoutMs: 5 * MINUTE }
    // The server expects this type, although signatures are PNG files.
    const fields = fieldsOf(withPresentIDs(row))
    return uploadFile(STORE_SIGNATURE_FROM_PHONE, { file, mimeType: 'image/jpeg' }, fields, options)
  },
  async acknowledge(row, reply) {
    // Another server's answer has no such field, and the drawing would be gone.
    if (reply.SIGNATURE_PRESENT === undefined) return false
    const PictureID = textOf(reply.PICTUREID)
    const named =
      PictureID && row.sigtype === OF_VEHICLE
        ? [
            {
              sql: 'UPDATE assetlog SET pictureid = ? WHERE dvirsigtime = ?',
              values: [PictureID, row.pictime],
            },
            ...settingRows(remember(Number(row.pictime), PictureID)),
          ]
        : []
    const stored = await db.transact([whereUnchanged('DELETE FROM signature', row), ...named])
    if (!stored.ok) return false
    void storeJobState()
    // If the row was changed while it was being sent, it goes again and needs its file.
    const isDone = stored.value[0].rowsAffected > 0
    if (isDone && row.filepath) removeLater(row.filepath)
    return isDone
  },
  failed({ why, detail }, row) {
    deviceLog(`upload error source ${row.filepath} (${why}: ${detail})`)
    if (why === 'no file' && row.filepath) void giveUpMissing(row)
  },
})

function removeLater(file: string): void {
  deviceLog(`File to remove = ${file}`)
  after(file, 6 * SECOND, () => void removeSignatureFile(file))
}

/** Without its file a signature is dropped. A delivery stays, as it also tells what was paid and noted. */
async function giveUpMissing(row: SignatureRow): Promise<void> {
  const found = await phone.files.stat(row.filepath as FilePath)
  if (found.ok || found.why !== 'missing') return
  const change =
    row.sigtype === ON_DELIVERY ? 'UPDATE signature SET filepath = NULL' : 'DELETE FROM signature'
  const { ok } = await db.transact([whereUnchanged(change, row)])
  if (ok) deviceLog(`Removed record for missing file: ${row.filepath}`, 'always')
}

const fieldsOf = (row: SignatureRow) => ({
  ...Object.fromEntries(COLUMNS.map((column) => [column.toUpperCase(), row[column] ?? ''])),
  AMOUNTPAID: Number.isNaN(Number(row.amountpaid)) ? 0 : (row.amountpaid ?? ''),
  SIGNATURE_PRESENT: row.filepath ? 'Y' : 'N',
  PRODUCT_CODE: build.productCode,
  PRODUCT_REGISTRATION_ID: build.productRegistrationID,
})

export const uploadSignature = () => signatures.upload()

export const signaturesQueue: QueueTable = {
  table: 'signature',
  name: 'Signatures',
  upload: uploadSignature,
  holdsDriver: 'for a minute',
  supportNumber: 7,
  localIDsIn: ['routedetailid'],
  files: ['filepath'],
}
