import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import type { MediaFailure, Recording } from '../../platform/senses/media.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused, type Tried } from '../../platform/tried.ts'
import { makeRoom, RECORDED_VIDEOS, segmentName } from './segments.ts'

const NOT_STARTED = 'The dash camera does not record: the phone did not start the camera.'
const NOT_ALLOWED =
  'The dash camera does not record. Please allow camera and microphone for this app in the settings of your phone.'
const NOT_STORED =
  'The last minutes of the dash camera could not be stored. Please free some space on your phone.'

type Filming = { start: number; recording: Promise<Tried<Recording, MediaFailure>> }

/** The road is filmed in segments of ten minutes, while the app is in front and the driver has it switched on. */
export const dashCam = record(() => ({
  dashCamOn: false,
  /** True for a second after a tap on the switch. */
  dashTransitionPeriod: false,
  dashCamActive: undefined as Filming | undefined,
}))

/** A new film lies in the list's folder. */
export const filmStored = signal()

const { after, cancel } = ownTimers()

const SEGMENT = 10 * MINUTE
/** In bytes. A file of up to this size holds no picture. */
const EMPTY = 10_000

/** Whether the carrier wants the switch in the headers of the pages. */
export const hasDashCam = () => configNumber('ENABLE_DASH_CAM') !== 0

/** Each tap switches the camera, also one that comes while the last one is being carried out. */
export async function toggleDashCam(): Promise<void> {
  dashCam.dashTransitionPeriod = true
  await wait(SECOND / 2)
  dashCam.dashCamOn = !dashCam.dashCamOn
  void (dashCam.dashCamOn ? recordDash() : stopRecordDashCam())
  await wait(SECOND / 2)
  dashCam.dashTransitionPeriod = false
}

export async function recordDash(): Promise<void> {
  void stopRecordDashCam()
  const start = Date.now()
  deviceLog(`VideoDiag: start video with name=${start}`)
  const sound = configNumber('RECORDING_VOLUME') !== 0
  const recording = phone.media?.film(fileOf(start), { sound }) ?? Promise.resolve(refused('failed'))
  dashCam.dashCamActive = { start, recording }
  after('end of segment', SEGMENT, () => {
    void stopRecordDashCam()
    after('next segment', SECOND, recordDash)
  })

  const begun = await recording
  if (begun.ok) return deviceLog('VideoDiag: Video Capture: Capture Successful Start')
  deviceLog(`VideoDiag: Video Capture: Capture Error ${begun.detail ?? begun.why}`, 'always')
  if (dashCam.dashCamActive?.start !== start) return
  void switchOffDashCam()
  showToast(begun.why === 'not allowed' ? NOT_ALLOWED : NOT_STARTED, 'long', 'center')
}

/** Resolves when the running film is stored. */
export async function stopRecordDashCam(): Promise<void> {
  cancel('end of segment')
  cancel('next segment')
  const { dashCamActive: filming } = dashCam
  if (!filming) return
  deviceLog('VideoDiag: stop video')
  dashCam.dashCamActive = undefined
  const begun = await filming.recording
  if (!begun.ok) return
  const ended = await begun.value.stop()
  const isStored = (await storeFilm(filming.start)) && ended.ok
  if (!isStored) {
    deviceLog(`VideoDiag: Video Capture: Capture Error ${filming.start}`, 'always')
    showToast(NOT_STORED, 'long', 'center')
  }
  // Old films are removed also if this one couldn't be stored: on a full phone that makes room for the next one.
  await makeRoom({ isFull: !ended.ok && ended.why === 'full' })
}

export function switchOffDashCam(): Promise<void> {
  dashCam.dashCamOn = false
  return stopRecordDashCam()
}

/** The last run ended while it filmed: the phone may have broken in an accident. What it has of that film goes into the list. */
export async function storeCutFilms(): Promise<void> {
  const left = await phone.files.list('temporary/')
  const cut = left.ok ? left.value.filter(({ name }) => /^\d{13}\.mp4$/.test(name)) : []
  for (const { name, changedAt } of cut) await storeFilm(Number.parseInt(name, 10), changedAt)
}

/** Moves a finished film into the list's folder. False if the phone can't. */
async function storeFilm(start: number, end = Date.now()): Promise<boolean> {
  const film = await phone.files.stat(fileOf(start))
  if (!film.ok) return false
  if (film.value.size <= EMPTY) return true
  const name = segmentName(start, end)
  const moved = await phone.files.move(fileOf(start), `${RECORDED_VIDEOS}/${name}`)
  deviceLog(`VideoDiag: Video Capture: File ${moved.ok ? 'Moved' : 'Move Failed'} ${name}`)
  if (moved.ok) filmStored.emit()
  return moved.ok
}

const fileOf = (start: number): FilePath => `temporary/${start}.mp4`
