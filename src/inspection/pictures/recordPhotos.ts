// Whoever mends a defect looks at its photo. So the photos of a vehicle's record stay on the phone when the carrier has them, until the
// upkeep of the folder deletes them two days later.
import { db } from '../../config/db.ts'
import { getFileContentAsBase64, TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import type { PictureRow } from '../../records/rows/inspection/picture.ts'
import { NO_STOP } from './storePicture.ts'

const beginOfName = (time: number) => `sent ${time} `

/** Call when the carrier has the photo. That of a stop is deleted. */
export async function putAway({ mainpic, pictime, jobid }: PictureRow): Promise<void> {
  const photo = mainpic as FilePath
  const name = photo.slice(photo.lastIndexOf('/') + 1)
  if (jobid === NO_STOP) await phone.files.move(photo, `${TEMP_FILES}/${beginOfName(pictime)}${name}`)
  else await phone.files.remove(photo)
}

/** The photos of the vehicle's record of this time, as data URLs. */
export async function photosOfRecord(time: number): Promise<string[]> {
  const waiting = await db.read<{ mainpic: FilePath }>(
    "SELECT mainpic FROM picture WHERE pictime = ? AND mainpicuploaded <> 'Y'",
    [time],
  )
  const folder = await phone.files.list(TEMP_FILES)
  const names = folder.ok ? folder.value.map(({ name }) => name) : []
  const sent = names.filter((name) => name.startsWith(beginOfName(time)))
  const files = [
    ...sent.map((name): FilePath => `${TEMP_FILES}/${name}`),
    ...waiting.map(({ mainpic }) => mainpic),
  ]
  return (await Promise.all(files.map(getFileContentAsBase64))).filter(Boolean)
}
