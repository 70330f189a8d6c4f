// The photo is sent first. The drawing and the spoken note follow, under the id that the carrier gave the photo.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { STORE_IMAGE_FROM_PHONE } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { callVibrate } from '../../core/handset.ts'
import type { QueueTable } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { withPresentIDs, withSettledStops } from '../../jobs/sync/presentStops.ts'
import { isIos } from '../../link_wifi_ble/linkState.ts'
import { phone } from '../../platform/phone.ts'
import type { Statement } from '../../platform/storage/database.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused } from '../../platform/tried.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { PictureRow } from '../../records/rows/inspection/picture.ts'
import { textOf } from '../../server/fields.ts'
import { type UploadFailure, uploadFile } from '../../server/files/fileUpload.ts'
import { sendable } from '../../server/lists/localIDs.ts'
import { uploader } from '../../server/uploader.ts'
import { uploadSignature } from '../signature/signatureUpload.ts'
import { putAway } from './recordPhotos.ts'

const { after } = ownTimers()

const PHOTO = 1
/** Bytes a second of a line that still carries a photo. */
const SLOWEST_LINE = 5000

const IS_PHOTO = 'coalesce(pictime, 0) > 0 AND mainpic = ?'
const CLEAN_UP: Statement = {
  sql: `DELETE FROM picture WHERE coalesce(pictime, 0) IN (0, '')
    OR (mainpicuploaded = 'Y' AND annotatepicuploaded = 'Y' AND audiofileuploaded = 'Y')`,
}

const withoutMadeStops = (rows: PictureRow[]) => sendable(rows, (row) => [row.jobid, row.routedetailid])

const photos = uploader<PictureRow, UploadFailure>({
  oneByOne: true,
  async select() {
    // A photo is tried once a minute. `abs` is for a clock that was set back: the last try then lies in the future.
    const sql = `SELECT rowid, * FROM picture WHERE peopleid = ?1 AND mainpicuploaded <> 'Y'
      AND (coalesce(lastupload, '') = '' OR abs(?2 - lastupload) > ?3) ORDER BY rowid`
    const rows = await withSettledStops(() => db.read<PictureRow>(sql, [getPeopleID(), Date.now(), MINUTE]))
    return withoutMadeStops(rows.filter(({ mainpic }) => isItsTurn(mainpic)))
  },
  async send(row) {
    const { mainpic } = row
    const noted = await db.write('UPDATE picture SET lastupload = ? WHERE mainpic = ?', [Date.now(), mainpic])
    // A full phone couldn't note either that the carrier has the photo: it would go again each minute.
    if (!noted.ok) return refused('no answer')
    return sendFile(mainpic, PHOTO, row)
  },
  async acknowledge(row, reply) {
    const [id, name] = [textOf(reply.PICTUREID), textOf(reply.FILENAME)]
    if (!id || !name || !row.mainpic.includes(name)) return false
    const marks = [
      { sql: 'UPDATE signature SET pictureid = ? WHERE pictime = ?', values: [id, row.pictime] },
      {
        sql: `UPDATE picture SET mainpicuploaded = 'Y', mainpicid = ? WHERE ${IS_PHOTO}`,
        values: [id, row.mainpic],
      },
    ]
    return takeOut(marks, () => putAway(row))
  },
  failed(failure, row) {
    if (failure.why === 'no file')
      void giveUpMissing(row.mainpic, `DELETE FROM picture WHERE ${IS_PHOTO}`, row)
    else TELL[failure.why]?.(failure.detail)
  },
})

const ADDITIONS = {
  annotatepic: { kind: 2, isSent: 'annotatepicuploaded' },
  audiofile: { kind: 3, isSent: 'audiofileuploaded' },
} as const
type Addition = { row: PictureRow; column: keyof typeof ADDITIONS; file: string }

const additions = uploader<Addition, UploadFailure>({
  oneByOne: true,
  async select() {
    const sql = "SELECT rowid, * FROM picture WHERE peopleid = ? AND mainpicuploaded = 'Y' ORDER BY rowid"
    const rows = await withoutMadeStops(await db.read<PictureRow>(sql, [getPeopleID()]))
    return rows.flatMap((row) =>
      (['annotatepic', 'audiofile'] as const)
        .filter((column) => row[ADDITIONS[column].isSent] !== 'Y')
        .map((column) => ({ row, column, file: row[column] ?? '' }))
        .filter(({ file }) => isItsTurn(file)),
    )
  },
  send: ({ row, column, file }) => sendFile(file, ADDITIONS[column].kind, row),
  async acknowledge({ row, column, file }, reply) {
    if (column === 'annotatepic' && textOf(reply.PICTUREID) !== String(row.mainpicid)) return false
    return takeOut([{ sql: sentMark(column), values: [row.mainpic] }], () =>
      phone.files.remove(file as FilePath),
    )
  },
  failed(failure, { row, column, file }) {
    if (failure.why === 'no file') return void giveUpMissing(file, sentMark(column), row)
    if (column === 'annotatepic') return
    const tell = TELL[failure.why] ?? vibrateThrice
    tell(failure.detail)
    // The upload itself went well, but the carrier said no.
    if (failure.why === 'refused')
      showToast("We're sorry, we had trouble uploading your picture, Error Code: 200", 'long', 'top')
  },
})

