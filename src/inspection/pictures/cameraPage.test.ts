/*
 * Runs the camera page on a simulated phone and checks which rows and files are left after saving,
 * after a failed save and after leaving. Each test starts on a fresh day with 'home' beneath the
 * camera, so the page on top tells whether the camera closed. `opens` also takes the photo, and
 * `files` shows what lies in the temporary folder.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import type { PictureRow } from '../../records/rows/inspection/picture.ts'
import { type CameraOptions, openCameraPage } from './cameraPage.ts'

const INK = 'data:image/png;base64,aW5r'
let day: Awaited<ReturnType<typeof office>>

beforeEach(async () => {
  day = await office()
  await pushPage('home')
})

async function opens(options: CameraOptions = {}) {
  await pushPage('camera')
  const camera = openCameraPage({ picTime: 5, ...options }, () => INK)
  await camera.selectPicture()
  return camera
}
const rows = () => db.read<PictureRow>('SELECT * FROM picture')
const files = async () => {
  const found = await day.phone.files.list('cache/tempfiles')
  // File names contain the time, so only their endings are compared: a name ending in '123.jpg'
  // gives 'jpg'. A folder that can't be listed counts as empty.
  return found.ok ? found.value.map(({ name }) => name.replace(/.*\./, '')).toSorted() : []
}

test('the row of a photo names the last note, and a drawing only where one was begun', async () => {
  const { audio, ...camera } = await opens({ dVIRPic: true })
  // The second call of `startAudioRecording` in each round ends the recording. The second note
  // replaces the first, which is why only one 'mp3' is left below.
  for (const _ of [1, 2]) {
    await audio.startAudioRecording()
    await day.time.passes(3 * SECOND)
    expect(audio.note).toMatchObject({ recordingStatus: true, audioPosition: '00:03' })
    await audio.startAudioRecording()
  }
  // Without this mark the page writes no 'png', even though a drawing could be had.
  camera.page.drawStarted = true
  await camera.savePicture()
  expect(topPage()).toBe('home')
  const [{ annotatepic, audiofile, ...row }] = await rows()
  expect(row).toMatchObject({ jobid: -1, pictime: 5, annotatepicuploaded: 'N', audiofileuploaded: 'N' })
  expect((await day.phone.files.readText(annotatepic as 'cache/')).ok).toBe(true)
  expect((await day.phone.files.readText(audiofile as 'cache/')).ok).toBe(true)
  expect(await files()).toEqual(['jpg', 'mp3', 'png'])

  await day.time.passes(SECOND)
  await (await opens()).savePicture()
  // Where there is no file, its mark says 'Y' from the start, as nothing waits to be uploaded.
  const none = { annotatepic: '', audiofile: '', annotatepicuploaded: 'Y', audiofileuploaded: 'Y' }
  expect((await rows())[1]).toMatchObject(none)
})

test('a full phone keeps the page and all that is on it; a second tap stores nothing twice', async () => {
  const camera = await opens()
  // Still running when the photo is saved: saving ends it first, so its file is there although the
  // row could not be stored.
  await camera.audio.startAudioRecording()
  const full = vi.spyOn(db, 'transact').mockResolvedValue(refused('failed'))
  day.phone.dialogs.answer('Close')
  await camera.savePicture()
  full.mockRestore()
  expect([topPage(), await rows(), await files()]).toEqual(['camera', [], ['jpg', 'mp3']])
  // Both calls begin before either has finished, and only one may store a row.
  await Promise.all([camera.savePicture(), camera.savePicture()])
  expect(await rows()).toHaveLength(1)
})

test('who leaves without saving leaves no file, and a refused camera says why', async () => {
  const camera = await opens()
  await camera.audio.startAudioRecording()
  // 'Keep' is the first button; only the second one leaves the page.
  day.phone.dialogs.answer('Keep')
  await camera.cancelPictures()
  expect(topPage()).toBe('camera')
  day.phone.dialogs.answer('Discard')
  await camera.cancelPictures()
  // The recording was never ended by hand. Leaving completes it first, so that its file is known
  // and can be removed too.
  expect([topPage(), await rows(), await files()]).toEqual(['home', [], []])

  day.phone.media.driver.allows = false
  await opens()
  // With no photo to show, the page closes by itself.
  expect(topPage()).toBe('home')
  expect(day.phone.dialogs.toasts.at(-1)?.message).toContain('may not use the camera')
})
