import {
  SEND_ELOG_BACKUP_FILE,
  STORE_IMAGE_FROM_PHONE,
  STORE_PHONE_LOG,
  STORE_SIGNATURE_FROM_PHONE,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { keep, nextID } from '../holdings.ts'
import { findStop } from '../route/held.ts'
import { contentOf } from './records.ts'

/** The file itself isn't kept, only that it came and how long it was. */
function store(call: Call, kind: string, key: string[]): number {
  const { file, ...fields } = contentOf(call)
  const size = file instanceof Uint8Array ? file.length : String(file ?? '').length
  const held = (call.carrier.received[kind] ?? []).find((row) =>
    ['PEOPLEID', ...key].every((name) => String(row[name]) === String(fields[name])),
  )
  const id = numberOf(held?.id) || nextID(call.carrier)
  keep(call.carrier, kind, { ...fields, size, id }, ['PEOPLEID', ...key])
  return id
}

const DELIVERY = 0

/** What was received at a stop, and who signed for it. */
function noteDelivery(call: Call, PictureID: number): void {
  const { fields } = call
  const item = findStop(call, fields.ROUTEDETAILID)
  if (!item) return
  // The sheet of an entry that nobody signed is empty: it takes no earlier signature's place.
  const isSigned = fields.SIGNATURE_PRESENT === 'Y'
  Object.assign(item, {
    ContactName: fields.JOBCONTACT,
    StopNotes: fields.STOPNOTES,
    CheckNum: fields.CHECKNUM,
    AmountPaid: numberOf(fields.AMOUNTPAID),
    ...(isSigned && { PictureID, Signed: 'Y' }),
  })
}

export const FILE_COMMANDS: Record<number, Handler> = {
  [STORE_IMAGE_FROM_PHONE](call) {
    const { pictureLimit: limit, received } = call.carrier
    if ((received.pictures ?? []).length >= limit) {
      return { RESULT: 'FAIL', MAX_PICS: limit, MSG: `Your carrier keeps ${limit} pictures.` }
    }
    const id = store(call, 'pictures', ['PICTIME', 'SAVE_FILE_TYPE', 'fileName'])
    // A drawing or a recording belongs to a photo, and is answered with the photo's id.
    return { PICTUREID: numberOf(call.fields.MAIN_PICID) || id, FILENAME: call.fields.fileName }
  },
  [STORE_SIGNATURE_FROM_PHONE](call) {
    const { SIGNATURE_PRESENT, SIGTYPE, PICTIME } = call.fields
    const PICTUREID = store(call, 'signatures', ['TIMESIGNED'])
    if (numberOf(SIGTYPE) === DELIVERY) noteDelivery(call, PICTUREID)
    return { PICTUREID, SIGNATURE_PRESENT, SIGTYPE, PICTIME }
  },
  [STORE_PHONE_LOG](call) {
    store(call, 'phoneLogs', ['DIAG_FILE'])
    return { DIAG_FILE: call.fields.DIAG_FILE }
  },
  [SEND_ELOG_BACKUP_FILE](call) {
    store(call, 'backups', ['NEW_FILENAME'])
    return {}
  },
}