const sentMark = (column: Addition['column']) =>
  `UPDATE picture SET ${ADDITIONS[column].isSent} = 'Y' WHERE ${IS_PHOTO}`

async function sendFile(path: string, kind: number, waiting: PictureRow) {
  const row = withPresentIDs(waiting)
  const file = path as FilePath
  const isSpoken = kind === ADDITIONS.audiofile.kind
  const { lat, lon } = row.lat === null ? lastPosition : row
  const place = { PICLAT: lat ?? 0, PICLON: lon ?? 0, ROUTEDETAILID: row.routedetailid ?? '' }
  const fields = {
    ...(!isSpoken && place),
    SCHEDULEID: row.scheduleid ?? '',
    JOBID: row.jobid ?? '',
    SAVE_FILE_TYPE: kind,
    MAIN_PICID: row.mainpicid ?? '',
    PICTIME: row.pictime,
  }
  // The server expects `image/jpeg` for drawings, which are PNG files, and `audio/amr` for Android's notes, which end in .mp3.
  const soundType = (await isIos()) ? 'audio/wav' : 'audio/amr'
  const found = await phone.files.stat(file)
  const timeoutMs = 5 * MINUTE + ((found.ok ? found.value.size : 0) / SLOWEST_LINE) * SECOND
  const mimeType = isSpoken ? soundType : 'image/jpeg'
  const reply = await uploadFile(STORE_IMAGE_FROM_PHONE, { file, mimeType }, fields, { timeoutMs })
  const isAnswered = reply.ok || reply.why !== 'no answer' || Number(reply.detail) > 0
  if (isAnswered) state.answered[path] = { times: (state.answered[path]?.times ?? 0) + 1, at: Date.now() }
  return reply
}

/** A file that has reached a server, and still waits, goes again later each time, as it costs the driver's data: after 1 minute, 2, 4, up to an hour. */
function isItsTurn(path: string): boolean {
  const { times, at } = state.answered[path] ?? { times: 0, at: 0 }
  return isDue(at, Math.min(MINUTE * 2 ** (times - 1), HOUR))
}

/** The file goes only after the database has stored that the carrier has it. */
async function takeOut(marks: Statement[], dropFile: () => Promise<unknown>): Promise<boolean> {
  state.isToldOfLimit = false
  const stored = await db.transact([...marks, CLEAN_UP])
  if (stored.ok) await dropFile()
  return stored.ok
}

/** Gives up a file only if it is missing. A file that can't be read now may be readable later. */
async function giveUpMissing(file: string, change: string, { mainpic }: PictureRow): Promise<void> {
  const found = await phone.files.stat(file as FilePath)
  if (found.ok || found.why !== 'missing') return
  deviceLog(`Removed record for missing file: ${file}`, 'always')
  await db.transact([{ sql: change, values: [mainpic] }, CLEAN_UP])
}

/** Photos that have just failed wait. After this they go with the next upload. */
export function retryPicsNow() {
  state.answered = {}
  return db.write("UPDATE picture SET lastupload = ''")
}

/** A carrier may take no more photos from a driver. He is told only once, until the carrier takes one again. */
const state = record(() => ({
  isToldOfLimit: false,
  answered: {} as Record<string, { times: number; at: number }>,
}))

function tellLimit(msg = ''): void {
  if (state.isToldOfLimit) return
  state.isToldOfLimit = true
  raisePrompt({ title: 'Maximum Pictures', msg, buttons: ['Ok'] })
}

function vibrateThrice(): void {
  for (const time of [0, 1, 2]) after(`vibration ${time}`, time * 700, () => callVibrate(300))
}

/** How the driver hears that the carrier has refused a photo. */
const TELL: Partial<Record<UploadFailure, (detail?: string) => void>> = {
  refused: vibrateThrice,
  'too many': tellLimit,
}

/** Sends the photos that wait, with their drawings and notes, and then the signatures on them. */
export async function uploadPics(): Promise<void> {
  await db.transact([CLEAN_UP])
  await photos.upload()
  await sendAnnotateAndAudio()
}

export const photosQueue: QueueTable = {
  table: 'picture',
  name: 'Photos',
  upload: uploadPics,
  holdsDriver: 'for a minute',
  supportNumber: 8,
  localIDsIn: ['jobid', 'routedetailid'],
  files: ['mainpic', 'annotatepic', 'audiofile'],
}

async function sendAnnotateAndAudio(): Promise<void> {
  await additions.upload()
  await uploadSignature()
}
