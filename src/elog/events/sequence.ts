import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { randomString } from '../../core/text/texts.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { SeqeventRow } from '../../records/rows/log/seqevent.ts'

/** `id`: the one that was given last, -1 before the first. `eldID`: this phone's name in its events. */
type Sequence = { id: number; time: number; eldID: string }

const FILE: FilePath = 'storage/kavrinsequence.txt'
const LAST_ID = 0xffff

let loading: Promise<Sequence> | undefined

/** The next id of an ELD event, counted on over restarts: 0 to 65535, then 0 again. */
export async function getNextSeq(): Promise<number> {
  loading ??= loadSequence()
  const seq = await loading
  seq.id = seq.id >= LAST_ID ? 0 : seq.id + 1
  seq.time = Date.now()
  const { id } = seq
  await phone.files.write(FILE, `${JSON.stringify(seq)}\n`)
  return id
}

async function loadSequence(): Promise<Sequence> {
  const file = await phone.files.readText(FILE)
  const stored = (file.ok && parseSequence(file.value)) || (await newestEvent())
  return { ...stored, eldID: stored.eldID || (await deviceName()) }
}

function parseSequence(text: string): Sequence | undefined {
  try {
    const { id, time, eldID } = JSON.parse(text.split('\n')[0])
    return Number.isInteger(id) ? { id, time, eldID } : undefined
  } catch {
    deviceLog('seq not JSON')
    return undefined
  }
}

/** If the file is lost or damaged, the count goes on from the newest stored event: no id may come twice. */
async function newestEvent(): Promise<Sequence> {
  const [newest] = await db.read<SeqeventRow>('SELECT * FROM seqevent ORDER BY id DESC LIMIT 1')
  return newest
    ? { id: newest.seqnum, time: newest.eventtime, eldID: newest.eldid }
    : { id: -1, time: -1, eldID: '' }
}

async function deviceName(): Promise<string> {
  const { serial, uniqueId } = await phone.device.details()
  const name = serial === 'unknown' ? uniqueId : serial || uniqueId
  return name || randomString(12, '0123456789abcdefghijklmnopqrstuvwxyz')
}

export type SeqEvent = {
  eventtype: number
  eventtime: number
  /** The fields of the record after its id. */
  fields: (string | number)[]
}

export async function addSeqEvent({ eventtype, eventtime, fields }: SeqEvent): Promise<void> {
  const seqnum = await getNextSeq()
  const { eldID } = await loading!
  const record = [seqnum.toString(16).toUpperCase().padStart(4, '0'), ...fields]
  await db.write(
    `INSERT INTO seqevent (peopleid, eldid, seqnum, eventtime, lat, lon, eventtype, eventrec)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      getPeopleID(),
      eldID,
      seqnum,
      eventtime,
      String(lastPosition.lat),
      String(lastPosition.lon),
      eventtype,
      record.map(withoutSeparator).join('|'),
    ],
  )
}

const withoutSeparator = (field: string | number) => String(field).replaceAll('|', ' ')
