import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { HOUR } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { removePhoneFile } from '../pictures/removePhoneFile.ts'

export const RECORDED_VIDEOS = 'videos/videofiles'
/** Films that the driver wants to keep. Only he deletes them. */
export const ARCHIVED = 'videos/videofilesarchive'
export type SegmentFolder = typeof RECORDED_VIDEOS | typeof ARCHIVED

/** `vidStart` and `vidEnd` are 0 where the name doesn't tell them. */
export type Segment = { vidFileName: string; vidStart: number; vidEnd: number }

export const segmentName = (start: number, end: number) => `${start}-${end}.mp4`

function segmentOf(vidFileName: string): Segment {
  const [, start = 0, end = 0] = /^(\d{13})-(\d{13})/.exec(vidFileName) ?? []
  return { vidFileName, vidStart: Number(start), vidEnd: Number(end) }
}

export async function readSegments(folder: SegmentFolder): Promise<Segment[]> {
  await phone.files.makeFolder(folder)
  const found = await phone.files.list(folder)
  if (found.ok) return found.value.filter(({ isFolder }) => !isFolder).map(({ name }) => segmentOf(name))
  deviceLog(`${found.why === 'no root' ? "can't even get the file system" : 'error.code'}: ${found.why}`)
  return []
}

/** Goes by the time in a film's name, as the date of a file changes when it is moved. */
export async function removeOldVideoFiles(): Promise<void> {
  const oldest = Date.now() - configNumber('RECORDING_HOURS_TO_KEEP') * HOUR
  for (const { vidFileName, vidStart } of await readSegments(RECORDED_VIDEOS)) {
    if (vidStart > 0 && vidStart < oldest) await removePhoneFile(`${RECORDED_VIDEOS}/${vidFileName}`)
  }
  await makeRoom()
}

/** In bytes: what the log takes in some weeks. */
const ROOM = 30_000_000

/** The log needs room more than the films: the oldest ones go until there is some. False if no film could make it. */
export async function makeRoom(): Promise<boolean> {
  const films = (await readSegments(RECORDED_VIDEOS)).toSorted((one, other) => one.vidStart - other.vidStart)
  const trial = 'temporary/room'
  for (const { vidFileName } of films) {
    const { ok } = await phone.files.write(trial, new Uint8Array(ROOM))
    await phone.files.remove(trial)
    if (ok) return true
    await removePhoneFile(`${RECORDED_VIDEOS}/${vidFileName}`)
  }
  return films.length > 0
}
