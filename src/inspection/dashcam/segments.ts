import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { HOUR } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import type { FileEntry } from '../../platform/storage/files.ts'
import { removePhoneFile } from '../pictures/removePhoneFile.ts'

export const RECORDED_VIDEOS = 'videos/videofiles'
/** Films that the driver wants to keep. Only he deletes them. */
export const ARCHIVED = 'videos/videofilesarchive'
export type SegmentFolder = typeof RECORDED_VIDEOS | typeof ARCHIVED

/** `vidStart` and `vidEnd` are 0 where the name doesn't tell them. */
export type Segment = { vidFileName: string; vidStart: number; vidEnd: number; size: number }

export const segmentName = (start: number, end: number) => `${start}-${end}.mp4`

function segmentOf({ name: vidFileName, size }: FileEntry): Segment {
  const [, start = 0, end = 0] = /^(\d{13})-(\d{13})/.exec(vidFileName) ?? []
  return { vidFileName, vidStart: Number(start), vidEnd: Number(end), size }
}

export async function readSegments(folder: SegmentFolder): Promise<Segment[]> {
  await phone.files.makeFolder(folder)
  const found = await phone.files.list(folder)
  if (found.ok) return found.value.filter(({ isFolder }) => !isFolder).map(segmentOf)
  deviceLog(`${found.why === 'no root' ? "can't even get the file system" : 'error.code'}: ${found.why}`)
  return []
}

/** In bytes: the next film, and what the log takes in some months. */
const ROOM = 300_000_000
/** In bytes: what the log takes in some weeks. */
const LEAST = 20_000_000

/**
 * Films go after the hours that the driver chose. The log comes before them: the oldest ones go earlier if there is too little room. `isFull`:
 * the phone has just refused a film. Returns whether room was missing, and a film has gone.
 */
export async function makeRoom({ isFull = false } = {}): Promise<boolean> {
  const films = await readSegments(RECORDED_VIDEOS)
  if (films.length === 0) return false
  const missing = isFull ? ROOM : await missingRoom()
  const oldest = Date.now() - configNumber('RECORDING_HOURS_TO_KEEP') * HOUR
  let made = 0
  // The name tells the time: the date of a file changes when it is moved.
  for (const { vidFileName, vidStart, size } of films.toSorted(
    (one, other) => one.vidStart - other.vidStart,
  )) {
    if (made >= missing && (vidStart === 0 || vidStart >= oldest)) continue
    await removePhoneFile(`${RECORDED_VIDEOS}/${vidFileName}`)
    made += size
  }
  return missing > 0
}

/** Only a trial tells: some browsers promise more than the phone has. */
async function missingRoom(): Promise<number> {
  const trial = 'temporary/room'
  const { ok } = await phone.files.write(trial, new Uint8Array(LEAST))
  await phone.files.remove(trial)
  return ok ? 0 : ROOM
}
