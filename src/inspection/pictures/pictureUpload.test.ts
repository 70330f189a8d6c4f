import { beforeEach, expect, test, vi } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused } from '../../platform/tried.ts'
import { uploadPics } from './pictureUpload.ts'
import { photosOfRecord } from './recordPhotos.ts'
import { NO_STOP } from './storePicture.ts'

const FOLDER = 'cache/tempfiles'
let day: Awaited<ReturnType<typeof office>>

beforeEach(async () => {
  day = await office()
})

/** A photo with a drawing and a note. */
async function takesPicture(name: string, jobid = 12): Promise<void> {
  const files: FilePath[] = [`${FOLDER}/${name}.jpg`, `${FOLDER}/${name}.png`, `${FOLDER}/${name}.mp3`]
  for (const file of files) await phone.files.write(file, file)
  await db.write(
    `INSERT INTO picture (peopleid, jobid, pictime, mainpic, annotatepic, audiofile, mainpicuploaded, annotatepicuploaded,
      audiofileuploaded) VALUES (?, ?, 5, ?, ?, ?, 'N', 'N', 'N')`,
    [getPeopleID(), jobid, ...files],
  )
}
const sends = (wait = 61 * SECOND) => Promise.all([uploadPics(), day.time.passes(wait)])
const count = async (table = 'picture') => (await db.read(`SELECT 1 FROM ${table}`)).length
const left = async () => {
  const found = await phone.files.list(FOLDER)
  return found.ok ? found.value.map(({ name }) => name) : found.why
}
const atCarrier = () =>
  (day.carrier.holdings.received.pictures ?? []).map(({ fileName, MAIN_PICID, id }) => [
    fileName,
    String(MAIN_PICID || id),
  ])

test('two photos of one inspection arrive with their own drawings and notes, and then what was signed on them', async () => {
  await takesPicture('a')
  await takesPicture('b')
  await db.write('INSERT INTO signature (peopleid, sigtype, timesigned, pictime) VALUES (?, 1, 9, 5)', [
    getPeopleID(),
  ])
  await sends()
  const [[, a], [, b]] = atCarrier()
  expect(atCarrier().toSorted()).toEqual([
    ['a.jpg', a],
    ['a.mp3', a],
    ['a.png', a],
    ['b.jpg', b],
    ['b.mp3', b],
    ['b.png', b],
  ])
  expect(a).not.toBe(b)
  expect([await count(), await left(), await count('signature')]).toEqual([0, [], 0])
})

test.each([
  { says: '{"KEYSTATUS":"FAIL"}' },
  { says: '{}' },
  { says: '{"RESULT":"FAIL","MSG":"Closed"}' },
  { says: '<html>Wi-Fi login</html>' },
])('$says is no yes to a photo, and none says that there are too many', async ({ says }) => {
  await takesPicture('a')
  const { server } = day.phone.http
  day.phone.http.server = () => says
  await sends()
  expect([await count(), (await left()).length, prompt.shown]).toEqual([1, 3, undefined])
  day.phone.http.server = server
  await sends()
  expect(await count()).toBe(0)
})

test('a carrier without room for more is asked again and again, later each time, and the driver told once', async () => {
  const upload = vi.spyOn(day.phone.http, 'upload')
  day.carrier.holdings.pictureLimit = 1
  await takesPicture('a')
  await takesPicture('b')
  await sends()
  expect(prompt.shown).toMatchObject({ modalTitle: 'Maximum Pictures' })
  modalButton(1)
  for (let minute = 1; minute < 60; minute++) await sends()
  expect([prompt.shown, await count(), upload.mock.calls.length]).toEqual([undefined, 2, 19])
  day.carrier.holdings.pictureLimit = 9
  await sends(HOUR)
  await sends()
  expect(await count()).toBe(0)
})

test('who mends a defect sees its photo, whether the carrier has it or not', async () => {
  await takesPicture('cracked', NO_STOP)
  const photo = await photosOfRecord(5)
  expect(photo).toEqual([expect.stringMatching(/^data:image\/jpeg/)])
  await sends()
  expect(await count()).toBe(0)
  expect(await photosOfRecord(5)).toEqual(photo)
})

test('a lost drawing takes neither the photo nor its note with it', async () => {
  await takesPicture('a')
  await phone.files.remove(`${FOLDER}/a.png`)
  await sends()
  await sends()
  expect(atCarrier().map(([name]) => name)).toEqual(['a.jpg', 'a.mp3'])
  expect([await count(), await left()]).toEqual([0, []])
})

test('a full phone, which could not note that a photo was sent, does not send it each minute', async () => {
  await takesPicture('a')
  const { transact } = db
  const full = vi
    .spyOn(db, 'transact')
    .mockImplementation(async (statements) =>
      statements.every(({ sql }) => sql.startsWith('SELECT')) ? transact(statements) : refused('failed'),
    )
  const upload = vi.spyOn(day.phone.http, 'upload')
  await sends()
  full.mockRestore()
  expect(upload.mock.calls).toEqual([])
  await sends()
  expect([atCarrier().length, await count()]).toEqual([3, 0])
})
