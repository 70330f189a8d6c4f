/*
 * Takes pictures, records sound and film, and plays both, with what the browser offers. Work that
 * can fail runs through `attempt`, which turns a thrown error into a refusal, so that callers get
 * a result to look at. Permission questions and recordings both open a stream with `openStream`,
 * and a stream keeps the camera or microphone on until it is handed to `release`.
 */
import { pending } from '../../pending.ts'
import type { Media, MediaFailure, Recording } from '../../senses/media.ts'
import type { FilePath, Files } from '../../storage/files.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { fileAt, store } from '../storage/fileTree.ts'
import { pickFile } from '../storage/pickFile.ts'
import { videoDialog } from './videoDialog.ts'

export const BACK_CAMERA = { facingMode: 'environment' }

export const browserMedia = (files: Files): Media => ({
  // Looks without asking the driver: a permission that is still open counts as no, just like a
  // denied one.
  mayUseCamera: () =>
    // A browser that doesn't know this permission throws an error.
    navigator.permissions.query({ name: 'camera' }).then(
      ({ state }) => state === 'granted',
      () => false,
    ),
  askForCamera: () => ask({ video: true }),
  askForMicrophone: () => ask({ audio: true }),
  async takePicture(quality) {
    const picture = await pickFile('image/*', 'environment')
    if (!picture) return refused('cancelled')
    return attempt(async () => {
      const path: FilePath = `temporary/picture-${Date.now()}.jpg`
      // The canvas wants a quality from 0 to 1, so 80 becomes 0.8.
      await store(path, await toJpeg(picture, quality / 100))
      return path
    })
  },
  recordSound: (to) => record(files, to, { audio: true }),
  film: (to, { sound }) => record(files, to, { video: BACK_CAMERA, audio: sound }),
  playSound: (file) =>
    attempt(async () => {
      const { promise: ended, settle } = pending<void>()
      const sound = new Audio(URL.createObjectURL(await fileAt(file)))
      // A sound that breaks off with an error counts as ended too; otherwise whoever waits for
      // `ended` would wait for ever.
      sound.onended = sound.onerror = () => {
        URL.revokeObjectURL(sound.src)
        settle()
      }
      return {
        ended,
        // If the browser refuses to start, no `onended` follows, so the end is reported here.
        start: () => void sound.play().catch(() => settle()),
        stop() {
          sound.pause()
          settle()
        },
        setVolume(volume) {
          sound.volume = volume
        },
        positionMs: () => sound.currentTime * 1000,
      }
    }),
  playFilm: (file) =>
    attempt(async () => {
      const video = document.createElement('video')
      video.src = URL.createObjectURL(await fileAt(file))
      video.controls = true
      const { closed, close } = videoDialog(video)
      // The end of the film, a failed start and the driver's button all lead to the same closing,
      // which the code below waits for before it gives up the URL.
      video.onended = close
      await video.play().catch(close)
      await closed
      URL.revokeObjectURL(video.src)
    }),
})

/**
 * The name of the error decides the reason: browsers throw a `NotAllowedError` when access is
 * refused. Everything else is 'failed', with the error's text as the detail.
 */
export async function attempt<Value>(run: () => Promise<Value>): Promise<Tried<Value, MediaFailure>> {
  try {
    return done(await run())
  } catch (fault) {
    return refused((fault as Error).name === 'NotAllowedError' ? 'not allowed' : 'failed', String(fault))
  }
}

export const openStream = (wish: MediaStreamConstraints) => navigator.mediaDevices.getUserMedia(wish)

export function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/**
 * Opening a stream is what makes the browser ask. The stream itself isn't needed, and is released
 * at once.
 */
async function ask(wish: MediaStreamConstraints): Promise<boolean> {
  const allowed = await attempt(() => openStream(wish))
  if (allowed.ok) release(allowed.value)
  return allowed.ok
}

const record = (files: Files, to: FilePath, wish: MediaStreamConstraints) =>
  attempt<Recording>(async () => {
    const stream = await openStream(wish)
    const recorder = new MediaRecorder(stream, { mimeType: formatOf(wish.video ? 'video' : 'audio') })
    // The chain of writes. Each part waits for the one before it, so that the parts reach the file
    // in their order. After a refusal the rest is skipped and the refusal handed on: if the second
    // of four parts is refused, the third and fourth are not appended, and `stop` returns that
    // refusal.
    let stored: ReturnType<Files['append']> = Promise.resolve(done(undefined))
    recorder.ondataavailable = ({ data }) => {
      stored = stored.then(async (before) =>
        before.ok ? files.append(to, new Uint8Array(await data.arrayBuffer())) : before,
      )
    }
    // In ms. So often the recorder hands over a part.
    recorder.start(5000)
    return {
      async stop() {
        const { promise: ended, settle } = pending<unknown>()
        recorder.onstop = settle
        // A recorder also ends by itself when its tracks end. Then no further stop event comes,
        // and waiting for one would never end.
        if (recorder.state !== 'inactive') recorder.stop()
        else settle(undefined)
        await ended
        release(stream)
        // Read only now, because the recorder hands over its last part just before the stop event,
        // and that part makes the chain longer.
        return stored
      },
    }
  })

/**
 * MP4 is preferred to WebM. If the browser records neither, this is undefined, and the recorder
 * chooses a format itself.
 */
const formatOf = (kind: 'audio' | 'video') =>
  [`${kind}/mp4`, `${kind}/webm`].find((format) => MediaRecorder.isTypeSupported(format))

async function toJpeg(picture: File, quality: number): Promise<Blob> {
  const image = await createImageBitmap(picture)
  const canvas = new OffscreenCanvas(image.width, image.height)
  canvas.getContext('2d')!.drawImage(image, 0, 0)
  return canvas.convertToBlob({ type: 'image/jpeg', quality })
}
