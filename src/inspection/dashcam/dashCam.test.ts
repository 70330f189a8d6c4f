import { beforeEach, expect, test, vi } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { nearestPlace } from '../../data/gazetteer/gazetteer.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused } from '../../platform/tried.ts'
import { dashCam, recordDash, stopRecordDashCam, storeCutFilms, toggleDashCam } from './dashCam.ts'
import { openDashCamSettings } from './dashCamSettings.ts'
import { segmentList } from './segmentList.ts'
import { ARCHIVED, makeRoom, RECORDED_VIDEOS, readSegments, segmentName } from './segments.ts'

// Stepped time doesn't wait for the table of places.
await nearestPlace(37, -94)

let day: Awaited<ReturnType<typeof office>>
let began: number

beforeEach(async () => {
  day = await office()
  began = Date.now()
})

const tap = async (lasts = SECOND) => {
  void toggleDashCam()
  await day.time.passes(lasts)
}
/** From when to when it was filmed, in seconds. */
const filmed = async () =>
  (await readSegments(RECORDED_VIDEOS)).map(({ vidStart, vidEnd }) =>
    [vidStart, vidEnd].map((at) => (at - began) / SECOND),
  )
const toast = () => day.phone.dialogs.toasts.at(-1)?.message

test('films in segments of ten minutes, and only while it is switched on', async () => {
  await tap()
  expect(dashCam).toMatchObject({ dashCamOn: true, dashTransitionPeriod: false })
  await day.time.passes(10 * MINUTE)
  expect(await filmed()).toEqual([[0.5, 600.5]])
  await day.time.passes(MINUTE)
  await tap()
  await day.time.passes(HOUR)
  expect(await filmed()).toEqual([
    [0.5, 600.5],
    [601.5, 661.5],
  ])
})

test('switched off between two segments, or by a second tap at once, it stays off', async () => {
  await tap(10 * MINUTE)
  await tap(HOUR)
  expect(await filmed()).toEqual([[0.5, 600.5]])
  await tap(SECOND / 5)
  await tap(HOUR)
  expect([dashCam.dashCamOn, (await filmed()).length]).toEqual([false, 2])
})

test('a camera that does not start is switched off, and the driver hears why', async () => {
  day.phone.media.driver.allows = false
  await tap()
  expect([dashCam.dashCamOn, toast()]).toEqual([false, expect.stringContaining('Please allow camera')])
  day.phone.media.driver.allows = true
  await day.time.passes(HOUR)
  expect(await filmed()).toEqual([])
})

test('what it was filming when the app was killed is in the list after the next start', async () => {
  await recordDash()
  dashCam.dashCamActive = undefined
  await storeCutFilms()
  expect(await filmed()).toEqual([[0, 0]])
})

test('a full phone says so, and makes room for what comes next', async () => {
  const old: FilePath = `${RECORDED_VIDEOS}/${segmentName(began - 21 * HOUR, began - 20 * HOUR)}`
  await day.phone.files.write(old, 'film')
  const full = vi.spyOn(day.phone.files, 'move').mockResolvedValue(refused('full'))
  await recordDash()
  await stopRecordDashCam()
  full.mockRestore()
  expect([toast(), await filmed()]).toEqual([expect.stringContaining('could not be stored'), []])
})

test('films make way after the hours that the driver chose; what he archived stays', async () => {
  const { page, store } = openDashCamSettings()
  page.hoursToKeep = 5.9
  await store()
  for (const hours of [4, 6]) {
    const name = segmentName(began - hours * HOUR, began)
    await day.phone.files.write(`${RECORDED_VIDEOS}/${name}`, 'film')
    await day.phone.files.write(`${ARCHIVED}/${name}`, 'film')
  }
  await makeRoom()
  expect([(await filmed()).length, (await readSegments(ARCHIVED)).length]).toEqual([1, 2])
})

test.each([
  { typed: 0, kept: 20 },
  { typed: 21, kept: 20 },
  { typed: '' as const, kept: 20 },
  { typed: 5, kept: 5 },
])('"$typed" hours are stored as $kept', async ({ typed, kept }) => {
  setConfigID('RECORDING_HOURS_TO_KEEP', 7)
  const { page, store } = openDashCamSettings()
  page.hoursToKeep = typed
  await store()
  expect(configNumber('RECORDING_HOURS_TO_KEEP')).toBe(kept)
})

test('a film tells where it begins, and counts as archived only once it is moved', async () => {
  const name = segmentName(began - HOUR, began)
  await day.phone.files.write(`${RECORDED_VIDEOS}/${name}`, 'film')
  await db.writeAll(
    "INSERT INTO gpslog (peopleid, timestamp, lat, lon, src, accuracy, speed, bearing) VALUES (?, ?, ?, -94.51, 'A', '9', '20', '0')",
    [
      [getPeopleID(), String(began - 2 * HOUR), 41],
      [getPeopleID(), String(began - HOUR + MINUTE), 37.08],
    ],
  )
  const list = segmentList(RECORDED_VIDEOS)
  await list.read()
  const [film] = list.sorted.value
  expect(film.town).toBe('Joplin, MO')
  const full = vi.spyOn(day.phone.files, 'move').mockResolvedValue(refused('full'))
  day.phone.dialogs.answer('Close')
  await list.archive(film)
  full.mockRestore()
  expect([toast(), list.sorted.value]).toEqual([undefined, [film]])
  await list.archive(film)
  expect([toast(), list.sorted.value]).toEqual(['File Archived.', []])
  expect(await readSegments(ARCHIVED)).toMatchObject([{ vidFileName: name }])
})
